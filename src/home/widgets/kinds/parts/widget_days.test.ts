/*
 * Checks which days `upcomingNamedDays` picks, and in what order, against real day labels built on
 * a fresh test device. Each test gets its own device and loaded holidays, and the device is
 * disposed of afterwards.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../../../host/testing/test_device.ts';
import { noEffects } from '../../../../app_state/effects.ts';
import { AppSettings } from '../../../../app_state/settings/app_settings.ts';
import { DateTime } from '../../../../base/time/date_time.ts';
import { StatutoryDayTable } from '../../../../calendar_core/days/statutory_day_table.ts';
import { DayLabels } from '../../../../calendar_core/festivals/day_labels.ts';
import { HolidayManager } from '../../../../calendar_core/festivals/holiday_manager.ts';
import { upcomingNamedDays } from './widget_days.ts';

let device: TestDevice;
let holidays: HolidayManager;

// The manager works on the device's databases, so the device must exist first, and the holidays
// are loaded before a test reads or changes them.
beforeEach(async () => {
  device = await createTestDevice();
  holidays = new HolidayManager(device.databases, noEffects);
  await holidays.load();
});
afterEach(() => device.dispose());

test('solar terms come only after two festivals', async () => {
  const settings = new AppSettings(device.preferences, device.clock);
  const labels = new DayLabels(settings, new StatutoryDayTable(), holidays);
  const namedDays = (limit: number) =>
    upcomingNamedDays(labels, DateTime.wall(2025, 4, 18).epochDay, limit).map(
      ({ info, isFestival, days }) => `${info.label} ${days} ${isFestival}`,
    );
  // 谷雨, on the 20th, is passed over.
  expect(namedDays(4)).toEqual(['劳动节 13 true', '青年节 16 true', '立夏 17 false', '母亲节 23 true']);
  // With each holiday switched off, no festival is found, so the count never reaches the two that
  // let solar terms in, and the list stays empty.
  for (const { id } of holidays.holidays) await holidays.update(id, { enable: false });
  expect(namedDays(4)).toEqual([]);
});
