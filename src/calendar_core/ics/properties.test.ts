/*
 * Checks how values, parameters and zones are read from property lines with mixed case, folds,
 * quotes and stray blanks. One event block serves the tests that look up properties by name; the
 * others use single lines.
 */
import { expect, test } from 'vitest';
import {
  icsDateValues,
  icsLinesByName,
  icsPropertyTimezone,
  readIcsProperty,
  readIcsPropertyValues,
  valueAfterParameters,
} from './properties.ts';

/**
 * X-DTSTART must not be taken for DTSTART, the colon in the quoted zone does not begin the value,
 * and the last EXDATE is folded within its quotes.
 */
const event = [
  'BEGIN:VEVENT',
  'X-DTSTART:no',
  'dtstart;tzid="Home: Asia": 20240105T090000 ',
  'EXDATE:20240106T090000',
  'EXDATE:',
  'EXDATE;TZID=Asia/Shanghai:"2024010',
  ' 7T090000"',
  'END:VEVENT',
].join('\r\n');

test('a property is read with its lines joined, whatever its case', () => {
  expect(readIcsProperty(event, 'DTSTART')).toBe('20240105T090000');
  expect(readIcsProperty(event, 'TZID')).toBeNull();
  expect(readIcsPropertyValues(event, 'exdate')).toEqual(['20240106T090000', '20240107T090000']);
});

// An escaped quote does not end the quoted text, so the colon after it is skipped too. An unclosed
// quote leaves no colon outside, hence the empty value.
test.each([
  ['TRIGGER;X="a:b\\":c":-PT15M ', '-PT15M'],
  ['TRIGGER:-PT15M:1', '-PT15M:1'],
  ['TRIGGER;X="a:b', ''],
  ['TRIGGER', ''],
])('the value of %s is "%s"', (line, value) => {
  expect(valueAfterParameters(line)).toBe(value);
});

test.each([
  ['DTSTART;TZID="Home: (UTC+1)":20240105T090000', 'Home: (UTC+1)'],
  ["DTSTART;VALUE=DATE-TIME;TZID=^'My^^Home^':20240105T090000", '"My^Home"'],
  ['DTSTART:20240105T090000Z ', 'UTC'],
  ['DTSTART:20240105T090000', null],
  ['DTSTARTX:20240105T090000Z', null],
])('the zone of %s is %s', (line, zone) => {
  expect(icsPropertyTimezone(`SUMMARY:x\r\n${line}`, 'DTSTART')).toBe(zone);
});

test('dates come with their zone, and lines by the name of their property', () => {
  const lines = icsLinesByName(event.split('\r\n'));
  expect(lines.get('DTSTART')?.flatMap(icsDateValues)).toEqual([
    { dt: '20240105T090000', tzid: 'Home: Asia' },
  ]);
  expect(icsDateValues('EXDATE:20240106, 20240107')).toEqual([
    { dt: '20240106', tzid: null },
    { dt: '20240107', tzid: null },
  ]);
});
