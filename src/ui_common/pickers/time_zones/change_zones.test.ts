/*
 * Checks that changing the zone of a start, an end or a single time moves the clock reading and
 * keeps the moment. The functions return new times without touching the span, so the tests spread
 * one shared span and feed results back in.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../../base/time/date_time.ts';
import { setDeviceTimeZone } from '../../../base/time/device_zone.ts';
import { findZone } from '../../../calendar_core/time/zone_database.ts';
import {
  changeEndZone,
  changeOnlyZone,
  changeStartZone,
  leaveZones,
  type ZonedTimes,
} from './change_zones.ts';

const nineToTen = {
  start: DateTime.wall(2027, 1, 4, 9),
  startTimezone: 'Asia/Shanghai',
  startTimezoneDefinition: null,
  end: DateTime.wall(2027, 1, 4, 10),
  endTimezone: null,
  endTimezoneDefinition: null,
  allDay: false,
};

/**
 * Cuts the ISO text to month, day and minute, such as "01-04T09:00", so that one string shows both
 * readings with their zones.
 */
function shown({ start, startTimezone, end, endTimezone }: ZonedTimes): string {
  const clock = (time: DateTime | null) => time?.toIso().slice(5, 16);
  return `${clock(start)} ${startTimezone}, ${clock(end)} ${endTimezone}`;
}

test('another zone keeps the moment of both ends', () => {
  const moved = changeStartZone(nineToTen, 'Asia/Tokyo');
  expect(shown(moved)).toBe('01-04T10:00 Asia/Tokyo, 01-04T10:00 Asia/Shanghai');
  expect(shown(changeEndZone({ ...nineToTen, ...moved }, 'Europe/London'))).toBe(
    '01-04T10:00 Asia/Tokyo, 01-04T02:00 Europe/London',
  );
  // With one time only, the start is written to both ends: 09:00 in Shanghai becomes 10:00 in
  // Tokyo twice, and the old end is dropped.
  expect(shown(changeOnlyZone(nineToTen, 'Asia/Tokyo'))).toBe(
    '01-04T10:00 Asia/Tokyo, 01-04T10:00 Asia/Tokyo',
  );
});

// `toBe` asks for the very same object, not an equal one.
test('a zone that is picked for a time that is not set changes nothing', () => {
  const empty = { ...nineToTen, start: null, end: null };
  expect(changeStartZone(empty, 'Asia/Tokyo')).toBe(empty);
  expect(changeEndZone(empty, 'Asia/Tokyo')).toBe(empty);
});

test('without zones an item lasts as long as before, also through a change of the clocks', () => {
  const china = findZone('Asia/Shanghai');
  // `leaveZones` converts to the device's zone, so the expected text holds only once that is set.
  if (china) setDeviceTimeZone(china);
  const night = {
    ...nineToTen,
    start: DateTime.wall(2027, 3, 14, 1, 30),
    startTimezone: 'America/New_York',
    end: DateTime.wall(2027, 3, 14, 4, 30),
  };
  // New York skips from 02:00 to 03:00 that night: 01:30 is 06:30 UTC and 04:30 is 08:30 UTC. The
  // readings lie three hours apart, the moments two.
  expect(shown(leaveZones(night))).toBe('03-14T14:30 Asia/Shanghai, 03-14T16:30 Asia/Shanghai');
  expect(leaveZones({ ...night, allDay: true })).toMatchObject({ startTimezone: 'America/New_York' });
});
