import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { LunarDate } from '../lunar/lunar_date.ts';
import { lunarFestivalsOf, solarFestivalsOf } from './day_festivals.ts';

// 25 March counts as the last Monday because 25 + 7 exceeds 31. The lookup knows only month and
// day, so the leap month case holds only while such a month carries a number other than 5.
test.each([
  ['the second Sunday of May', 2024, 5, 12, '母亲节'],
  ['the last Monday of March', 2024, 3, 25, '全国中小学生安全教育日'],
  ['a date and a weekday', 2018, 10, 1, '国庆节 世界住房日'],
  ['the last day of a long last month', 2024, 2, 9, '除夕'],
  ['the day before it', 2024, 2, 8, ''],
  ['the last day of a short last month', 2025, 1, 28, '除夕'],
  ['the 5th of the 5th month', 2009, 5, 28, '端午节'],
  ['the 5th of the leap 5th month', 2009, 6, 27, ''],
])('%s', (_, year, month, day, expected) => {
  const date = DateTime.wall(year, month, day);
  const lunarDate = LunarDate.fromSolar(date);
  // A date without a lunar counterpart is left with its solar names.
  const names = [...solarFestivalsOf(date), ...(lunarDate ? lunarFestivalsOf(lunarDate) : [])];
  expect(names.join(' ')).toBe(expected);
});
