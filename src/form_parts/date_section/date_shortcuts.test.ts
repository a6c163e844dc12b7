/*
 * Checks the weekend and Monday shortcuts on four days in a row, around the points where each
 * jumps a week ahead.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { dateShortcuts } from './date_shortcuts.ts';

test.each([
  ['Friday', DateTime.wall(2027, 1, 8), '1/9', '1/11'],
  ['Saturday', DateTime.wall(2027, 1, 9), '1/16', '1/11'],
  ['Sunday', DateTime.wall(2027, 1, 10), '1/16', '1/11'],
  ['Monday', DateTime.wall(2027, 1, 11), '1/16', '1/18'],
])('on a %s the weekend and Monday are those to come', (_, today, weekend, monday) => {
  const dates = dateShortcuts(today).map(({ date }) => `${date.month}/${date.day}`);
  // Places 3 and 4 hold the weekend and Monday, after the three days from today on.
  expect(dates.slice(3, 5)).toEqual([weekend, monday]);
});
