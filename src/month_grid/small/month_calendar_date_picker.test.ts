/*
 * Checks the state behind the date picker without its dialog: what it gives back, how it words its
 * labels, and how the month in sight and the picked day move together or apart. A manual clock
 * fixes today, so that dates without a year and the way back to today have known results.
 */
import { expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { Ticker } from '../../base/time/ticker.ts';
import { monthIndexSince1900 } from '../month_geometry.ts';
import { type DatePickerOptions, MonthCalendarDatePickerState } from './month_calendar_date_picker.ts';

/**
 * Today is 21 October 2025 here. A birthday of year 0 therefore falls in 2025, where 29 February
 * becomes the 28th.
 */
function openPicker(options: DatePickerOptions): MonthCalendarDatePickerState {
  const clock = new ManualClock(DateTime.wall(2025, 10, 21, 9).instant);
  const ticker = new Ticker(clock, new ValueNotifier(true));
  const picker = new MonthCalendarDatePickerState({ ...options, clock, ticker });
  picker.attach(() => {});
  return picker;
}

const solar = { isLunar: false, isLeapMonth: false };

test.each([
  [
    'a date',
    { initialDate: DateTime.wall(2024, 1, 5) },
    '2024年1月5日',
    { year: 2024, month: 1, day: 5, ...solar },
  ],
  [
    'a birthday without a year',
    { initialDate: DateTime.wall(0, 2, 29) },
    '2025年2月28日',
    { year: 2025, month: 2, day: 28, ...solar },
  ],
  [
    'a day of a leap month',
    { initialDate: DateTime.wall(2023, 3, 22), dateType: 'lunar' as const },
    '2023年闰二月初一',
    { year: 2023, month: 2, day: 1, isLunar: true, isLeapMonth: true },
  ],
])('%s is given back as it was opened', (_, options, label, pickedDate) => {
  const picker = openPicker(options);
  // Cuts off the five characters of `已选：公历` or `已选：农历`.
  expect(picker.fullLabel.slice(5)).toBe(label);
  expect(picker.pickedDate).toEqual(pickedDate);
});

test('what is picked stays while the user looks at other months', () => {
  const picker = openPicker({ initialDate: DateTime.wall(2024, 1, 5), dateType: 'all' });
  expect(picker.shortLabel).toBe('已选：1月5日');
  picker.showMonth(monthIndexSince1900({ year: 2025, month: 3 }));
  // The year appears because 2024 is picked while a month of 2025 is in sight.
  expect(picker.shortLabel).toBe('已选：2024年1月5日');

  picker.showLunar(true);
  expect(picker.fullLabel).toBe('已选：农历2023年冬月廿四');
  picker.showLunar(false);
  // Switching calendars changes only how the day is expressed, so the solar date comes back
  // unchanged.
  expect(picker.pickedDate).toEqual({ year: 2024, month: 1, day: 5, ...solar });
});

test('the month follows the keyboard, and goes back to today', () => {
  const picker = openPicker({ initialDate: DateTime.wall(2025, 10, 21) });
  expect(picker.isTodayShown).toBe(true);
  picker.selection.moveFocusTo(DateTime.wall(2025, 11, 1));
  expect(picker.month.formatDateKey()).toBe('2025-11-01');

  // Picks today again, so that only the month in sight can make `isTodayShown` false below.
  picker.selection.day = DateTime.wall(2025, 10, 21);
  picker.showMonth(0);
  expect(picker.isTodayShown).toBe(false);
  picker.returnToToday();
  expect(picker.isTodayShown).toBe(true);
});
