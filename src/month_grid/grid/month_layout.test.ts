import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { AppSettings } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { PlainTextMeasure } from '../../ui_common/text_measure/plain_text_measure.ts';
import { layOutMonth, monthPageDays } from './month_layout.ts';
import type { MonthPageOptions } from './month_page_options.ts';

const february = DateTime.wall(2027, 2);
const lastMonth = DateTime.wall(2100, 12);
const october = DateTime.wall(2025, 10);

test.each<[string, DateTime, MonthPageOptions, number, string]>([
  ['a February that fills its weeks', february, {}, 4, '02-01 to 02-28'],
  ['with the days of other months', february, { showsOtherMonths: true }, 6, '02-01 to 03-14'],
  ['an ordinary month', october, {}, 5, '10-01 to 10-31'],
  ['up to a later day', october, { lastDay: DateTime.wall(2025, 11, 3) }, 6, '10-01 to 10-31'],
  ['one week of two months', october, { week: DateTime.wall(2025, 11), weekCount: 1 }, 1, '10-27 to 11-02'],
  ['the last month, beside which there is none', lastMonth, { showsOtherMonths: true }, 6, '11-29 to 12-31'],
  ['the last week', lastMonth, { week: DateTime.wall(2100, 12, 31), weekCount: 1 }, 1, '12-27 to 12-31'],
  ['only its first weeks', october, { weekCount: 4 }, 4, '09-29 to 10-26'],
])('%s', (_, month, options, rowCount, shown) => {
  const days = monthPageDays(month, { weekStart: 1, showOtherMonthDates: false }, options);
  const name = (day: number) => DateTime.ofEpochDay(day).formatDateKey().slice(5);
  expect([days.rowCount, `${name(days.shown.first)} to ${name(days.shown.last)}`]).toEqual([rowCount, shown]);
});

test.each([
  ['a large type in a low window', 1.25, 829, 395, [false, 1]],
  ['a phone', 1, 390, 336, [true, 0]],
  ['a narrow window that is high', 1.25, 829, 800, [true, 4]],
])('%s', async (_, scale, width, height, expected) => {
  await using device = await createTestDevice();
  const settings = new AppSettings(device.preferences, device.clock);
  const days = monthPageDays(october, settings);
  const layout = layOutMonth({ width, height }, days, settings, new PlainTextMeasure(scale));
  expect([layout.isCompact, layout.laneCount]).toEqual(expected);
});

test.each([
  ['in 月历', 1, { dayScale: 1.3 }, [13, 16, 18, 20, 22]],
  ['with a large type', 2, {}, [7, 8, 10, 11, 12]],
])('on a phone, too, each size of the numbers is another one: %s', async (_, scale, options, expected) => {
  await using device = await createTestDevice();
  const settings = new AppSettings(device.preferences, device.clock);
  const text = new PlainTextMeasure(scale);
  const days = monthPageDays(october, settings);
  const sizes = [12, 14, 16, 18, 20].map(dayFontSize => {
    settings.change({ dayFontSize });
    return layOutMonth({ width: 390, height: 336 }, days, settings, text, options).dayFontSize;
  });
  expect(sizes.map(size => Math.round(size))).toEqual(expected);
});
