/*
 * Checks how written dates become UTC instants or wall readings, how they move to a target zone,
 * and which zone stands in for a VTIMEZONE that cannot be read. The device zone is state shared by
 * the tests, so it is set before each one and put back afterwards.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { deviceTimeZone, setDeviceTimeZone } from '../../base/time/device_zone.ts';
import { durationOf } from '../../base/time/duration.ts';
import { ZoneRules } from '../../base/time/zone_rules.ts';
import { isAbsoluteDateTimeText, readIcsDateValue, readIcsDateValueInZone } from './date_values.ts';
import { vtimezoneFallbackZones } from './timezone_fallbacks.ts';

const initialZone = deviceTimeZone();
beforeEach(() => setDeviceTimeZone(ZoneRules.fixed('UTC+08:00', durationOf({ hours: 8 }))));
afterEach(() => setDeviceTimeZone(initialZone));

test.each([
  ['20240105T090000', false],
  ['20240105T090000Z ', true],
  ['2024-01-05T09:00:00+08:00', true],
  ['20240105', false],
])('%s names its instant: %s', (dt, absolute) => {
  expect(isAbsoluteDateTimeText({ dt, tzid: null })).toBe(absolute);
});

// A final "Z" in the expected text marks an instant; without it the result is a wall reading.
// Asia/Tokyo is known, so its 09:00Z keeps its digits. Home is unknown here, so 09:00Z becomes
// device time: 9 + 8 = 17:00.
test.each([
  ['20240105T090000', 'Asia/Tokyo', '2024-01-05T09:00:00.000'],
  ['20240105T090000Z', 'Asia/Tokyo', '2024-01-05T09:00:00.000'],
  ['20240105T090000Z', null, '2024-01-05T09:00:00.000Z'],
  ['20240105T090000', null, '2024-01-05T09:00:00.000'],
  ['20240105T090000', 'Home', '2024-01-05T09:00:00.000'],
  ['20240105T090000Z', 'Home', '2024-01-05T17:00:00.000'],
  ['tomorrow', null, undefined],
])('%s with the zone %s reads as %s', (dt, tzid, iso) => {
  expect(readIcsDateValue({ dt, tzid })?.toIso()).toBe(iso);
});

const home = `BEGIN:VTIMEZONE
TZID:Home
BEGIN:STANDARD
DTSTART:20000101T000000
TZOFFSETFROM:+0300
TZOFFSETTO:+0300
END:STANDARD
END:VTIMEZONE`;

// In January, 09:00 in New York is 14:00 UTC and 15:00 in Berlin. Home is three hours ahead of
// UTC, so its 09:00 is 06:00 UTC and 07:00 in Berlin.
test.each([
  ['20240105T090000', 'America/New_York', 'Europe/Berlin', '2024-01-05T15:00:00.000'],
  ['20240105T090000', 'Home', 'Europe/Berlin', '2024-01-05T07:00:00.000'],
  ['20240105T090000Z', null, 'Home', '2024-01-05T12:00:00.000'],
  ['20240105', 'America/New_York', 'Europe/Berlin', '2024-01-05T00:00:00.000'],
  ['20240105T090000', 'Europe/Berlin', null, '2024-01-05T09:00:00.000'],
  ['20240105T170000Z', null, null, '2024-01-06T01:00:00.000'],
  ['tomorrow', null, 'Home', undefined],
])('%s in %s is in %s %s', (dt, tzid, targetZone, iso) => {
  expect(readIcsDateValueInZone({ dt, tzid }, targetZone, new Map([['Home', home]]))?.toIso()).toBe(iso);
});

test.each([
  ['X-LIC-LOCATION:Europe/Paris', 'Europe/Paris'],
  ['TZURL:http://example.org/zones/Europe/Paris', 'Europe/Paris'],
  ['X-LIC-LOCATION:Mars/Base', 'UTC+03:00'],
])('an unreadable definition with %s stands for %s', (hint, zone) => {
  // The monthly RRULE makes the definition unreadable, so the hint decides; Mars/Base names no
  // zone, which leaves the fixed offset.
  const broken = home.replace('END:STANDARD', 'RRULE:FREQ=MONTHLY;WKST=SU\nEND:STANDARD');
  const definition = broken.replace('TZID:Home', `TZID:Home\n${hint}`);
  expect([...vtimezoneFallbackZones([home, definition])]).toEqual([['Home', zone]]);
});
