/*
 * Checks the state of the range picker without rendering it: first how presses build a range, then
 * how keys and limits act together. `openPicker` sets a manual clock to 15 October 2025 and lets
 * weeks begin on day 1.
 */
import { expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { type DateRangeOptions, DateRangePickerState } from './date_range_picker.ts';

const october = (day: number) => DateTime.wall(2025, 10, day);

function openPicker(options: Partial<DateRangeOptions> = {}) {
  // The hour is there to show that the picker drops it: the first expectation reads `T00`.
  const initialRange = { start: october(9).with({ hour: 15 }), end: october(21) };
  const clock = new ManualClock(october(15).instant);
  const picker = new DateRangePickerState({ initialRange, ...options, clock, weekStart: 1 });
  // Null while the range has no end, otherwise month, day and hour of both ends.
  const days = () =>
    picker.range && [picker.range.start, picker.range.end].map(day => day.toIso().slice(5, 13));
  return { picker, days };
}

test('two presses make a range, an earlier day begins it anew', () => {
  const { picker, days } = openPicker();
  expect(days()).toEqual(['10-09T00', '10-21T00']);
  picker.choose(october(12));
  expect([days(), picker.label]).toEqual([null, '2025年10月12日 – 结束日期']);
  picker.choose(october(3));
  picker.choose(october(5));
  expect(days()).toEqual(['10-03T00', '10-05T00']);
  // The range is complete, so this press begins another, and the same day again ends it as a range
  // of one day.
  picker.choose(october(8));
  picker.choose(october(8));
  expect(days()).toEqual(['10-08T00', '10-08T00']);
});

test('keys lead into the next month, and only days within the limits are offered', () => {
  const { picker } = openPicker({ firstDay: october(1), lastDay: october(31) });
  const key = { key: 'PageDown', shiftKey: false, ctrlKey: false, altKey: false, metaKey: false };
  expect(picker.pressKey(key)).toBe(true);
  expect(picker.tabStop.formatDateKey()).toBe('2025-11-09');
  // Keys may lead beyond the limits; such a day gets the focus but cannot be chosen.
  expect([picker.isEnabled(october(31)), picker.isEnabled(picker.tabStop)]).toEqual([true, false]);
  expect(picker.pressKey({ ...key, key: 'Enter' })).toBe(false);
});
