import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { type DurationParts, durationOf } from '../../base/time/duration.ts';
import {
  formatIcsDateTime,
  parseIcsDate,
  parseIcsDatePrefix,
  parseIcsDateTime,
  parseIcsDuration,
  parseIcsMonth,
  parseIcsUntil,
  parseIcsUtcOffset,
  parseIcsWeekday,
  unescapeIcsText,
} from './values.ts';

test('escapes are undone in one pass', () => {
  expect(unescapeIcsText(String.raw`C:\\new\nA\, b\; c\N\x`)).toBe('C:\\new\nA, b; c\n\\x');
});

test.each([
  [parseIcsDate, ' 20240105 ', '2024-01-05T00:00:00.000'],
  [parseIcsDate, '20241305', '2025-01-05T00:00:00.000'],
  [parseIcsDate, '20240105T090000', undefined],
  [parseIcsDatePrefix, '20240105T090000Z', '2024-01-05T00:00:00.000'],
  [parseIcsUntil, '20240105', '2024-01-05T00:00:00.000'],
  [parseIcsUntil, '20240105T090000Z', '2024-01-05T09:00:00.000Z'],
  [parseIcsUntil, '20240105T090000', '2024-01-05T09:00:00.000'],
  [parseIcsUntil, '20240105T0900', undefined],
  [parseIcsDateTime, '20240105T090000', '2024-01-05T09:00:00.000Z'],
  [parseIcsDateTime, '20161231T235960Z', '2016-12-31T23:59:59.000Z'],
])('%o of %s is %s', (parse, text, iso) => {
  expect(parse(text)?.toIso()).toBe(iso);
});

test.each([
  ['2024-01-05T09:00:00', 'Invalid VTIMEZONE clock'],
  ['20240105', 'Invalid VTIMEZONE clock'],
  ['20240105T096000', 'Invalid VTIMEZONE date'],
  ['20240105T240000', 'Invalid VTIMEZONE date'],
  ['20240230T090000', 'Invalid VTIMEZONE date'],
  ['20240105T090061', 'Invalid VTIMEZONE date'],
])('%s is refused', (text, message) => {
  expect(() => parseIcsDateTime(text)).toThrow(expect.objectContaining({ message, source: text }));
});

test('a date-time is written as its clock shows it', () => {
  expect(formatIcsDateTime(DateTime.wall(987, 1, 5, 9, 8, 7))).toBe('09870105T090807');
});

test.each<[string, DurationParts | null]>([
  ['-P1W2DT3H', { hours: -(9 * 24 + 3) }],
  ['pt15m', { minutes: 15 }],
  ['P', {}],
  ['P1Y', null],
  ['15M', null],
])('the duration %s', (text, parts) => {
  expect(parseIcsDuration(text)).toBe(parts && durationOf(parts));
});

test('offsets, weekdays and months', () => {
  expect(parseIcsUtcOffset('+0530')).toBe(durationOf({ hours: 5, minutes: 30 }));
  expect(parseIcsUtcOffset('-000121')).toBe(durationOf({ minutes: -1, seconds: -21 }));
  for (const text of ['+2400', '+05:30', '0530', '']) {
    expect(() => parseIcsUtcOffset(text)).toThrow('Invalid UTC-OFFSET');
  }
  expect(['mo', 'SU', 'XX'].map(parseIcsWeekday)).toEqual(['mo', 'su', null]);
  expect(['1', '12', '0', '13', 'x'].map(parseIcsMonth)).toEqual(['jan', 'dec', null, null, null]);
});
