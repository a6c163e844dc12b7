/*
 * Runs DayLabels against real settings, statutory days and holidays on a test device. It checks
 * which name wins for a day and where its badge comes from, then that a cached result is kept
 * until one of those three sources changes.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { noEffects } from '../../app_state/effects.ts';
import { AppSettings } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { StatutoryDayTable } from '../days/statutory_day_table.ts';
import { DayLabels } from './day_labels.ts';
import { HolidayManager } from './holiday_manager.ts';

let device: TestDevice;
let settings: AppSettings;
let statutoryDays: StatutoryDayTable;
let holidays: HolidayManager;
let labels: DayLabels;

beforeEach(async () => {
  device = await createTestDevice();
  settings = new AppSettings(device.preferences, device.clock);
  statutoryDays = new StatutoryDayTable();
  holidays = new HolidayManager(device.databases, noEffects);
  // The labels share these very objects with the tests, so a change made to one of them here must
  // reach the labels.
  labels = new DayLabels(settings, statutoryDays, holidays);
  await holidays.load();
});
afterEach(() => device.dispose());

// The built-in statutory days begin with 2025, so the 2024 cases have no badge; 4 April and 28
// September 2025 are in its lists.
test.each([
  ['a holiday before the solar term of the day', 2025, 4, 4, '清明', true, '休'],
  ['a solar term', 2024, 3, 20, '春分', true, ''],
  ['a solar term before the season that begins', 2024, 12, 21, '冬至', true, ''],
  ['a season', 2024, 12, 30, '冬二九', true, ''],
  ['the first day of a lunar month', 2024, 3, 10, '二月', false, ''],
  ['a lunar day', 2024, 3, 21, '十二', false, ''],
  ['a make-up workday', 2025, 9, 28, '初七', false, '班'],
  ['beyond the calendar', 2200, 6, 2, '', false, ''],
])('%s', (_, year, month, day, label, hasMark, badge) => {
  expect(labels.forDate(DateTime.wall(year, month, day))).toMatchObject({ label, hasMark, badge });
});

test('works a day out once, until settings, holidays or statutory days change', async () => {
  const day = DateTime.wall(2027, 6, 12);
  const first = labels.forDate(day);
  // toBe compares identity: the same object must come back, and the hour must not matter.
  expect(labels.forDate(day.with({ hour: 9 }))).toBe(first);
  expect(first).toMatchObject({ label: '初八', badge: '' });

  // 12 June 2027 is a Saturday, which type 1 marks as free.
  settings.change({ weekendRestShowTypes: [1] });
  expect(labels.forDate(day).badge).toBe('休');
  await holidays.create({ name: '校庆日', month: 6, day: 12, enable: true });
  expect(labels.forDate(day).label).toBe('校庆日');
  // The version must be above the built-in 2611 to be taken. The statutory 班 then wins over the
  // user's own 休, which is still set.
  statutoryDays.apply({ version: '2712', data: [{ date: '20270612', state: '班' }] });
  expect(labels.forDate(day).badge).toBe('班');
});
