/*
 * Checks how a lesson keeps its length when periodsFrom moves it to another first period, against
 * the ten default periods.
 */
import { expect, test } from 'vitest';
import { periodsFrom } from './period_range.ts';
import { defaultPeriods } from './timetable.ts';

// From period 10 a double lesson is cut to 10; missing periods count as one.
test.each([
  ['a double lesson', [1, 2], 5, [5, 6]],
  ['a double lesson at the end of the day', [1, 2], 10, [10, 10]],
  ['a single one', [3, 3], 1, [1, 1]],
  ['one whose periods are gone', [11, 12], 4, [4, 4]],
] as const)(
  '%s stays as long as it is when it begins in another period',
  (_, [start, end], first, expected) => {
    const range = periodsFrom({ periods: defaultPeriods }, { startPeriod: start, endPeriod: end }, first);
    expect([range.startPeriod, range.endPeriod]).toEqual(expected);
  },
);
