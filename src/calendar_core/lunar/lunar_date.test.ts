/*
 * Checks the conversion between solar days and lunar dates both ways, along with the pairs of
 * year, month, day and hour. The first cases use midnights and read the getters that work by whole
 * days; the later ones move the clock within a day. Days outside the table give null on the way
 * in, while a lunar date that does not exist fails with an exact text.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { LunarDate } from './lunar_date.ts';

test.each([
  [DateTime.wall(1900, 1, 1), '1899 腊月初一 己亥年 丙子月 甲戌日'],
  [DateTime.wall(1949, 10, 1), '1949 八月初十 己丑年 癸酉月 甲子日'],
  [DateTime.wall(2008, 8, 8), '2008 七月初八 戊子年 庚申月 庚辰日'],
  [DateTime.wall(2023, 3, 22), '2023 闰二月初一 癸卯年 乙卯月 己卯日'],
  [DateTime.wall(2024, 1, 1), '2023 冬月二十 癸卯年 甲子月 甲子日'],
  [DateTime.wall(2024, 2, 4), '2023 腊月廿五 癸卯年 丙寅月 戊戌日 立春'],
  [DateTime.wall(2024, 2, 10), '2024 正月初一 甲辰年 丙寅月 甲辰日'],
  [DateTime.wall(2024, 12, 21), '2024 冬月廿一 甲辰年 丙子月 己未日 冬至'],
  [DateTime.wall(2033, 12, 22), '2033 闰冬月初一 癸丑年 甲子月 丁未日'],
  [DateTime.wall(2101, 1, 9), '2100 腊月初十 庚申年 己丑月 丙辰日'],
])('%s in the Chinese calendar', (date, expected) => {
  const lunar = LunarDate.fromSolar(date);
  const { year, monthDayText, yearGanzhi, monthGanzhi, dayGanzhi, solarTermName } = lunar ?? {};
  const text = `${year} ${monthDayText} ${yearGanzhi}年 ${monthGanzhi}月 ${dayGanzhi}日 ${solarTermName}`;
  expect(text.trim()).toBe(expected);
  // The way back yields a midnight, so the input must be one too. A leap month returns as a
  // negative number, -11 for the 2033 case.
  expect(lunar && LunarDate.fromLunar(lunar.year, lunar.month, lunar.day).solar).toEqual(date);
});

test('a day that the table does not reach has no lunar date', () => {
  // 2102 has no row of its own, and the year before is tried only when there is one.
  const days = [DateTime.wall(1898, 6), DateTime.wall(1899, 2, 9), DateTime.wall(2102), DateTime.wall(9999)];
  expect(days.map(day => LunarDate.fromSolar(day))).toEqual([null, null, null, null]);
});

test.each([
  [2024, -3, 1, 'wrong lunar year 2024 month -3'],
  [2150, 1, 1, 'wrong lunar year 2150 month 1'],
  [2024, 1, 0, 'lunar day must bigger than 0'],
  [2024, 12, 30, 'only 29 days in lunar year 2024 month 12'],
])('refuses the lunar date %i, %i, %i', (year, month, day, message) => {
  expect(() => LunarDate.fromLunar(year, month, day)).toThrow(message);
});

test('months change at the minute of their solar term, days at 23:00', () => {
  const pillars = (hour: number, minute: number) => {
    const lunar = LunarDate.fromSolar(DateTime.wall(2024, 2, 4, hour, minute));
    return `${lunar?.monthGanzhiAtTime} ${lunar?.dayGanzhiAtTime} ${lunar?.hourGanzhi}`;
  };
  // Day 戊戌 has position 34, so its hours start at 34 * 12 % 60 = 48, 壬子. From 23:00 day 35 counts,
  // and 35 * 12 % 60 = 0 is 甲子.
  expect(pillars(0, 59)).toBe('乙丑 戊戌 壬子');
  expect(pillars(16, 26)).toBe('乙丑 戊戌 庚申');
  expect(pillars(16, 27)).toBe('丙寅 戊戌 庚申');
  expect(pillars(23, 0)).toBe('丙寅 己亥 甲子');
});

test('a day has thirteen double hours', () => {
  // The 9 has no effect, as each entry sets its own hour. The last takes the next day's pair: 1 *
  // 12 + 0 = 12, 丙子.
  const hours = LunarDate.fromSolar(DateTime.wall(2024, 1, 1, 9))?.hourPillars ?? [];
  expect(hours.map(hour => String(hour.hourGanzhi)).join(' ')).toBe(
    '甲子 乙丑 丙寅 丁卯 戊辰 己巳 庚午 辛未 壬申 癸酉 甲戌 乙亥 丙子',
  );
});
