import { parseInteger } from '../../base/text/stored_values.ts';
import { clockText } from '../../calendar_core/days/date_texts.ts';

interface ReminderChoice {
  readonly value: string;
  readonly label: string;
  /** The text once this is chosen. */
  readonly shortLabel?: string;
}

const lastUsed = { value: '__last__', label: '上次使用' };
const none = { value: 'none', label: '不提醒' };

/** The choice that asks for a time of the user's own. */
export const customReminder = '__custom__';

/** The choices for items with a time, in minutes before their start. */
export const timedReminderChoices: readonly ReminderChoice[] = [
  lastUsed,
  none,
  { value: '0', label: '准点提醒' },
  { value: '5', label: '5 分钟前' },
  { value: '15', label: '15 分钟前' },
  { value: '30', label: '30 分钟前' },
  { value: '60', label: '1 小时前' },
  { value: '120', label: '2 小时前' },
  { value: '1440', label: '1 天前', shortLabel: '24 小时前' },
  { value: customReminder, label: '自定义…' },
];

export const allDayReminderChoices: readonly ReminderChoice[] = [
  lastUsed,
  none,
  { value: 'same_day', label: '当天' },
  ...[1, 2, 3, 7].map(days => ({ value: `${days}d`, label: `提前 ${days} 天` })),
];

/**
 * The text for a stored value that is none of the choices: a time of the user's own, or the usual one of earlier
 * versions.
 */
export function otherTimedReminderLabel(mode: string): string {
  if (mode === 'default') return '默认';
  const minutes = parseInteger(mode);
  if (minutes === null) return lastUsed.label;
  return minutes % 60 === 0 ? `${minutes / 60} 小时前` : `${minutes} 分钟前`;
}

export function otherAllDayReminderLabel(mode: string): string {
  const days = parseInteger(mode.replaceAll('d', ''));
  return days === null ? lastUsed.label : `提前 ${days} 天`;
}

/** The hours at which all-day items can remind. */
export const reminderHours = [7, 8, 9, 10, 12, 14, 18, 20].map(hour => ({
  value: hour,
  label: reminderHourLabel(hour),
}));

export function reminderHourLabel(hour: number): string {
  return clockText({ hour, minute: 0 });
}
