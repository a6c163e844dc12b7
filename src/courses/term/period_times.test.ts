/*
 * Checks how times are found for new, untimed and moved periods, with each period written as a
 * short text such as `08:00-08:45`. The expected values cover the edges: short breaks, missing
 * neighbours and the end of the day.
 */
import { expect, test } from 'vitest';
import { ClockTime } from '../../base/time/clock_time.ts';
import { PeriodTime } from '../data/timetable.ts';
import { timesBeside, timesFrom, timesInPlace, timesUntil, withTimes } from './period_times.ts';

function period(text: string): PeriodTime {
  // A lone `-` splits into two empty strings, which makes a period without times.
  const [start, end] = text.split('-');
  return new PeriodTime({ index: 1, start, end });
}
const textOf = ({ start, end }: { start: string; end: string }) => `${start}-${end}`;

test.each([
  ['08:00-08:45', '08:55-09:40', '08:45-09:30'],
  ['08:00-08:45', '09:05-09:50', '08:50-09:00'],
  ['08:00-08:45', '09:10-09:55', '08:50-09:05'],
  ['10:50-11:35', '14:00-14:45', '11:40-12:25'],
  ['-', '08:00-08:45', '-'],
  ['08:00-08:45', '-', '-'],
])('between %s and %s there is %s', (before, after, expected) => {
  // In a break of 20 minutes from 08:45, the period starts 5 minutes in and ends 5 before the
  // next: 08:50 to 09:00. A break of 10 has no such room, so the usual 45 minutes run on to 09:30.
  expect(textOf(timesBeside(period(before), period(after)))).toBe(expected);
});

test.each([
  ['in a short break', ['07:00-07:50', '-', '08:00-08:45'], '07:50-08:00'],
  ['in a long one', ['10:50-11:35', '-', '-', '14:00-14:45'], '11:40-12:25'],
  ['before the first one', ['-', '-', '08:00-08:45'], '07:15-08:00'],
  ['after the last one', ['08:00-08:45', '-'], '08:45-09:30'],
  ['alone', ['-', '-'], '08:50-09:35'],
])('a period that is given times %s', (_, periods, expected) => {
  expect(textOf(timesInPlace(periods.map(period), 1))).toBe(expected);
});

test.each([
  ['08:00-09:30', [10, 0], '10:00-11:30'],
  ['08:00-', [23, 30], '23:30-23:59'],
] as const)('%s moved to %j is %s', (before, [hour, minute], expected) => {
  expect(textOf(timesFrom(period(before), new ClockTime(hour, minute)))).toBe(expected);
});

test('a period without times gets both when one is picked', () => {
  expect(textOf(timesUntil(period('-'), new ClockTime(0, 20)))).toBe('00:00-00:20');
  expect(textOf(timesUntil(period('08:00-08:45'), new ClockTime(9, 0)))).toBe('08:00-09:00');
});

// 1440 minutes by 12 are 120 each, less one at the end so that neighbours don't touch: the second
// runs from 120 to 239.
test('more than ten periods without times share the day', () => {
  const times = withTimes(Array.from({ length: 12 }, () => period('-'))).map(textOf);
  expect([times[0], times[1], times[11]]).toEqual(['00:00-01:59', '02:00-03:59', '22:00-23:59']);
});
