/*
 * Gathers the names of a day from the travel windows, the solar and lunar festivals, the built-in
 * holidays and the solar terms, and expects eachFestivalOnce to leave one name per festival, in
 * the order in which the lists are joined.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { LunarDate } from '../lunar/lunar_date.ts';
import { builtInHolidays } from './built_in_holidays.ts';
import { lunarFestivalsOf, solarFestivalsOf } from './day_festivals.ts';
import { eachFestivalOnce } from './festival_names.ts';
import { festivalWindowOf } from './festival_windows.ts';
import { HolidayCalendar } from './holiday_calendar.ts';

test.each([
  ['2026-03-20', '龙抬头 春分'],
  ['2026-05-01', '劳动节'],
  ['2026-05-04', '五四青年节'],
  ['2026-08-19', '七夕节 中国医师节'],
  ['2026-10-01', '国庆节'],
])('the lists call %s %s', (day, expected) => {
  const date = DateTime.parse(day) ?? DateTime.wall(2026);
  const lunarDate = LunarDate.fromSolar(date);
  // Switched on here because the calendar skips holidays that are off, and their names would then
  // not be compared.
  const listed = builtInHolidays().map(holiday => holiday.copyWith({ enable: true }));
  const names = [
    ...(festivalWindowOf(date)?.holiday.split('·') ?? []),
    ...solarFestivalsOf(date),
    ...(lunarDate ? lunarFestivalsOf(lunarDate) : []),
    ...new HolidayCalendar(listed).holidaysBetween(date, date).map(({ holiday }) => holiday.name),
    lunarDate?.solarTermName ?? '',
  ];
  expect(eachFestivalOnce(names).join(' ')).toBe(expected);
});
