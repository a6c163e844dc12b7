import { ClockTime } from '../../base/time/clock_time.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { weekdayLabel } from './weeks.ts';

type Month = Pick<DateTime, 'year' | 'month'>;
type MonthDay = Pick<DateTime, 'month' | 'day'>;

/** "2026年1月" */
export function monthText({ year, month }: Month): string {
  return `${year}年${month}月`;
}

/** "1月6日" */
export function monthDayText({ month, day }: MonthDay): string {
  return `${month}月${day}日`;
}

/** "2026年1月6日" */
export function dateText(date: Month & MonthDay): string {
  return `${date.year}年${monthDayText(date)}`;
}

/** In days, about two months. */
const nearby = 62;

/**
 * "1月6日", and "2027年1月6日" in another year. Around New Year a day nearby needs none, but the one that is almost a year
 * away: in January, 12月31日 was just now.
 */
export function nearDateText(date: DateTime, today: DateTime): string {
  const days = Math.abs(date.daysSince(today));
  const isClear = date.year === today.year ? days < 365 - nearby : days < nearby;
  return isClear ? monthDayText(date) : dateText(date);
}

/** "1月6日 周二" */
export function dayText(date: DateTime): string {
  return `${monthDayText(date)} ${weekdayLabel(date.weekday, '周')}`;
}

/** "2026年1月6日 星期二" */
export function fullDayText(date: DateTime): string {
  return `${dateText(date)} ${weekdayLabel(date.weekday, '星期')}`;
}

/** "1.6", where there is little room. */
export function dottedDayText({ month, day }: MonthDay): string {
  return `${month}.${day}`;
}

/** "2026.1.6" */
export function dottedDateText(date: Month & MonthDay): string {
  return `${date.year}.${dottedDayText(date)}`;
}

/** "09:05" */
export function clockText({ hour, minute }: Pick<DateTime, 'hour' | 'minute'>): string {
  return String(new ClockTime(hour, minute));
}

/** "09:00 - 10:30", "22:00 - 次日06:00", or one time where it ends in the minute in which it began. */
export function formatTimeRange(start: DateTime, end: DateTime | null, separator = ' - '): string {
  const from = clockText(start);
  if (!end || (end.isSameDay(start) && clockText(end) === from)) return from;
  // What ends at midnight is over on the day before.
  const days = (end.isMidnight ? end.epochDay - 1 : end.epochDay) - start.epochDay;
  const day = days === 1 ? '次日' : days > 1 ? `${monthDayText(end)} ` : '';
  return from + separator + day + clockText(end);
}
