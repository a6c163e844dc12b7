/*
 * Tests the state behind the date picker without rendering it. `openPicker` builds one with a
 * clock that moves only when told to, then each test chooses or turns entries by index and mostly
 * compares the label of the confirmed date. The cases centre on what must be adjusted: leap
 * months, short months, the edge of the listed years and dates without a year.
 */
import { expect, test } from 'vitest';
import { ManualClock } from '../../../../host/testing/manual_clock.ts';
import { formatCalendarDateLabel, type PickedDate } from '../../../calendar_core/lunar/picked_date.ts';
import { ToastCenter } from '../../feedback/toast_center.ts';
import { type DropdownDateOptions, DropdownDatePickerState } from './dropdown_date_picker.ts';

const solar = (year: number, month: number, day: number): PickedDate => ({
  year,
  month,
  day,
  isLunar: false,
  isLeapMonth: false,
});
/**
 * A negative month means a leap month, so `lunar(2020, -4, 29)` is the 29th of 闰四月.
 */
const lunar = (year: number, month: number, day: number): PickedDate => ({
  ...solar(year, Math.abs(month), day),
  isLunar: true,
  isLeapMonth: month < 0,
});

/**
 * Both calendars are allowed unless a test sets `dateType`, because `options` is spread after that
 * default.
 */
function openPicker(initialDate: PickedDate, options: Omit<DropdownDateOptions, 'initialDate'> = {}) {
  const clock = new ManualClock(0);
  const toasts = new ToastCenter(clock, () => null);
  const picker = new DropdownDatePickerState({ dateType: 'all', ...options, initialDate, clock, toasts });
  picker.attach(() => {});
  // The place of a year in the list, which begins with 1900: 2021 is at 121.
  const year = (value: number) => value - 1900;
  // Gives -1 for a text that is not in the list, and `chooseMonth` then leaves the month as it is.
  const month = (text: string) => picker.monthTexts.indexOf(text);
  // Confirming also settles a wheel that still turns, so reading the result changes the picker.
  const result = () => formatCalendarDateLabel(picker.confirm());
  return { picker, clock, toasts, year, month, result };
}

test('lists the months of a lunar year, the leap month after the ordinary one', () => {
  const { picker, year } = openPicker(lunar(2020, 5, 1));
  const months = '正月 二月 三月 四月 闰四月 五月 六月 七月 八月 九月 十月 冬月 腊月';
  expect(picker.monthTexts.join(' ')).toBe(months);
  picker.chooseYear(year(2021));
  expect(picker.monthTexts.join(' ')).toBe(months.replace('闰四月 ', ''));
  expect(picker.dayTextsWithWeekdays.slice(0, 2)).toEqual(['初一 周四', '初二 周五']);
});

test.each([
  ['a month keeps its name in another year', lunar(2020, 5, 1), 2021, '农历 2021年五月初一'],
  ['a leap month becomes the ordinary one', lunar(2020, -4, 29), 2021, '农历 2021年四月廿九'],
  ['another leap month too', lunar(2033, -11, 1), 2020, '农历 2020年冬月初一'],
  ['the 30th is lowered', lunar(2021, 2, 30), 2032, '农历 2032年二月廿九'],
  ['so is 29 February', solar(2024, 2, 29), 2023, '公历 2023年2月28日'],
])('another year: %s', (_, date, newYear, expected) => {
  const { picker, year, result } = openPicker(date);
  picker.chooseYear(year(newYear));
  expect(result()).toBe(expected);
  // The pattern takes the month out of the expected label, such as 五月 from 农历 2021年五月初一. This
  // checks that the marked place moves along when a leap month leaves or enters the list.
  expect(picker.monthTexts[picker.monthIndex]).toBe(/年(.+月)/.exec(expected)?.[1]);
});

test('a month that a wheel passes does not cut the day short', () => {
  const { picker, clock, result } = openPicker(solar(2025, 1, 31));
  // February would lower the 31st to the 28th if it were taken over. It is due after 200 ms, but
  // the turn to March comes after 150 and starts the wait anew, so only March settles, at 350.
  picker.turnMonth(1);
  clock.advance(150);
  picker.turnMonth(2);
  clock.advance(250);
  expect(result()).toBe('公历 2025年3月31日');

  // Confirmed before the wheel has come to rest.
  picker.turnMonth(3);
  expect(result()).toBe('公历 2025年4月30日');
});

test.each([
  ['to the lunar calendar', solar(2025, 7, 25), '农历 2025年闰六月初一'],
  ['to the solar one', lunar(2025, -6, 1), '公历 2025年7月25日'],
  ['on the first day that both have', solar(1900, 1, 31), '农历 1900年正月初一'],
])('switches %s', (_, date, expected) => {
  const { picker, result } = openPicker(date);
  picker.showLunar(!date.isLunar);
  expect(result()).toBe(expected);
});

// The lunar year 1900 begins on 31 January, so 15 January still belongs to lunar 1899, which is
// not in the list.
test('stays in its calendar where the other one does not reach', () => {
  const { picker, toasts, result } = openPicker(solar(1900, 1, 15));
  picker.showLunar(true);
  expect(result()).toBe('公历 1900年1月15日');
  expect(toasts.toast.value?.text).toBe('该日期超出目标历法 1900—2100 年的选择范围');
});

// Without a year, February is that of a leap year and has 29 days, and a lunar month has 30.
test('offers every day that a date without a year can have', () => {
  const birthday = openPicker(solar(0, 2, 1), { formatType: 'md' });
  expect(birthday.picker.dayTextsWithWeekdays.at(-1)).toBe('29日');
  birthday.picker.showLunar(true);
  birthday.picker.chooseMonth(birthday.month('二月'));
  birthday.picker.chooseDay(29);
  expect(birthday.picker.confirm()).toEqual(lunar(0, 2, 30));

  // No year can tell whether this leap month exists, so the picker has to keep the one it was
  // opened with.
  const leapMonth = openPicker(lunar(0, -4, 8), { formatType: 'md' });
  expect(leapMonth.picker.confirm()).toEqual(lunar(0, -4, 8));
});

test('opens in the calendar that is asked for', () => {
  expect(openPicker(solar(2025, 7, 25), { dateType: 'lunar' }).result()).toBe('农历 2025年闰六月初一');
  expect(openPicker(lunar(2025, -6, 1), { dateType: 'solar' }).result()).toBe('公历 2025年7月25日');
  // A year that is not in the list, such as that of a birthday without one.
  expect(openPicker(solar(0, 5, 3)).result()).toBe('公历 1900年5月3日');
});
