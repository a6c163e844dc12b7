/*
 * Pins the edges of the date helpers: counts that a month cannot satisfy, searches that start on
 * the wanted weekday, and years outside the supported ranges.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { easterSunday, isValidCalendarDate, nthWeekdayAfter, nthWeekdayOfMonth } from './calendar_dates.ts';

// May 2024 has four Sundays, 5 to 26, so a count of 5 stops at the 26th and one of -5 at the 5th.
// 1 September is itself a Sunday and is found because the search starts from day 0, the last of
// August.
test.each([
  ['the second Sunday', 2024, 5, 2, 7, '2024-05-12'],
  ['the last Monday', 2024, 9, -1, 1, '2024-09-30'],
  ['a fifth one that the month lacks', 2024, 5, 5, 7, '2024-05-26'],
  ['a fifth one from the end that the month lacks', 2024, 5, -5, 7, '2024-05-05'],
  ['the first day of the month', 2024, 9, 1, 7, '2024-09-01'],
])('finds a weekday in a month: %s', (_, year, month, n, weekday, expected) => {
  expect(nthWeekdayOfMonth(year, month, n, weekday).formatDateKey()).toBe(expected);
});

test('finds a weekday strictly after a date', () => {
  const friday = DateTime.wall(2024, 9, 6);
  // The 6th is a Friday itself: n = 0 returns it, while n = 1 skips to the 13th.
  expect([0, 1, 2].map(n => nthWeekdayAfter(friday, n, 5).day)).toEqual([6, 13, 20]);
});

test.each([
  [1900, '1900-04-15'],
  [2000, '2000-04-23'],
  [2024, '2024-03-31'],
  [2038, '2038-04-25'],
  [2100, undefined],
])('Easter of %i', (year, expected) => {
  expect(easterSunday(year)?.formatDateKey()).toBe(expected);
});

test('knows the dates that exist in the years of the calendar', () => {
  expect(isValidCalendarDate(2000, 2, 29)).toBe(true);
  expect(isValidCalendarDate(1900, 2, 29)).toBe(false);
  expect(isValidCalendarDate(2024, 13, 1)).toBe(false);
  expect(isValidCalendarDate(1899, 12, 31)).toBe(false);
});
