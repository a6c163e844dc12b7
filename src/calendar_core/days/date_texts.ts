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

/** How many days away a date is nearby: about two months. */
const nearby = 62;

/**
 * The date, with its year only where it could be taken for that of another one: "1月6日", "2028年1月6日". Around New Year a
 * day nearby needs none, but one that is almost a year away does: in January, 12月31日 was just now.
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

/** The date where there is little room: "1.6" */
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

/** A time with its end: "09:00 - 10:30", "22:00 - 次日06:00". One time where both are in the same minute. */
export function formatTimeRange(start: DateTime, end: DateTime | null, separator = ' - '): string {
  const from = clockText(start);
  if (!end || (end.isSameDay(start) && clockText(end) === from)) return from;
  // What ends at midnight is over on the day before.
  const days = (end.isMidnight ? end.epochDay - 1 : end.epochDay) - start.epochDay;
  const day = days === 1 ? '次日' : days > 1 ? `${monthDayText(end)} ` : '';
  return from + separator + day + clockText(end);
}
