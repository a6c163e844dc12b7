/*
 * Lists the free days of a fixed stretch of January 2025 for different weekend settings, to show
 * how the choices and the first big week decide them.
 */
import { expect, test } from 'vitest';
import type { WeekendRestType } from '../../app_state/settings/weekend_rest.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { workdayMarkForDate } from './weekend_rest.ts';

const start = DateTime.wall(2025, 1, 6);

/** The free days from Friday 3 January 2025 on. */
function freeDays(types: readonly WeekendRestType[], weekendRestBigSmallWeekStartDate: DateTime | null) {
  const settings = { weekendRestShowTypes: types, weekendRestBigSmallWeekStartDate };
  // 25 days, 3 to 27 January, stay within one month, so the day number alone identifies each.
  return Array.from({ length: 25 }, (_, index) => DateTime.wall(2025, 1, 3 + index))
    .filter(day => workdayMarkForDate(day, settings) === '休')
    .map(day => day.day);
}

// With type 3 nothing before the start on the 6th is marked. The week of the 13th is one week on,
// an odd count, so Saturday the 18th is a workday.
test.each<[string, readonly WeekendRestType[], DateTime | null, number[]]>([
  ['nothing chosen', [], null, []],
  ['Saturdays', [1], null, [4, 11, 18, 25]],
  ['Sundays', [2], null, [5, 12, 19, 26]],
  ['big and small weeks in turn, from the first big one', [3], start, [11, 12, 19, 25, 26]],
  ['big and small weeks that never got a first one', [3], null, [5, 12, 19, 26]],
])('marks the free weekend days: %s', (_, types, firstWeek, expected) => {
  expect(freeDays(types, firstWeek)).toEqual(expected);
});
