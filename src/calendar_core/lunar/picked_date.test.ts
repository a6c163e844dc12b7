/*
 * Checks the labels of picked dates and the day on which an anniversary reaches an age in days,
 * for both calendars. Both rest on the month being positive, with a flag that marks a leap month.
 */
import { expect, test } from 'vitest';
import { anniversaryOccurrenceDate } from './anniversary_occurrence_date.ts';
import { formatCalendarDateLabel, type PickedDate } from './picked_date.ts';

const solar = (year: number, month: number, day: number): PickedDate => ({
  year,
  month,
  day,
  isLunar: false,
  isLeapMonth: false,
});
const leapJune = { ...solar(2025, 6, 1), isLunar: true, isLeapMonth: true };

test('writes dates of both calendars', () => {
  expect(formatCalendarDateLabel(leapJune)).toBe('农历 2025年闰六月初一');
  // The weekday is asked for but left out, because the lunar branch returns before it is read.
  expect(formatCalendarDateLabel(leapJune, { prefix: false, year: false, weekday: true })).toBe('闰六月初一');
  expect(formatCalendarDateLabel(solar(2025, 7, 1), { prefix: false, weekday: true })).toBe(
    '2025年7月1日 星期二',
  );
});

// Day 100 with the first day counted is 99 days on: 2025-01-01 becomes 04-10. The leap month 7 is
// refused here, whereas lunarToSolar would take the ordinary month 7.
test.each([
  ['the first day counted', solar(2025, 1, 1), 100, true, '2025-04-10'],
  ['the first day not counted', solar(2025, 1, 1), 100, false, '2025-04-11'],
  ['from a lunar date', leapJune, 1, true, '2025-07-25'],
  ['from a leap month that the year lacks', { ...leapJune, month: 7 }, 1, true, undefined],
  ['from a day that does not exist', solar(2025, 2, 29), 100, true, undefined],
  ['no days', solar(2025, 1, 1), 0, true, undefined],
  ['after the last year', solar(2100, 12, 31), 2, true, undefined],
])(
  'finds the day on which an anniversary has an age in days: %s',
  (_, start, days, includeStart, expected) => {
    expect(anniversaryOccurrenceDate(start, days, includeStart)?.formatDateKey()).toBe(expected);
  },
);
