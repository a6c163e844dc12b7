/*
 * Checks both sides of a sign's first day, including December, where the lookup wraps round to the
 * first entry.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { constellationOf } from './constellation.ts';

test.each([
  [1, 19, '摩羯座'],
  [1, 20, '水瓶座'],
  [12, 21, '射手座'],
  [12, 22, '摩羯座'],
])('%i月%i日: %s', (month, day, name) => {
  expect(constellationOf(DateTime.wall(2027, month, day))).toBe(name);
});
