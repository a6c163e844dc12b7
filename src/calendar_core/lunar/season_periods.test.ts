/*
 * Checks the hot and cold periods over a whole year of labels, then at their last days and just
 * past them.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { sanFu, seasonLabel, shuJiu } from './season_periods.ts';

test('names the first day of each hot and each cold period', () => {
  const labels = Array.from({ length: 366 }, (_, index) => DateTime.wall(2024, 1, 1 + index))
    .filter(day => seasonLabel(day) !== '')
    .map(day => `${day.formatDateKey().slice(5)} ${seasonLabel(day)}`);
  // The January periods count from the solstice of 2023: 18 days after 12-22 is 01-09, the third
  // nine.
  expect(labels).toEqual([
    '01-09 冬三九',
    '01-18 冬四九',
    '01-27 冬五九',
    '02-05 冬六九',
    '02-14 冬七九',
    '02-23 冬八九',
    '03-03 冬九九',
    '07-15 初伏',
    '07-25 中伏',
    '08-14 末伏',
    '12-21 冬一九',
    '12-30 冬二九',
  ]);
});

// 2024-03-11 is day 80 from the solstice: floor(80 / 9) = 8 picks 九, and 80 % 9 + 1 = 9. Day 81 is
// out.
test.each([
  ['the last of twenty middle days', 2024, 8, 13, '中伏 20'],
  ['the last of ten middle days', 2025, 8, 8, '中伏 10'],
  ['the last hot day', 2024, 8, 23, '末伏 10'],
  ['the day after', 2024, 8, 24, undefined],
  ['the last cold day', 2024, 3, 11, '九九 9'],
  ['the day after', 2024, 3, 12, undefined],
  ['before the calendar', 1800, 1, 1, undefined],
])('counts the days of a period: %s', (_, year, month, day, expected) => {
  const date = DateTime.wall(year, month, day);
  const period = sanFu(date) ?? shuJiu(date);
  expect(period ? `${period.name} ${period.dayIndex}` : undefined).toBe(expected);
});
