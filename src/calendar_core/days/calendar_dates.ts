import { DateTime, epochDayOf } from '../../base/time/date_time.ts';

/** The years that the calendar offers. */
export const firstCalendarYear = 1900;
export const lastCalendarYear = 2100;

export function daysInMonth(year: number, month: number): number {
  return epochDayOf(year, month + 1, 1) - epochDayOf(year, month, 1);
}

/**
 * Whether there is such a day in the years that the calendar offers. For dates that were typed or stored as numbers.
 */
export function isValidCalendarDate(year: number, month: number, day: number): boolean {
  return (
    year >= firstCalendarYear &&
    year <= lastCalendarYear &&
    month >= 1 &&
    month <= 12 &&
    day >= 1 &&
    day <= daysInMonth(year, month)
  );
}

/** The date as "yyyyMMdd", the form of stored day lists. `formatDateKey` gives the one with dashes. */
export function compactDateKey(date: DateTime): string {
  return date.formatDateKey().replaceAll('-', '');
}

/**
 * The nth Monday (1) to Sunday (7) of a month, counted from its end when n is negative. Where the month has fewer of
 * them, the one at which the count ends.
 */
export function nthWeekdayOfMonth(year: number, month: number, n: number, weekday: number): DateTime {
  const first = nthWeekdayAfter(DateTime.wall(year, month, 0), 1, weekday);
  const count = Math.ceil((daysInMonth(year, month) - first.day + 1) / 7);
  const index = n < 0 ? Math.max(count + n, 0) : Math.min(n || count, count) - 1;
  return first.addDays(index * 7);
}

/** The nth Monday (1) to Sunday (7) after a date; the date itself when n is 0. */
export function nthWeekdayAfter(date: DateTime, n: number, weekday: number): DateTime {
  if (n === 0) return date;
  const daysToFirst = ((weekday - date.weekday + 6) % 7) + 1;
  return date.addDays(daysToFirst + (n - 1) * 7);
}

/** Follows the calculation of Meeus, Jones and Butcher, which holds for the years 1900 to 2099. */
export function easterSunday(year: number): DateTime | null {
  if (year < 1900 || year > 2099) return null;
  const a = year % 19;
  const b = Math.floor(year / 100);
  const c = year % 100;
  const correction = Math.floor((b - Math.floor((b + 8) / 25) + 1) / 3);
  const h = (19 * a + b - Math.floor(b / 4) - correction + 15) % 30;
  const l = (32 + 2 * (b % 4) + 2 * Math.floor(c / 4) - h - (c % 4)) % 7;
  const m = Math.floor((a + 11 * h + 22 * l) / 451);
  return DateTime.wall(year, 3, 22 + h + l - 7 * m);
}
