/*
 * Holds two readings of zone text side by side. resolveTimeZone gives rules or null, while
 * normalizeTimeZoneId gives the string to store. They part at an unknown id: Mars/Base resolves to
 * null but is stored, trimmed.
 */
import { expect, test } from 'vitest';
import { resolveTimeZone } from './resolve_time_zone.ts';
import { normalizeTimeZoneId } from './zone_names.ts';

// Offsets reach up to 14 hours: +14:00 resolves, +14:30 does not.
test.each([
  ['UTC+8', 'UTC+08:00'],
  ['GMT+08:00', 'UTC+08:00'],
  ['(utc +08:00)', 'UTC+08:00'],
  ['+0800', 'UTC+08:00'],
  ['UTC−03:30', 'UTC-03:30'],
  ['(UTC+05:30) Chennai, Kolkata, Mumbai, New Delhi', 'UTC+05:30'],
  ['UTC+14:00', 'UTC+14:00'],
  ['UTC+12', 'UTC+12:00'],
  ['UTC+14:30', null],
  ['UTC+15', null],
  ['+00:00', 'UTC'],
  ['GMT', 'GMT'],
  ['Asia/Shanghai', 'Asia/Shanghai'],
  [' "Asia\\Shanghai" ', 'Asia/Shanghai'],
  ['China Standard Time', 'Asia/Shanghai'],
  ['china standard time', 'Asia/Shanghai'],
  ['GMT Standard Time', 'Europe/London'],
  ['Taipei Standard Time', 'Asia/Taipei'],
  ['europe/berlin', 'Europe/Berlin'],
  ['tzone://Microsoft/Utc', 'UTC'],
  ['Custom/Asia/Tokyo', 'Asia/Tokyo'],
  ['/example.org/2024/America/Indiana/Knox', 'America/Indiana/Knox'],
  ['Mars/Base', null],
  ['  ', null],
])('"%s" means the zone %s', (text, name) => {
  // Null rules have no name, so `?? null` turns undefined into the null of the table, which toBe
  // demands.
  expect(resolveTimeZone(text)?.name ?? null).toBe(name);
});

test.each([
  [' (UTC+8) ', 'UTC+08:00'],
  ['GMT', 'UTC'],
  ['China Standard Time', 'Asia/Shanghai'],
  [' Mars/Base ', 'Mars/Base'],
  ['  ', null],
  [null, null],
])('"%s" is stored as %s', (text, stored) => {
  expect(normalizeTimeZoneId(text)).toBe(stored);
});
