/*
 * Checks the edges of the double hours, and that another day has none.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { currentDoubleHour } from './double_hours.ts';

test.each([
  [0, 30, 0],
  [1, 0, 1],
  [2, 59, 1],
  [22, 59, 11],
  [23, 0, 0],
])('at %i:%i', (hour, minute, index) => {
  const now = DateTime.wall(2027, 3, 10, hour, minute);
  // At 22:59 half of 23 is rounded down to 11; at 23:00 half of 24 is 12, which wraps to 0.
  expect(currentDoubleHour(now.date, now)).toBe(index);
  expect(currentDoubleHour(now.date.addDays(1), now)).toBe(null);
});
