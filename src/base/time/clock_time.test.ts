import { expect, test } from 'vitest';
import { ClockTime, parseClockMinutes } from './clock_time.ts';

test('has two digits for the hour and the minute', () => {
  expect([new ClockTime(7, 5), new ClockTime(23, 45)].map(String)).toEqual(['07:05', '23:45']);
});

test('reads typed times', () => {
  expect([' 7:05 ', '23:59', '24:00', '07:60', '7:5', '7'].map(parseClockMinutes)).toEqual([
    425,
    1439,
    null,
    null,
    null,
    null,
  ]);
});
