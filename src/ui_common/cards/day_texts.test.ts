/*
 * Checks both forms of weekdayAndLunarDay: with a lunar day, here in a leap month, and the weekday
 * alone.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { weekdayAndLunarDay } from './day_texts.ts';

test('tells the weekday with the lunar day, as far as the lunar calendar reaches', () => {
  expect(weekdayAndLunarDay(DateTime.wall(2025, 7, 26))).toBe('星期六 · 农历闰六月初二');
  expect(weekdayAndLunarDay(DateTime.wall(2200, 1, 1))).toBe('星期三');
});
