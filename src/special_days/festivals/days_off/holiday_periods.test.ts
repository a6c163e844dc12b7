/*
 * Checks how statutory days off are grouped into named holidays and how make-up workdays find
 * theirs. Some tests use the built-in calendar data, others a few hand-written days that sit right
 * at the limits of the grouping rules. Most results are compared as text lines, so the period
 * texts are tested along with the grouping.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../../base/time/date_time.ts';
import { builtInWorkStateSnapshot } from '../../../calendar_core/days/built_in_work_state.ts';
import type { StatutoryDayMark } from '../../../calendar_core/days/work_state_snapshot.ts';
import { holidayPeriodRangeText, holidayPeriodStatus, makeUpWorkdayText } from './holiday_period_texts.ts';
import { buildHolidayPeriods, type HolidayPeriod } from './holiday_periods.ts';

/**
 * One line holds the name, the range, the number of days off and then each make-up workday. The
 * number counts listed days off, not the length of the range: 1 and 4 June make a range of four
 * days but a count of 2.
 */
function lineOf(period: HolidayPeriod): string {
  const { name, days, makeUpWorkdays } = period;
  return [name, holidayPeriodRangeText(period), days.length, ...makeUpWorkdays.map(makeUpWorkdayText)].join(
    ' ',
  );
}

test('the year as it was announced', () => {
  expect(buildHolidayPeriods(builtInWorkStateSnapshot, 2026).map(lineOf)).toEqual([
    '元旦 1月1日—1月3日 3 1月4日(周日)上班',
    '春节 2月15日—2月23日 9 2月14日(周六)上班 2月28日(周六)上班',
    '清明节 4月4日—4月6日 3',
    '劳动节 5月1日—5月5日 5 5月9日(周六)上班',
    '端午节 6月19日—6月21日 3',
    '中秋节 9月25日—9月27日 3',
    '国庆节 10月1日—10月7日 7 9月20日(周日)上班 10月10日(周六)上班',
  ]);
});

test.each([2025, 2026, 2027])('each make-up workday of %i has its holiday', year => {
  const marks = [...builtInWorkStateSnapshot.days].filter(
    ([key, mark]) => key.startsWith(`${year}`) && mark === '班',
  );
  const periods = buildHolidayPeriods(builtInWorkStateSnapshot, year);
  // Equal numbers show that no workday was left without a holiday, since each is given to at most
  // one period.
  expect(periods.flatMap(({ makeUpWorkdays }) => makeUpWorkdays)).toHaveLength(marks.length);
});

// The limits are 3 days between neighbouring days off and 5 days from a workday without an
// announced holiday. 1 to 4 June is 3 and stays together, 1 to 5 July is 4 and splits, and 7
// August is 6 days from 1 August, so it is dropped.
test.each<[string, string, string[]]>([
  ['three days apart is one holiday', '休20300601 休20300604', ['假日 6月1日—6月4日 2']],
  ['four days apart are two', '休20300701 休20300705', ['假日 7月1日 1', '假日 7月5日 1']],
  ['the last days of December are those of the new year', '休20301231', ['元旦 12月31日 1']],
  ['a workday far from all belongs to none', '休20300801 班20300807', ['假日 8月1日 1']],
  ['a year of which only workdays are known', '班20300807', []],
])('%s', (_, marks, lines) => {
  // The first character is the mark and the rest is the date key: `休20300601` becomes the key
  // `20300601` with the mark `休`.
  const days = new Map(marks.split(' ').map(text => [text.slice(1), text[0] as StatutoryDayMark]));
  expect(buildHolidayPeriods({ days }, 2030).map(lineOf)).toEqual(lines);
});

// The first day that has a known festival gives the name, so the order of the days matters when
// two festivals share a period.
test.each([
  ['the Spring Festival of a year in which it is early', '20280125 20280126 20280127', '春节'],
  ['the Mid-Autumn Festival of a year in which it is early', '20330908 20330909', '中秋节'],
  ['the one that comes first', '20230929 20230930 20231001', '中秋节'],
  ['the one that all know, of two on one day', '20201001 20201002', '国庆节'],
])('a period is called after its festival: %s', (_, keys, name) => {
  const days = new Map(keys.split(' ').map(key => [key, '休' as const]));
  const periods = buildHolidayPeriods({ days }, Number(keys.slice(0, 4)));
  expect(periods.map(period => period.name)).toEqual([name]);
});

test('how far away a holiday is', () => {
  const [newYear] = buildHolidayPeriods(builtInWorkStateSnapshot, 2027);
  // The offsets move the current day, not the holiday, so -1 is the day before New Year and
  // expects one day left.
  const statuses = [-1, 0, 1].map(
    days => newYear && holidayPeriodStatus(newYear, DateTime.wall(2027).addDays(days)),
  );
  expect(statuses).toEqual(['还有1天', '今天', '已过去']);
});
