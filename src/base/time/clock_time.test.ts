import { expect, test } from 'vitest';
import { ClockTime } from './clock_time.ts';

test('has two digits for the hour and the minute', () => {
  expect([new ClockTime(7, 5), new ClockTime(23, 45)].map(String)).toEqual(['07:05', '23:45']);
});
