/*
 * Compares the zone database with the time zone data behind Intl. Offsets are checked on both
 * sides of each listed change and at regular steps, abbreviations and daylight flags on chosen
 * dates. The zones include old ids, which must keep the name they were asked by.
 */
import { expect, test } from 'vitest';
import { findZone } from './zone_database.ts';

const day = 86_400_000;

/** What the language itself says; it knows offsets, but no list of changes. */
function offsetByLanguage(name: string): (instant: number) => number {
  const format = new Intl.DateTimeFormat('en-US', { timeZone: name, timeZoneName: 'longOffset' });
  return instant => {
    const text = format.format(instant);
    // A zero offset is written as a bare "GMT", which does not match, so the defaults give 0.
    // Seconds occur in old local times.
    const [, sign, hours, minutes, seconds = 0] = /GMT([+-])(\d\d):(\d\d)(?::(\d\d))?$/.exec(text) ?? [];
    const size = ((Number(hours ?? 0) * 60 + Number(minutes ?? 0)) * 60 + Number(seconds)) * 1000;
    return sign === '-' ? -size : size;
  };
}

test.each([
  'Asia/Shanghai',
  'Asia/Calcutta',
  'Asia/Katmandu',
  'Asia/Rangoon',
  'Asia/Gaza',
  'America/New_York',
  'America/Godthab',
  'America/St_Johns',
  'Australia/Lord_Howe',
  'Europe/Kiev',
  'Europe/London',
  'Pacific/Apia',
  'UTC',
])('%s has the offsets that the language knows, from 1900 to 2100', name => {
  const zone = findZone(name);
  const offsetAt = offsetByLanguage(name);
  const instants = zone?.transitions.slice(1).flatMap(change => [change - 1000, change]) ?? [];
  // Steps of 61 days can find a change that the database lacks, which the listed instants alone
  // would not show.
  for (let instant = Date.UTC(1900, 0); instant < Date.UTC(2101, 0); instant += 61 * day)
    instants.push(instant);
  const wrong = instants.filter(instant => zone?.offsetAt(instant) !== offsetAt(instant));
  expect(zone?.name).toBe(name);
  expect(wrong.map(instant => new Date(instant).toISOString())).toEqual([]);
});

test.each([
  ['Asia/Shanghai', '1988-07-01', 'CDT', true],
  ['Asia/Shanghai', '2024-07-01', 'CST', false],
  ['Europe/Dublin', '2024-07-01', 'IST', true],
  ['Europe/Dublin', '2024-12-01', 'GMT', false],
  ['America/New_York', '2099-07-01', 'EDT', true],
])('%s on %s: %s, daylight saving %s', (name, date, abbreviation, daylight) => {
  expect(findZone(name)?.entryAt(Date.parse(date))).toMatchObject({ abbreviation, daylight });
});

test('an unknown name is no zone', () => {
  expect(findZone('Asia/Atlantis')).toBeNull();
  // TimeZoneHelper looks up an empty name when the device gives no answer, and relies on null to
  // keep the zone as it was.
  expect(findZone('')).toBeNull();
});
