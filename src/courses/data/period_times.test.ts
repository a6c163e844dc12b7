/*
 * Checks the message for the first faulty period, or null, with times written as short strings.
 */
import { expect, test } from 'vitest';
import { validatePeriodTimes } from './period_times.ts';
import { defaultPeriods, PeriodTime } from './timetable.ts';

const periodsOf = (times: readonly string[]) =>
  times.map((time, at) => {
    // A lone "-" yields two empty strings, a period without times.
    const [start = '', end = ''] = time.split('-');
    return new PeriodTime({ index: at + 1, name: `第${at + 1}节`, start, end });
  });

// In the third row period 2 has no times, so period 3 is measured against period 1: 08:40 lies
// before 08:45.
test.each([
  [['08:00-08:45', '08:45-09:30'], null],
  [['08:00-08:45', '-', '8:50-09:30'], null],
  [['08:00-08:45', '-', '08:40-09:30'], '第3节（08:40）不能早于第1节的结束时间（08:45），请调整后再保存'],
  [['08:00-'], '第1节的开始和结束时间需要同时设置，或同时留空'],
  [['8:5-08:45'], '第1节的时间格式不正确，请调整后再保存'],
  [['08:45-08:45'], '第1节的结束时间必须晚于开始时间'],
])('%j', (times, problem) => {
  expect(validatePeriodTimes(periodsOf(times))).toBe(problem);
});

test('a new term has ten periods that can be so', () => {
  expect(validatePeriodTimes(defaultPeriods)).toBeNull();
  expect(defaultPeriods.map(({ index }) => index)).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9, 10]);
});
