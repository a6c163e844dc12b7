import { afterEach, describe, expect, test } from 'vitest';
import { DateTime } from './date_time.ts';
import { deviceTimeZone, setDeviceTimeZone } from './device_zone.ts';
import { durationOf, microsPerHour } from './duration.ts';
import { earliestInstant, ZoneRules } from './zone_rules.ts';

const newYork = new ZoneRules(
  'America/New_York',
  [earliestInstant, Date.UTC(2024, 2, 10, 7), Date.UTC(2024, 10, 3, 6)],
  [0, 1, 0],
  [
    { offset: -5 * microsPerHour, daylight: false, abbreviation: 'EST' },
    { offset: -4 * microsPerHour, daylight: true, abbreviation: 'EDT' },
  ],
);
const initialZone = deviceTimeZone();

afterEach(() => setDeviceTimeZone(initialZone));

describe('fields', () => {
  test('every day from 1900 to 2100 agrees with Date', () => {
    const wrong: string[] = [];
    const last = Date.UTC(2100, 11, 31) / 86_400_000;
    for (let day = Date.UTC(1900, 0, 1) / 86_400_000; day <= last; day++) {
      const date = new Date(day * 86_400_000);
      const value = DateTime.ofEpochDay(day);
      const made = DateTime.wall(date.getUTCFullYear(), date.getUTCMonth() + 1, date.getUTCDate());
      const agrees =
        value.formatDateKey() === date.toISOString().slice(0, 10) &&
        value.weekday === (date.getUTCDay() || 7) &&
        made.equals(value) &&
        made.epochDay === day;
      if (!agrees) wrong.push(date.toISOString());
    }
    expect(wrong).toEqual([]);
  });

  test.each([
    [2024, 13, 1, 0, 0, 0, 0],
    [2023, 2, 29, 0, 0, 0, 0],
    [2024, 3, 0, 0, 0, 0, 0],
    [2024, -11, -30, 0, 0, 0, 0],
    [2024, 1, 31, 24, 0, 0, 0],
    [2024, 1, 1, 0, -1, 0, 0],
    [2023, 12, 31, 23, 59, 59, 1000],
    [1969, 12, 31, 23, 59, 59, 999],
    [1900, 2, 29, 12, 30, 15, 1],
  ])('%i-%i-%i %i:%i:%i.%i carries over like Date', (year, month, day, hour, minute, second, millisecond) => {
    const date = new Date(Date.UTC(year, month - 1, day, hour, minute, second, millisecond));
    const value = DateTime.utc(year, month, day, hour, minute, second, millisecond);
    expect(value.toIso()).toBe(date.toISOString());
    expect([value.hour, value.minute, value.second, value.millisecond]).toEqual([
      date.getUTCHours(),
      date.getUTCMinutes(),
      date.getUTCSeconds(),
      date.getUTCMilliseconds(),
    ]);
  });

  test('microseconds carry over and count in every comparison', () => {
    const value = DateTime.wall(1969, 12, 31, 23, 59, 59, 999, 1000);
    expect(value.equals(DateTime.wall(1970))).toBe(true);
    const before = value.add(-1);
    expect(before.toIso()).toBe('1969-12-31T23:59:59.999999');
    expect(before.isBefore(value)).toBe(true);
    expect(value.since(before)).toBe(1);
    expect(before.equals(value)).toBe(false);
  });
});

describe('text', () => {
  test.each([
    ['2024-02-29', '2024-02-29T00:00:00.000'],
    ['20240229T235960', '2024-03-01T00:00:00.000'],
    ['2024-01-05 09:08', '2024-01-05T09:08:00.000'],
    ['2024-01-05T09:08:07.1234567', '2024-01-05T09:08:07.123456'],
    ['2024-01-05T09:08:07.5Z', '2024-01-05T09:08:07.500Z'],
    ['2024-01-05T00:30:00+08:00', '2024-01-04T16:30:00.000Z'],
    ['2024-01-05T20:30:00 -0330', '2024-01-06T00:00:00.000Z'],
    ['-0044-03-15', '-0044-03-15T00:00:00.000'],
    ['+012024-03-15', '+012024-03-15T00:00:00.000'],
  ])('%s reads as %s, which reads as itself', (text, iso) => {
    const value = DateTime.parse(text);
    expect(value?.toIso()).toBe(iso);
    expect(DateTime.parse(iso)?.equals(value)).toBe(true);
  });

  test.each(['', 'today', '2024-1-5', '2024-01-05T', '2024-01-05T09:08:07+8', '2024-01-05Z5'])(
    '"%s" is no date',
    text => expect(DateTime.parse(text)).toBeNull(),
  );

  test('a zoned value writes its offset, or the instant when the offset has seconds', () => {
    const instant = Date.UTC(2024, 6, 1);
    const tehran = ZoneRules.fixed('IRST', durationOf({ hours: 3, minutes: 30 }));
    const meanTime = ZoneRules.fixed('LMT', durationOf({ hours: 8, minutes: 5, seconds: 43 }));
    expect(DateTime.inZone(instant, newYork).toIso()).toBe('2024-06-30T20:00:00.000-04:00');
    expect(DateTime.inZone(instant, tehran).toIso()).toBe('2024-07-01T03:30:00.000+03:30');
    expect(DateTime.inZone(instant, meanTime).toIso()).toBe('2024-07-01T00:00:00.000Z');
  });
});

describe('a zone whose clocks change', () => {
  const zoned = (...fields: Parameters<typeof DateTime.wall>) =>
    DateTime.inZone(newYork.instantOfReading(DateTime.wall(...fields).reading), newYork);

  test('days keep the clock time, durations keep the elapsed time', () => {
    const evening = zoned(2024, 3, 9, 20);
    expect(evening.addDays(1).toIso()).toBe('2024-03-10T20:00:00.000-04:00');
    expect(evening.add(durationOf({ hours: 24 })).toIso()).toBe('2024-03-10T21:00:00.000-04:00');
    expect(evening.addDays(1).since(evening)).toBe(durationOf({ hours: 23 }));
    expect(evening.addDays(1).daysSince(evening)).toBe(1);
  });

  test('a time inside the repeated hour stays on its side of the change', () => {
    const second = zoned(2024, 11, 3, 0, 30).add(durationOf({ hours: 2 }));
    expect(second.toIso()).toBe('2024-11-03T01:30:00.000-05:00');
    expect(second.addDays(0).equals(second)).toBe(true);
    expect(second.with({ minute: 45 }).toIso()).toBe('2024-11-03T01:45:00.000-05:00');
  });
});

test('values of different kinds meet in the time of the device', () => {
  setDeviceTimeZone(newYork);
  const wall = DateTime.wall(2024, 7, 1, 8);
  const utc = DateTime.utc(2024, 7, 1, 12);
  const zoned = utc.toZone(ZoneRules.fixed('UTC+08:00', 8 * microsPerHour));
  expect([wall.compareTo(utc), utc.compareTo(zoned), zoned.since(wall)]).toEqual([0, 0, 0]);
  expect(wall.equals(utc)).toBe(false);
  expect(zoned.toDeviceTime().equals(wall)).toBe(true);
  expect(wall.toUtc().equals(utc)).toBe(true);
  expect(zoned.asWall().toIso()).toBe('2024-07-01T20:00:00.000');
  expect(zoned.date.equals(DateTime.wall(2024, 7, 1))).toBe(true);
});
