/*
 * Checks `ZoneRules` in both directions, from a clock reading to its instant and from an instant
 * to the entry in force. `zoneOf` builds small zones with two offsets from a list of changes, so
 * the expected values can be worked out by hand. The zones are shared between cases, and with them
 * the entry index that each remembers from its last search.
 */
import { describe, expect, test } from 'vitest';
import { durationOf } from './duration.ts';
import { earliestInstant, ZoneRules } from './zone_rules.ts';

function zoneOf(
  name: string,
  standardMinutes: number,
  daylightMinutes: number,
  changes: number[],
): ZoneRules {
  // Entries alternate from standard time on, so two changes give the indexes 0, 1, 0.
  // `earliestInstant` keeps the transitions as long as the indexes.
  return new ZoneRules(
    name,
    [earliestInstant, ...changes],
    [0, ...changes.map((_, index) => (index + 1) % 2)],
    [
      { offset: durationOf({ minutes: standardMinutes }), daylight: false, abbreviation: 'standard' },
      { offset: durationOf({ minutes: daylightMinutes }), daylight: true, abbreviation: 'daylight' },
    ],
  );
}

const newYork = zoneOf('America/New_York', -300, -240, [Date.UTC(2024, 2, 10, 7), Date.UTC(2024, 10, 3, 6)]);
const lordHowe = zoneOf('Australia/Lord_Howe', 630, 660, [
  Date.UTC(2024, 9, 5, 15, 30),
  Date.UTC(2025, 3, 5, 15),
]);
/**
 * At 10:00 UTC the clocks go from 00:00 on 30 December to 00:00 on the 31st, a gap of 24 hours.
 */
const apia = zoneOf('Pacific/Apia', -600, 840, [Date.UTC(2011, 11, 30, 10)]);

describe('the instant of a clock reading', () => {
  test.each([
    ['before a change', newYork, '2024-03-10T01:59', '2024-03-10T06:59'],
    ['skipped: moves on by the gap', newYork, '2024-03-10T02:30', '2024-03-10T07:30'],
    ['after a change', newYork, '2024-03-10T03:00', '2024-03-10T07:00'],
    ['repeated: the first of the two', newYork, '2024-11-03T01:30', '2024-11-03T05:30'],
    ['after the repeated hour', newYork, '2024-11-03T02:00', '2024-11-03T07:00'],
    ['a gap of half an hour', lordHowe, '2024-10-06T02:10', '2024-10-05T15:40'],
    ['half an hour repeated', lordHowe, '2025-04-06T01:45', '2025-04-05T14:45'],
    ['a day that was left out', apia, '2011-12-30T12:00', '2011-12-30T22:00'],
    ['long before the first change', newYork, '1900-01-01T00:00', '1900-01-01T05:00'],
  ])('%s', (_, zone, reading, instant) => {
    expect(new Date(zone.instantOfReading(Date.parse(`${reading}Z`))).toISOString()).toBe(
      `${instant}:00.000Z`,
    );
  });
});

// The lookups land on entries 1, 0, 2 and 1, so none after the first can reuse the index that the
// one before it left.
test('a change is in force from its own millisecond on, in whatever order one asks', () => {
  const change = Date.UTC(2024, 2, 10, 7);
  expect(newYork.entryAt(change).abbreviation).toBe('daylight');
  expect(newYork.offsetAt(change - 1)).toBe(-300 * 60_000);
  expect(newYork.offsetAt(Date.UTC(2050, 6))).toBe(-300 * 60_000);
  expect(newYork.offsetAt(change)).toBe(-240 * 60_000);
});
