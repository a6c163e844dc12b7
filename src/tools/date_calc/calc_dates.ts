import { FormatError } from '../../base/text/format_error.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { firstCalendarYear, lastCalendarYear } from '../../calendar_core/days/calendar_dates.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import { dayInMonth } from '../../month_grid/month_geometry.ts';

export const minCalcDate = DateTime.wall(firstCalendarYear);
export const maxCalcDate = DateTime.wall(lastCalendarYear, 12, 31);

export function isInCalcRange({ year }: DateTime): boolean {
  return year >= firstCalendarYear && year <= lastCalendarYear;
}

/** Midnight of a day that the calculator can count with. It fails for others, with a text for the user. */
export function requireCalcDate(date: DateTime): DateTime {
  if (!isInCalcRange(date)) throw new FormatError('日期超出范围，请选择 1900—2100 年内的日期');
  return date.date;
}

/** The lunar date of a day. None for the first days of 1900, which belong to a lunar year that pickers do not offer. */
export function lunarOfCalcDate(date: DateTime): LunarDate | null {
  const lunar = isInCalcRange(date) ? LunarDate.fromSolar(date.date) : null;
  return lunar && lunar.year >= firstCalendarYear ? lunar : null;
}

/** The same day of another month. In a month that is too short, its last day. */
export function addMonthsClamped(date: DateTime, months: number): DateTime {
  const month = date.date.with({ month: date.month + months, day: 1 });
  if (!isInCalcRange(month)) throw new FormatError('推算结果超出 1900—2100 年，请减小推算量');
  return dayInMonth(month, date.day);
}

/** What lies between two days, whichever comes first: 1年 2个月 3天. */
export function calendarSpanText(a: DateTime, b: DateTime): string {
  const [first, last] = a.isAfter(b) ? [b, a] : [a, b];
  const started = (last.year - first.year) * 12 + last.month - first.month;
  const months = addMonthsClamped(first, started).isAfter(last) ? started - 1 : started;
  const days = last.daysSince(addMonthsClamped(first, months));
  return [
    months > 11 && `${Math.floor(months / 12)}年`,
    months % 12 > 0 && `${months % 12}个月`,
    (days > 0 || months === 0) && `${days}天`,
  ]
    .filter(Boolean)
    .join(' ');
}
