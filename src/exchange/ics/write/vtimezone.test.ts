/*
 * Checks the zone definitions that go into calendar files. Each listed zone is written, read back
 * by the app's own parser and compared with its rules week by week. The other tests look at the
 * text itself: the yearly rules, and what becomes of a definition that is passed in.
 */
import { expect, test } from 'vitest';
import { deviceTimeZone } from '../../../base/time/device_zone.ts';
import { parseTimezoneDefinition } from '../../../calendar_core/time/timezone_definition.ts';
import { findZone } from '../../../calendar_core/time/zone_database.ts';
import { vtimezoneFor } from './vtimezone.ts';

const week = 7 * 86_400_000;

test.each([
  'Europe/Berlin',
  'America/New_York',
  'America/Mexico_City', // had summer time until 2022
  'Asia/Shanghai',
  'Asia/Gaza', // changes its clocks on other days each year
  'Australia/Lord_Howe',
])('the definition of %s shows the right time in every week', zone => {
  const rules = findZone(zone) ?? deviceTimeZone();
  const defined = parseTimezoneDefinition(vtimezoneFor(zone, null) ?? '', 2099);
  const wrong: string[] = [];
  // Starts at the second transition, since the writer skips the first one too.
  for (let time = rules.transitions[1] ?? 0; time < Date.UTC(2100); time += week) {
    if (rules.offsetAt(time) !== defined.offsetAt(time)) wrong.push(String(time));
  }
  expect(wrong).toEqual([]);
});

test('what returns each year is a rule', () => {
  const text = vtimezoneFor('Europe/Berlin', null);
  // 03:00 is what the clocks showed before they went back, not after.
  expect(text).toContain('DTSTART:19961027T030000\r\nRRULE:FREQ=YEARLY;BYMONTH=10;BYDAY=-1SU\r\n');
  expect(vtimezoneFor('America/New_York', null)).toContain('RRULE:FREQ=YEARLY;BYMONTH=3;BYDAY=2SU\r\n');
});

test('the definition that came with a zone is kept', () => {
  const own = vtimezoneFor('UTC+05:30', null)?.replace('UTC+05:30', 'Office\\, east') ?? '';
  expect(vtimezoneFor('Office, east', own)).toBe(own);
  expect(vtimezoneFor('Office', own)).toBe(own.replace('Office\\, east', 'Office'));
  // The blank makes the name differ, so the line is rewritten.
  expect(vtimezoneFor('Office', own.replace('Office\\, east', ' Office'))).toContain('TZID:Office\r');
  // This text is no readable definition, so one is generated.
  expect(vtimezoneFor('UTC+05:30', 'BEGIN:VTIMEZONE')).toContain('TZOFFSETTO:+0530');
  expect(vtimezoneFor('Office', null)).toBeNull();
});
