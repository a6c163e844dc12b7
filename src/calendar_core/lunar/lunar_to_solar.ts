import { DateTime } from '../../base/time/date_time.ts';
import { LunarYear } from './lunar_year.ts';

/**
 * The solar date of a day that returns every lunar year. The 30th of a month with 29 days is its last day, and a leap
 * month that the year does not have is the ordinary one. Null for what is no lunar date at all.
 */
export function lunarToSolar(year: number, month: number, day: number, isLeapMonth = false): DateTime | null {
  const lunarYear = LunarYear.forYear(year);
  const number = Math.abs(month);
  const found = lunarYear?.findMonth(isLeapMonth && lunarYear.leapMonth === number ? -number : number);
  if (!found || day < 1) return null;
  return DateTime.ofEpochDay(found.firstDay + Math.min(day, found.dayCount) - 1);
}
