import { type Duration, microsPerHour, microsPerMinute, microsPerSecond } from '../../base/time/duration.ts';

/** How long something takes, as forms offer it. The names are those of the usage events. */
export const durationPresets = {
  noDuration: { label: '无时长', duration: 0 },
  fifteenMinutes: { label: '15 分钟', duration: 15 * microsPerMinute },
  thirtyMinutes: { label: '30 分钟', duration: 30 * microsPerMinute },
  oneHour: { label: '1 小时', duration: microsPerHour },
  twoHours: { label: '2 小时', duration: 2 * microsPerHour },
  custom: { label: '自定义', duration: null },
} as const;

export type DurationPreset = keyof typeof durationPresets;

/** A length in words: "1 小时 30 分钟" */
export function formatDurationText(duration: Duration): string {
  const seconds = Math.floor(duration / microsPerSecond);
  const parts = [
    [Math.floor(seconds / 86_400), '天'],
    [Math.floor(seconds / 3600) % 24, '小时'],
    [Math.floor(seconds / 60) % 60, '分钟'],
    [seconds % 60, '秒'],
  ] as const;
  const named = parts.filter(([count]) => count > 0).map(([count, unit]) => `${count} ${unit}`);
  return named.join(' ') || '不到 1 秒';
}
