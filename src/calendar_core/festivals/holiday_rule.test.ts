/*
 * Checks for each kind of rule both the dates in a given year and the text that describes it, so
 * that the two readings of the same numbers cannot drift apart.
 */
import { expect, test } from 'vitest';
import { HolidayItem, type HolidayValues } from './holiday_item.ts';
import { holidayDatesInYear, holidayRuleText } from './holiday_rule.ts';

/**
 * Leaves the name empty, so the Easter case is recognised by its year 0 and not by its name.
 */
function rule(type: HolidayValues['type'], year: number, month: number, day: number): HolidayItem {
  return new HolidayItem({ type, year, month, day });
}

// The lunar cases depend on the year before: in 2022 the 8th of the 12th month comes on 01-10 from
// lunar year 2021 and on 12-30 from 2022. That month has only 29 days in lunar 2024, so its 30th
// is taken as the last day, 2025-01-28.
test.each([
  ['a solar day', rule('solar', 0, 10, 1), 2025, ['10-01'], '每年10月1日'],
  ['a lunar day', rule('lunar', 0, 8, 15), 2025, ['10-06'], '每年八月十五'],
  ['a lunar day of the year before', rule('lunar', 0, 12, 8), 2025, ['01-07'], '每年腊月初八'],
  ['a lunar day that comes twice', rule('lunar', 0, 12, 8), 2022, ['01-10', '12-30'], '每年腊月初八'],
  ['a lunar day that does not come', rule('lunar', 0, 12, 8), 2023, [], '每年腊月初八'],
  ['the 30th of a short month', rule('lunar', 0, 12, 30), 2025, ['01-28'], '每年腊月三十'],
  ['a weekday', rule('variation', 5, 2, 0), 2025, ['05-11'], '每年5月第二个星期日'],
  ['a Sunday written as 7', rule('variation', 5, 2, 7), 2025, ['05-11'], '每年5月第二个星期日'],
  ['the last weekday', rule('variation', 5, -1, 1), 2025, ['05-26'], '每年5月最后一个星期一'],
  ['a solar term', rule('variation', -3, 0, 0), 2025, ['04-04'], '每年清明节气'],
  ['the day before a solar term', rule('variation', -3, -1, 0), 2025, ['04-03'], '每年清明节气前一天'],
  [
    'a weekday after a solar term',
    rule('variation', -1, 1, 0),
    2025,
    ['03-23'],
    '每年春分节气后第一个星期日',
  ],
  ['Easter', rule('variation', 0, 0, 0), 2025, ['04-20'], '每年春分月圆之后第一个星期日'],
  ['an unknown rule', rule('variation', -9, 0, 0), 2025, [], ''],
  ['a day to remember', rule('remember', 2025, 6, 1), 2025, [], ''],
])('%s', (_, holiday, year, days, text) => {
  // The expected days leave out the year, which also proves that no date strays into a
  // neighbouring year.
  expect(holidayDatesInYear(holiday, year).map(date => date.formatDateKey())).toEqual(
    days.map(day => `${year}-${day}`),
  );
  expect(holidayRuleText(holiday)).toBe(text);
});
