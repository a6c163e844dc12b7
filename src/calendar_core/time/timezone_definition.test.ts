/*
 * Checks how VTIMEZONE text becomes zone rules, using small builders that assemble the text so
 * that a case shows just the lines that matter. Two full definitions are compared hour by hour
 * with the zone database, a table of recurrence rules by the instants it yields, and broken
 * definitions by their messages. The last test goes through resolveTimeZone to see when a
 * definition wins over the zone text. Outcomes stay cached as long as the module lives, which the
 * checks that call twice rely on.
 */
import { describe, expect, test } from 'vitest';
import { resolveTimeZone } from './resolve_time_zone.ts';
import { parseTimezoneDefinition, parseTimezoneDefinitionCached } from './timezone_definition.ts';
import { findZone } from './zone_database.ts';

function observance(kind: string, ...lines: string[]): string[] {
  return [`BEGIN:${kind}`, ...lines, `END:${kind}`];
}

/**
 * Without arguments it gives a zone that has a TZID but no observance, which the parser refuses.
 */
function definition(...lines: string[]): string {
  return ['BEGIN:VTIMEZONE', 'TZID:Home', ...lines, 'END:VTIMEZONE'].join('\r\n');
}

/** A zone an hour ahead in summer, whose summer begins by the given rule. */
function withRule(...daylightLines: string[]): string {
  // No STANDARD block follows, so the zone never goes back: before the first onset it is at
  // +01:00, later at +02:00, and further onsets still count as transitions.
  return definition(...observance('DAYLIGHT', 'TZOFFSETFROM:+0100', 'TZOFFSETTO:+0200', ...daylightLines));
}

function changes(text: string, year: number): string[] {
  const rules = parseTimezoneDefinition(text, year);
  // The first transition is the open start of time, not a change of the clocks, so it is cut off.
  return rules.transitions.slice(1).map(instant => new Date(instant).toISOString().slice(0, 16));
}

const berlinSince1601 = definition(
  ...observance(
    'STANDARD',
    'DTSTART:16010101T030000',
    'TZOFFSETFROM:+0200',
    'TZOFFSETTO:+0100',
    'RRULE:FREQ=YEARLY;INTERVAL=1;BYDAY=-1SU;BYMONTH=10',
  ),
  ...observance(
    'DAYLIGHT',
    'DTSTART:16010101T020000',
    'TZOFFSETFROM:+0100',
    'TZOFFSETTO:+0200',
    'RRULE:FREQ=YEARLY;INTERVAL=1;BYDAY=-1SU;BYMONTH=3',
  ),
);
/**
 * Its properties stand in another order than above, with DTSTART after the rule; they are read by
 * name, so this must not matter.
 */
const newYorkSince2007 = definition(
  ...observance(
    'DAYLIGHT',
    'TZOFFSETFROM:-0500',
    'RRULE:FREQ=YEARLY;BYMONTH=3;BYDAY=2SU',
    'DTSTART:20070311T020000',
    'TZNAME:GMT-4',
    'TZOFFSETTO:-0400',
  ),
  ...observance(
    'STANDARD',
    'TZOFFSETFROM:-0400',
    'RRULE:FREQ=YEARLY;BYMONTH=11;BYDAY=1SU',
    'DTSTART:20071104T020000',
    'TZNAME:GMT-5',
    'TZOFFSETTO:-0500',
  ),
);

test.each([
  ['Europe/Berlin', berlinSince1601],
  ['America/New_York', newYorkSince2007],
])('a definition of %s has its offsets', (name, text) => {
  const rules = parseTimezoneDefinition(text, 2025);
  const published = findZone(name);
  // The comparison starts in 2008 because the New York rules begin in March 2007, and ends at the
  // horizon for 2025, the start of 2027.
  for (let instant = Date.UTC(2008, 0); instant < Date.UTC(2027, 0); instant += 3_600_000) {
    if (rules.offsetAt(instant) !== published?.offsetAt(instant)) {
      expect.fail(`differs at ${new Date(instant).toISOString()}`);
    }
  }
  expect(rules.transitions.at(-1)).toBeLessThan(Date.UTC(2027, 0));
});

// DTSTART is a change in any case, even where the rule does not match it: the April rule still
// lists 2024-03-31. With COUNT=2 it is one of the two. Day 91 is 31 March in the leap year 2024
// and 1 April in 2025. Rules stop before 2027, the horizon for 2025, but the listed date in 2027
// stays.
describe('changes of the clocks', () => {
  test.each([
    [
      'last Sunday of March',
      ['RRULE:FREQ=YEARLY;BYMONTH=3;BYDAY=-1SU'],
      ['2024-03-31', '2025-03-30', '2026-03-29'],
    ],
    [
      'Sunday from the 8th to the 14th',
      ['RRULE:FREQ=YEARLY;BYMONTH=4;BYMONTHDAY=8,9,10,11,12,13,14;BYDAY=SU;WKST=SU'],
      ['2024-03-31', '2024-04-14', '2025-04-13', '2026-04-12'],
    ],
    [
      'the last of all Sundays of March',
      ['RRULE:FREQ=YEARLY;BYMONTH=3;BYDAY=SU;BYSETPOS=-1'],
      ['2024-03-31', '2025-03-30', '2026-03-29'],
    ],
    ['a day of the year', ['RRULE:FREQ=YEARLY;BYYEARDAY=91'], ['2024-03-31', '2025-04-01', '2026-04-01']],
    ['by months', ['RRULE:FREQ=MONTHLY;INTERVAL=12;BYDAY=-1SU'], ['2024-03-31', '2025-03-30', '2026-03-29']],
    ['same date each year', ['RRULE:FREQ=YEARLY'], ['2024-03-31', '2025-03-31', '2026-03-31']],
    [
      'last day of March, every second year',
      ['RRULE:FREQ=YEARLY;INTERVAL=2;BYMONTH=3;BYMONTHDAY=-1'],
      ['2024-03-31', '2026-03-31'],
    ],
    [
      'two times',
      ['RRULE:FREQ=YEARLY;COUNT=2;BYMONTH=3;BYDAY=-1SU;BYHOUR=2;BYMINUTE=0'],
      ['2024-03-31', '2025-03-30'],
    ],
    [
      'until the instant of a change',
      ['RRULE:FREQ=YEARLY;UNTIL=20250330T010000Z;BYMONTH=3;BYDAY=-1SU'],
      ['2024-03-31', '2025-03-30'],
    ],
    [
      'until just before it',
      ['RRULE:FREQ=YEARLY;UNTIL=20250330T005959Z;BYMONTH=3;BYDAY=-1SU'],
      ['2024-03-31'],
    ],
    [
      'listed',
      ['RDATE:20250401T020000,20260401T020000', 'RDATE;X=1:20270401T020000'],
      ['2024-03-31', '2025-04-01', '2026-04-01', '2027-04-01'],
    ],
  ])('%s', (_, lines, days) => {
    const text = withRule('DTSTART:20240331T020000', ...lines);
    // The clocks change at 02:00 by the old offset of +01:00, which is 01:00 UTC, in April as
    // well.
    expect(changes(text, 2025)).toEqual(days.map(day => `${day}T01:00`));
  });
});

test('a later observance replaces an earlier one of the same instant', () => {
  const at = 'DTSTART:20240331T020000';
  const text = definition(
    ...observance('STANDARD', at, 'TZOFFSETFROM:+0100', 'TZOFFSETTO:+0100'),
    ...observance('DAYLIGHT', at, 'TZOFFSETFROM:+0100', 'TZOFFSETTO:+0200', 'TZNAME:Summer'),
  );
  const rules = parseTimezoneDefinition(text, 2024);
  expect(rules.transitions).toHaveLength(2);
  expect(rules.entryAt(Date.UTC(2024, 6))).toMatchObject({ daylight: true, abbreviation: 'Summer' });
  // Before the first onset the abbreviation is the TZID, because TZNAME belongs to the time after
  // the change.
  expect(rules.entryAt(Date.UTC(2024, 0))).toMatchObject({ daylight: false, abbreviation: 'Home' });
});

const start = 'DTSTART:20240331T020000';

test.each([
  ['VTIMEZONE requires TZID', 'BEGIN:VTIMEZONE\r\nEND:VTIMEZONE'],
  ['VTIMEZONE requires observances', definition()],
  ['Invalid VTIMEZONE clock', withRule('DTSTART;VALUE=DATE:20240331')],
  ['Invalid VTIMEZONE date', withRule('DTSTART:20240230T020000')],
  ['Invalid UTC-OFFSET', definition(...observance('STANDARD', start, 'TZOFFSETTO:+0100'))],
  ['Unsupported observance week start', withRule(start, 'RRULE:FREQ=MONTHLY;WKST=SU;BYDAY=1SU')],
  ['Unsupported observance week start', withRule(start, 'RRULE:FREQ=YEARLY;WKST=SU;BYWEEKNO=13')],
  ['Unsupported VTIMEZONE rule: FREQ', withRule(start, 'RRULE:FREQ=HOURLY')],
  ['Unsupported VTIMEZONE rule: BYDAY', withRule(start, 'RRULE:FREQ=YEARLY;BYMONTH=3;BYDAY=XX')],
  ['Unsupported VTIMEZONE rule: INTERVAL', withRule(start, 'RRULE:FREQ=YEARLY;INTERVAL=0')],
  [
    'Excessive VTIMEZONE transitions',
    definition(
      ...Array.from({ length: 3 }, () =>
        observance(
          'STANDARD',
          'DTSTART:00010101T000000',
          'TZOFFSETFROM:+0100',
          'TZOFFSETTO:+0100',
          'RRULE:FREQ=DAILY',
        ),
      ).flat(),
    ),
  ],
])('%s', (message, text) => {
  expect(() => parseTimezoneDefinitionCached(text, 2025)).toThrow(message);
  // The second call answers from the cache, which must throw the kept error again.
  expect(() => parseTimezoneDefinitionCached(text, 2025)).toThrow(message);
});

test('a definition comes before the zone text, an unreadable one after it', () => {
  const summer = withRule('DTSTART:20240331T020000');
  expect(resolveTimeZone('Asia/Shanghai', 2025, summer)?.name).toBe('Home');
  expect(resolveTimeZone('Asia/Shanghai', 2025, definition())?.name).toBe('Asia/Shanghai');
  expect(resolveTimeZone('Home', 2025, definition())).toBeNull();
  // Equal rules would not do: toBe asks for the very same object, so the second call cannot have
  // parsed again.
  expect(parseTimezoneDefinitionCached(summer, 2025)).toBe(parseTimezoneDefinitionCached(summer, 2025));
});
