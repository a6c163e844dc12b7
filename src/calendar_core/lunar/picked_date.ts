import { DateTime } from '../../base/time/date_time.ts';
import { isValidCalendarDate } from '../days/calendar_dates.ts';
import { monthDayText } from '../days/date_texts.ts';
import { weekdayLabel } from '../days/weeks.ts';
import { LunarDate } from './lunar_date.ts';
import { lunarDayName, lunarMonthName } from './lunar_texts.ts';
import { lunarMonthOf } from './lunar_year.ts';

/** A date of either calendar, as a picker gives it. */
export interface PickedDate {
  /** The year; 0 for a date without one. */
  readonly year: number;
  readonly month: number;
  readonly day: number;
  readonly isLunar: boolean;
  readonly isLeapMonth: boolean;
}

/** The solar date of a picked one. Null when it does not exist, as in a leap month that the year does not have. */
export function toSolarDate({ year, month, day, isLunar, isLeapMonth }: PickedDate): DateTime | null {
  if (!isLunar) return isValidCalendarDate(year, month, day) ? DateTime.wall(year, month, day) : null;
  const found = lunarMonthOf(year, isLeapMonth ? -month : month);
  return found && day >= 1 && day <= found.dayCount ? DateTime.ofEpochDay(found.firstDay + day - 1) : null;
}

/** A day as a date of the calendar that is wanted. One that the lunar calendar does not reach stays a solar date. */
export function toPickedDate(date: DateTime, isLunar = false): PickedDate {
  const lunar = isLunar ? LunarDate.fromSolar(date) : null;
  const { year, month, day } = lunar ?? date;
  return { year, month: Math.abs(month), day, isLunar: lunar !== null, isLeapMonth: month < 0 };
}

interface DateLabelParts {
  /** Whether to add the weekday, which only solar dates have. */
  readonly weekday?: boolean;
  readonly prefix?: boolean;
  readonly year?: boolean;
}

/** The date in words: 农历 2025年闰六月初一, 公历 2025年7月1日 星期二. */
export function formatCalendarDateLabel(date: PickedDate, parts: DateLabelParts = {}): string {
  const { weekday = false, prefix = true, year = true } = parts;
  const yearText = year ? `${date.year}年` : '';
  if (date.isLunar) {
    const month = lunarMonthName(date.isLeapMonth ? -date.month : date.month);
    return `${prefix ? '农历 ' : ''}${yearText}${month}${lunarDayName(date.day) || `${date.day}日`}`;
  }
  const text = `${prefix ? '公历 ' : ''}${yearText}${monthDayText(date)}`;
  if (!weekday) return text;
  return `${text} ${weekdayLabel(DateTime.wall(date.year, date.month, date.day).weekday, '星期')}`;
}
