/*
 * Checks how stored options become cities, how the chosen index follows a move or removal, and
 * what time a city shows. Options are passed in as they would be stored, including malformed ones,
 * and results are read through a new WorldClockSettings or cityTimesOf.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { type CardOptions, clockLookOf } from './clock_options.ts';
import { WorldClockSettings } from './world_clock_settings.ts';
import { cityTimesOf } from './world_clock_times.ts';

const namesOf = (options: CardOptions) =>
  new WorldClockSettings(options).cities.map(city => city.displayName);

// An empty worldCities list counts as a choice and hides the older list. Names are cut by code
// points: 𠮷 takes two UTF-16 units, so cutting by string length would leave 20 of them, not 40.
test.each<[string, CardOptions, readonly string[]]>([
  ['no list', {}, ['东京', '伦敦', '纽约']],
  ['an empty list', { worldCities: [], cities: ['Asia/Tokyo'] }, []],
  ['the older list', { cities: ['Asia/Tokyo', 7, 'Mars/Base', 'Asia/Seoul'] }, ['东京', '首尔']],
  [
    'entries that cannot be read',
    { worldCities: [null, { zone: 'Mars/Base' }, { zone: 'Asia/Shanghai', name: '  ' }] },
    ['北京'],
  ],
  ['a long name', { worldCities: [{ zone: 'Asia/Tokyo', name: '𠮷'.repeat(45) }] }, ['𠮷'.repeat(40)]],
  ['ten cities', { worldCities: Array(10).fill({ zone: 'Asia/Tokyo' }) }, Array(8).fill('东京')],
])('the cities of %s', (_, options, names) => {
  expect(namesOf(options)).toEqual(names);
});

const four = { cities: ['Asia/Tokyo', 'Europe/London', 'Europe/Paris', 'America/New_York'] };

// Paris starts at index 2. Moving city 3 to 2 pushes it to 3, and moving city 0 to 3 pulls it to
// 1. Once Paris is removed, index 0 is chosen, which is Tokyo.
test.each<[string, (settings: WorldClockSettings) => CardOptions, string]>([
  ['before it', settings => settings.moveCity(0, 1), '巴黎'],
  ['itself', settings => settings.moveCity(2, 1), '巴黎'],
  ['from behind it', settings => settings.moveCity(3, 2), '巴黎'],
  ['from before it to behind it', settings => settings.moveCity(0, 3), '巴黎'],
  ['away before it', settings => settings.removeCity(0), '巴黎'],
  ['away itself', settings => settings.removeCity(2), '东京'],
])('the chosen city stays chosen when a city moves: %s', (_, change, chosen) => {
  const changed = new WorldClockSettings(change(new WorldClockSettings({ ...four, worldCityIndex: 2 })));
  expect(changed.cities[changed.selectedIndex]?.displayName).toBe(chosen);
  // Without a stored choice none is written, so the card keeps showing whichever city is first.
  expect(change(new WorldClockSettings(four))).not.toHaveProperty('worldCityIndex');
});

test('a city has its own day and its summer time', () => {
  // Index 1 of the default cities is London.
  const shown = (moment: DateTime) =>
    cityTimesOf(new WorldClockSettings({ worldCityIndex: 1 }), moment, true).map(
      ({ name, time, offsetText, isDaylight }) => [name, time.toIso().slice(0, 16), offsetText, isDaylight],
    );
  // British summer time starts at 01:00 UTC on this day. Five minutes of real time, from 00:58 to
  // 01:03, move the wall clock from 00:58 to 02:03.
  expect(shown(DateTime.utc(2027, 3, 28, 0, 58))).toEqual([['伦敦', '2027-03-28T00:58', 'UTC+00:00', false]]);
  expect(shown(DateTime.utc(2027, 3, 28, 1, 3))).toEqual([['伦敦', '2027-03-28T02:03', 'UTC+01:00', true]]);
});

test('settings of another kind than expected count as missing', () => {
  // Only flip comes through as given. The number 7 for dial gives 3, and the text '2' for hands
  // gives 0.
  expect(clockLookOf({ seconds: 'no', smooth: 1, dial: 7, hands: '2', flip: 1 })).toEqual({
    showsSeconds: true,
    isSmooth: false,
    dial: 3,
    hands: 0,
    flip: 1,
  });
});
