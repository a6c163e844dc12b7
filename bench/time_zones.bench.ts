import { DateTime } from '../src/base/time/date_time.ts';
import { toLocalWithTimezone, toTimeZone } from '../src/calendar_core/time/zone_conversion.ts';
import type { Bench } from './harness.ts';

const zones = [
  'America/New_York',
  'Europe/Berlin',
  'China Standard Time',
  'UTC+05:30',
  'Australia/Lord_Howe',
];
const home = `BEGIN:VTIMEZONE
TZID:Home
BEGIN:STANDARD
DTSTART:16010101T030000
TZOFFSETFROM:+0200
TZOFFSETTO:+0100
RRULE:FREQ=YEARLY;BYDAY=-1SU;BYMONTH=10
END:STANDARD
BEGIN:DAYLIGHT
DTSTART:16010101T020000
TZOFFSETFROM:+0100
TZOFFSETTO:+0200
RRULE:FREQ=YEARLY;BYDAY=-1SU;BYMONTH=3
END:DAYLIGHT
END:VTIMEZONE`;

export const bench: Bench = async measure => {
  const readings = Array.from({ length: 10_000 }, (_, index) =>
    DateTime.wall(2024, 1, index % 366, index % 24),
  );
  const zoneOf = (index: number) => zones[index % zones.length] ?? '';
  await measure('10,000 readings of other zones on the clock of the device', () => {
    for (const [index, reading] of readings.entries()) toLocalWithTimezone(reading, zoneOf(index));
  });
  await measure('10,000 readings from one zone to another', () => {
    for (const [index, reading] of readings.entries()) {
      toTimeZone(toLocalWithTimezone(reading, zoneOf(index)), zoneOf(index + 1));
    }
  });
  await measure('10,000 readings of a zone that a calendar file defines', () => {
    for (const reading of readings) toLocalWithTimezone(reading, 'Home', home);
  });
  let definitions = 0;
  await measure('100 such definitions read', () => {
    for (let index = 0; index < 100; index++) {
      definitions++;
      toLocalWithTimezone(DateTime.wall(2024), 'Home', home.replace('Home', `Home ${definitions}`));
    }
  });
};
