/*
 * Checks the date arithmetic behind the calculators: counting days, spans in words, shifting a
 * date and the limits of the lunar calendar. Cases are tables of date texts, which the helper at
 * the end turns into dates, so the test titles stay readable. The expected values rest on the days
 * off that the statutory table holds, with 2025 and 2027 as known years and 2028 as an unknown
 * one.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import { addMonthsClamped, calendarSpanText, lunarOfCalcDate } from './calc_dates.ts';
import { type CountBasis, countDays } from './count_days.ts';
import { type DateShift, shiftDate } from './shift_date.ts';
import { WorkdayRules } from './workday_rules.ts';

/**
 * Both sets of rules share one table, so the same dates under each show only the effect of the
 * announced days off and make-up workdays.
 */
const table = new StatutoryDayTable();
const announced = new WorkdayRules(table, true);
const plain = new WorkdayRules(table, false);

// The numbers are total, workdays, weekend days, holidays and make-up days. Make-up days are
// already among the workdays, so the middle three add up to the total: 6 + 2 + 8 = 16 in the first
// case. The flag concerns only days that count: 2028-01-01 is excluded as the end, so its unknown
// year does not matter.
test.each<[string, string, CountBasis, WorkdayRules, number[], boolean]>([
  ['2025-09-27', '2025-10-12', 'both', announced, [16, 6, 2, 8, 2], false],
  ['2025-09-27', '2025-10-12', 'both', plain, [16, 10, 6, 0, 0], false],
  ['2027-02-01', '2027-02-28', 'both', announced, [28, 15, 4, 9, 1], false],
  ['2028-10-01', '2028-10-07', 'both', announced, [7, 5, 2, 0, 0], true],
  ['2027-12-31', '2028-01-01', 'excludeEnd', announced, [1, 1, 0, 0, 0], false],
  // The start is the later day here, and still the one that does not count.
  ['2025-10-08', '2025-10-01', 'excludeStart', announced, [7, 0, 0, 7, 0], false],
  ['2025-10-08', '2025-10-08', 'excludeStart', announced, [0, 0, 0, 0, 0], false],
  ['2025-10-08', '2025-10-09', 'neither', announced, [0, 0, 0, 0, 0], false],
])('counts the days from %s to %s, %s', (start, end, basis, rules, expected, isUnpublished) => {
  const counts = countDays(rules, day(start), day(end), basis);
  const { totalDays, workdays, weekendDays, holidayDays, makeupDays } = counts;
  expect([totalDays, workdays, weekendDays, holidayDays, makeupDays]).toEqual(expected);
  expect(counts.isUnpublished).toBe(isUnpublished);
});

// The order of the two dates does not matter, as the fifth case shows. Whole months are clamped to
// the month end before days are counted: 2025-01-31 plus a month is 2025-02-28, and one more day
// reaches 2025-03-01.
test.each([
  ['2024-01-31', '2024-01-31', '0天'],
  ['2024-01-31', '2024-02-29', '1个月'],
  ['2025-01-31', '2025-03-01', '1个月 1天'],
  ['2024-02-29', '2025-02-28', '1年'],
  ['2025-05-20', '2023-02-10', '2年 3个月 10天'],
  ['1900-01-01', '2100-12-31', '200年 11个月 30天'],
])('from %s to %s there are %s', (a, b, text) => {
  expect(calendarSpanText(day(a), day(b))).toBe(text);
});

/**
 * A flat form of DateShift, so that a case names only what differs from a plain forward shift of
 * zero.
 */
interface ShiftCase extends Partial<Omit<DateShift, 'start' | 'amounts'>> {
  readonly from: string;
  readonly year?: number;
  readonly month?: number;
  readonly week?: number;
  readonly day?: number;
  readonly rules?: WorkdayRules;
}

/**
 * The day amount is renamed because it would otherwise hide the day function that the body calls.
 */
function shift({
  from,
  year = 0,
  month = 0,
  week = 0,
  day: days = 0,
  rules = announced,
  ...rest
}: ShiftCase) {
  const amounts = { year, month, week, day: days };
  // These defaults must be spread before the rest of the case, which overrides them. The const
  // assertion keeps the policy from widening to string, which shiftDate would not accept.
  const usual = { backward: false, countDaysAsWorkdays: false, policy: 'keep' as const };
  return shiftDate(rules, { ...usual, ...rest, start: day(from), amounts });
}

const workdays = { countDaysAsWorkdays: true };

// 2025-10-11 is a Saturday worked as a make-up day, so one workday after 2025-10-10 ends there,
// but under the plain rules on Monday the 13th. The last case counts zero workdays and stays on a
// Sunday until the policy moves it.
test.each<[ShiftCase, string]>([
  [{ from: '2024-02-29', year: 1 }, '2025-02-28'],
  [{ from: '2025-03-31', month: 1, backward: true }, '2025-02-28'],
  [{ from: '2025-01-31', month: 1, day: 1 }, '2025-03-01'],
  [{ from: '2025-09-30', day: 1, ...workdays }, '2025-10-09'],
  [{ from: '2025-10-10', day: 1, ...workdays }, '2025-10-11'],
  [{ from: '2025-10-10', day: 1, ...workdays, rules: plain }, '2025-10-13'],
  [{ from: '2025-10-09', day: 1, ...workdays, backward: true }, '2025-09-30'],
  [{ from: '2025-09-30', day: 1, policy: 'next' }, '2025-10-09'],
  [{ from: '2025-09-30', day: 1, policy: 'previous' }, '2025-09-30'],
  [{ from: '2025-10-12', ...workdays, policy: 'next' }, '2025-10-13'],
])('%o leads to %s', (input, expected) => {
  expect(shift(input).date.formatDateKey()).toBe(expected);
});

// Each limit has its own text. Ten workdays from 2100-12-25 fail before any walking, as only 6
// days remain, and an amount of 1000000 is refused before any date is computed.
test.each<[ShiftCase, string]>([
  [{ from: '2100-12-31', day: 1 }, '日期超出范围，请选择 1900—2100 年内的日期'],
  [{ from: '2100-12-31', policy: 'next', day: 2 }, '日期超出范围，请选择 1900—2100 年内的日期'],
  [{ from: '2100-12-25', day: 10, ...workdays }, '工作日推算超出 1900—2100 年，请减小推算量'],
  [{ from: '2100-06-01', month: 7 }, '推算结果超出 1900—2100 年，请减小推算量'],
  [{ from: '2025-01-01', year: 999_999, backward: true }, '推算结果超出 1900—2100 年，请减小推算量'],
  [{ from: '2025-01-01', day: 1_000_000 }, '请输入 0—999999 之间的整数'],
])('%o says why there is no result', (input, message) => {
  expect(() => shift(input)).toThrow(message);
});

// The flag is set only if the rules were asked about a day in an unknown year. The third case
// lands in 2028 too, but neither counts workdays nor avoids rest days, and the plain rules never
// depend on announcements.
test('says when it went by workdays of a year whose days off are not known', () => {
  const cases: readonly ShiftCase[] = [
    { from: '2027-12-31', day: 1, ...workdays },
    { from: '2027-12-31', day: 1, policy: 'next' },
    { from: '2027-12-31', day: 1 },
    { from: '2024-12-31', day: 1, ...workdays },
    { from: '2027-12-31', day: 1, ...workdays, rules: plain },
  ];
  expect(cases.map(input => shift(input).isUnpublished)).toEqual([true, true, false, false, false]);
});

test('lunar dates begin with the first lunar year of the calendar', () => {
  const texts = ['1900-01-30', '1900-01-31', '2100-12-31', '2101-01-01'].map(
    date => lunarOfCalcDate(day(date))?.monthDayText,
  );
  expect(texts).toEqual([undefined, '正月初一', '腊月初一', undefined]);
  // One month before January 1900 lies outside the supported years, so it throws instead of
  // stopping at the first date.
  expect(() => addMonthsClamped(day('1900-01-15'), -1)).toThrow();
});

function day(text: string): DateTime {
  return DateTime.parse(text) ?? DateTime.wall(0);
}
