import type { DateTime } from '../../base/time/date_time.ts';
import { lastCalendarYear } from '../days/calendar_dates.ts';
import { LunarDate } from './lunar_date.ts';

/** The lunar year that a day belongs to; outside the years of the calendar, the nearest answer there is. */
export function lunarYearOf(date: DateTime): number {
  return LunarDate.fromSolar(date)?.year ?? Math.min(date.year, lastCalendarYear);
}
