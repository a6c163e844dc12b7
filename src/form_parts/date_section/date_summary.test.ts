/*
 * Pins down the text of dateSummary for timed items: when zones are named, and when start and end
 * shrink to one.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { setDeviceTimeZone } from '../../base/time/device_zone.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import { dateSummary } from './date_summary.ts';
import { noItemDates } from './item_dates.ts';

const [shanghai, losAngeles] = ['Asia/Shanghai', 'America/Los_Angeles'];
const noon = DateTime.wall(2027, 3, 3, 13);

// Each row gives the text, the end and both zones. The null end zone is expected to read as the
// start's.
test.each([
  ['3月3日 周三 13:00 - 14:00', noon.with({ hour: 14 }), shanghai, shanghai],
  [
    '3月3日 周三 13:00 上海 (UTC+08:00) - 09:00 洛杉矶 (UTC-08:00)',
    noon.with({ hour: 9 }),
    shanghai,
    losAngeles,
  ],
  // The same on both clocks, and 16 hours long.
  ['3月3日 周三 13:00 上海 (UTC+08:00) - 13:00 洛杉矶 (UTC-08:00)', noon, shanghai, losAngeles],
  ['3月3日 周三 13:00 - 3月4日 周四 13:00 洛杉矶 (UTC-08:00)', noon.addDays(1), losAngeles, null],
  ['3月3日 周三 13:00 洛杉矶 (UTC-08:00)', noon, losAngeles, losAngeles],
])('%s', (text, end, startTimezone, endTimezone) => {
  // Shanghai acts as the device's zone, so the first row names no zone and those with Los Angeles
  // do.
  const china = findZone(shanghai);
  if (china) setDeviceTimeZone(china);
  expect(dateSummary({ ...noItemDates, start: noon, end, startTimezone, endTimezone }, 2027)).toBe(text);
});
