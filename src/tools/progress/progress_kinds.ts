import { DateTime } from '../../base/time/date_time.ts';
import { toSolarDate } from '../../calendar_core/lunar/picked_date.ts';
import type { LifeSettings } from './life_settings.ts';

export const progressKinds = ['day', 'week', 'month', 'year', 'life'] as const;
export type ProgressKind = (typeof progressKinds)[number];

export const progressLabels: Readonly<Record<ProgressKind, string>> = {
  day: '今日',
  week: '本周',
  month: '本月',
  year: '本年',
  life: '人生',
};

/** How much of the day is over; seconds do not count. */
export function dayProgress({ hour, minute }: DateTime): number {
  return (hour * 60 + minute) / (24 * 60);
}

/** The kind that the user wants to see first, from the setting `dateCardPriorityProgress`. */
export function featuredKindOf(name: string): ProgressKind {
  return progressKinds.find(kind => kind === name) ?? 'year';
}

export function daysInYear(year: number): number {
  return DateTime.wall(year + 1).daysSince(DateTime.wall(year));
}

/** How much of the life is over that the user hopes for. Null without a birthday. */
export function lifeProgress({ birthday, targetAge }: LifeSettings, date: DateTime): number | null {
  const birth = birthday && toSolarDate(birthday);
  return birth && fraction(date.daysSince(birth), targetAge * 365);
}

export function fraction(done: number, total: number): number {
  return Math.min(Math.max(done / total, 0), 1);
}
