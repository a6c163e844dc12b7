/*
 * Checks the conversions between wall readings, instants and the time of the device. The device is
 * set to Shanghai, eight hours ahead of UTC on the dates used, so that results do not hang on the
 * machine, and the initial zone is put back after each test. A text with "Z" stands for an instant
 * and one without for a reading, and the expected result often turns on that difference. Mars/Base
 * and Mars/Crater play the unknown zone, where the device's time steps in.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone, setDeviceTimeZone } from '../../base/time/device_zone.ts';
import type { ZoneRules } from '../../base/time/zone_rules.ts';
import {
  dateOnlyInZone,
  toLocalWithTimezone,
  toTimeZone,
  wallTimeInZone,
  zonedWallTimeToUtc,
} from './zone_conversion.ts';
import { findZone } from './zone_database.ts';

const initialZone = deviceTimeZone();
const shanghai = findZone('Asia/Shanghai') as ZoneRules;

beforeEach(() => setDeviceTimeZone(shanghai));
afterEach(() => {
  setDeviceTimeZone(initialZone);
  vi.restoreAllMocks();
});

/** Text in, text out: `parse` gives an instant for a "Z", else a wall reading. */
function at(text: string): DateTime {
  const value = DateTime.parse(text);
  if (!value) throw new Error(text);
  return value;
}

test.each([
  ['an instant', '2023-12-31T23:30Z', 'Asia/Tokyo', '2024-01-01T08:30:00.000'],
  ['a reading of that zone', '2024-01-05T09:00', 'Asia/Tokyo', '2024-01-05T09:00:00.000'],
  ['an instant without a zone: its own digits', '2023-12-31T23:30Z', '', '2023-12-31T23:30:00.000'],
  ['an instant in an unknown zone: device time', '2023-12-31T23:30Z', 'Mars/Base', '2024-01-01T07:30:00.000'],
])('toTimeZone of %s', (_, value, zone, shown) => {
  expect(toTimeZone(at(value), zone).toIso()).toBe(shown);
});

// New York skips 02:30 on 10 March 2024, so it is counted with the winter offset: 02:30 + 5 h =
// 07:30 UTC. On 3 November 01:30 comes twice, and the earlier one is taken: 01:30 + 4 h = 05:30
// UTC.
test.each([
  ['2024-03-10T02:30', 'America/New_York', '2024-03-10T07:30:00.000Z'],
  ['2024-11-03T01:30', 'America/New_York', '2024-11-03T05:30:00.000Z'],
  ['2024-01-05T09:00', 'UTC-3:30', '2024-01-05T12:30:00.000Z'],
  ['2024-01-05T09:00', 'Mars/Base', '2024-01-05T01:00:00.000Z'],
  ['2024-01-05T09:00Z', 'America/New_York', '2024-01-05T09:00:00.000Z'],
])('%s in %s is the instant %s', (wallTime, zone, instant) => {
  expect(zonedWallTimeToUtc(at(wallTime), zone).toIso()).toBe(instant);
});

describe('the time of the device', () => {
  test.each([
    ['2024-07-01T09:00', '2024-07-01T21:00:00.000+08:00'],
    ['2024-07-01T13:00Z', '2024-07-01T21:00:00.000+08:00'],
    // The second 01:30 of that night.
    ['2024-11-03T06:30Z', '2024-11-03T14:30:00.000+08:00'],
  ])('of %s in New York is %s', (value, local) => {
    expect(toLocalWithTimezone(at(value), 'America/New_York').toIso()).toBe(local);
  });

  // 21:00 in Shanghai is 13:00 UTC, when New York in summer shows 09:00.
  test('leads back to the reading of the zone', () => {
    const local = at('2024-07-01T21:00');
    expect(wallTimeInZone(local, 'America/New_York').toIso()).toBe('2024-07-01T09:00:00.000');
    expect(wallTimeInZone(local, '').toIso()).toBe('2024-07-01T21:00:00.000');
    expect(wallTimeInZone(at('2024-07-01T13:00Z'), 'Mars/Base').toIso()).toBe('2024-07-01T21:00:00.000');
  });

  // The module remembers for its whole life which names it has warned of, so Mars/Crater must not
  // reach toLocalWithTimezone in an earlier test.
  test('is taken for an unknown zone, and said once', () => {
    const log = vi.spyOn(console, 'warn').mockReturnValue();
    const value = at('2024-07-01T09:00');
    expect(toLocalWithTimezone(value, 'Mars/Crater')).toBe(value);
    expect(toLocalWithTimezone(at('2024-07-01T13:00Z'), 'Mars/Crater').toIso()).toBe(
      '2024-07-01T21:00:00.000',
    );
    expect(log.mock.calls).toEqual([
      ['toLocalWithTimezone: unknown timezone "Mars/Crater", treating as local'],
    ]);
  });
});

// 20:00 UTC is 15:00 on the 4th in New York but 04:00 on the 5th in Shanghai. A value already
// moved to Shanghai time keeps its 5th, whatever zone is passed.
test('the day of a value is that of its own clock, for an instant that of the given zone', () => {
  const evening = at('2024-01-04T20:00Z');
  expect(dateOnlyInZone(evening, 'America/New_York').formatDateKey()).toBe('2024-01-04');
  expect(dateOnlyInZone(evening, '').formatDateKey()).toBe('2024-01-05');
  expect(dateOnlyInZone(at('2024-01-04T20:00'), 'Asia/Tokyo').formatDateKey()).toBe('2024-01-04');
  expect(dateOnlyInZone(evening.toZone(shanghai), 'America/New_York').formatDateKey()).toBe('2024-01-05');
});
