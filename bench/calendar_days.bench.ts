import { createTestDevice } from '../host/testing/test_device.ts';
import { noEffects } from '../src/app_state/effects.ts';
import { AppSettings } from '../src/app_state/settings/app_settings.ts';
import { DateTime } from '../src/base/time/date_time.ts';
import { StatutoryDayTable } from '../src/calendar_core/days/statutory_day_table.ts';
import { DayLabels } from '../src/calendar_core/festivals/day_labels.ts';
import { HolidayManager } from '../src/calendar_core/festivals/holiday_manager.ts';
import type { Bench } from './harness.ts';

export const bench: Bench = async measure => {
  const device = await createTestDevice();
  const settings = new AppSettings(device.preferences, device.clock);
  const holidays = new HolidayManager(device.databases, noEffects);
  await holidays.load();
  const newLabels = () => new DayLabels(settings, new StatutoryDayTable(), holidays);
  const read = (labels: DayLabels, firstDay: DateTime, days: number) => {
    for (let index = 0; index < days; index++) labels.forDate(firstDay.addDays(index));
  };

  // A year that nobody has looked at yet, so that its festivals are worked out as well.
  let year = 1900;
  await measure('labels of a year, first time', () => read(newLabels(), DateTime.wall(year++), 365));
  await measure('labels of a month page, first time', () => read(newLabels(), DateTime.wall(year++, 5), 42));

  const labels = newLabels();
  await measure('labels of a year, 100 times', () => {
    for (let run = 0; run < 100; run++) read(labels, DateTime.wall(2025), 365);
  });
  await device.dispose();
};
