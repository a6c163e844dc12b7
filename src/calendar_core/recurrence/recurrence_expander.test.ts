/*
 * Checks on which days repeating items occur, mostly by building an item with `series` and
 * comparing the text that `daysOf` makes of its expansion. Ordinary rules are also compared with
 * an independent evaluator over many generated series. The other groups cover what that evaluator
 * is not asked about: short months, statutory days, lunar dates and clock changes. The first
 * occurrence is the item itself, so the expected days begin after it.
 */
import { RRuleTemporal } from 'rrule-temporal';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone, setDeviceTimeZone } from '../../base/time/device_zone.ts';
import { utcRules } from '../../base/time/zone_rules.ts';
import { StatutoryDayTable } from '../days/statutory_day_table.ts';
import { zonedWallTimeToUtc } from '../time/zone_conversion.ts';
import { findZone } from '../time/zone_database.ts';
import { generateSeries } from './fixtures/generated_series.ts';
import { RecurrenceExpander } from './recurrence_expander.ts';
import { RecurrenceRule } from './recurrence_rule.ts';
import type { RepeatingItem } from './repeating_item.ts';
import { SpecialDateData } from './special_date_data.ts';

/**
 * One expander serves all tests, since it holds nothing but the table of statutory days and keeps
 * no state between calls.
 */
const expander = new RecurrenceExpander(new StatutoryDayTable());

/**
 * Throws on text that does not parse, so a mistyped date fails at once instead of turning into an
 * item without a start, which expands to nothing.
 */
function at(text: string): DateTime {
  const value = DateTime.parse(text);
  if (!value) throw new Error(text);
  return value;
}

/**
 * Builds a timed item without zone or end. `fields` is spread last and so overrides any of these
 * defaults.
 */
function series(
  start: string,
  rule: ConstructorParameters<typeof RecurrenceRule>[0],
  fields: Partial<RepeatingItem> = {},
): RepeatingItem {
  return {
    start: at(start),
    startTimezone: null,
    startTimezoneDefinition: null,
    end: null,
    endTimezone: null,
    endTimezoneDefinition: null,
    allDay: false,
    recurrence: new RecurrenceRule(rule),
    exDates: null,
    specialData: null,
    ...fields,
  };
}

/** "2025-03-01 03-02": years only where they change. */
function daysOf(item: RepeatingItem, from: string, to: string, options = {}): string {
  let year = '';
  return expander
    .expandOccurrences(item, at(from), at(to), options)
    .map(date => {
      const key = date.formatDateKey();
      // The check for an empty `year` is needed because every string starts with the empty one:
      // without it the first date would lose its year too.
      const text = key.startsWith(year) && year !== '' ? key.slice(5) : key;
      year = key.slice(0, 5);
      return text;
    })
    .join(' ');
}

test('ordinary rules give the days that an evaluator of RFC 5545 finds', () => {
  const windows = [
    [DateTime.wall(1995), DateTime.wall(2003)],
    [DateTime.wall(2011, 3), DateTime.wall(2011, 4)],
    [DateTime.wall(2024), DateTime.wall(2027)],
  ] as const;
  for (let seed = 0; seed < 400; seed++) {
    const { item, icsText } = generateSeries(seed);
    const rule = new RRuleTemporal({ rruleString: icsText });
    for (const window of windows) {
      // The expander reads the bounds as wall times of the item's zone, but the evaluator wants
      // instants, so the same window is converted for it.
      const [after = 0, before = 0] = window.map(
        time => zonedWallTimeToUtc(time, item.startTimezone).instant,
      );
      // The evaluator counts the start as an occurrence and the expander does not, so the start is
      // filtered out here. The bounds are inclusive on both sides.
      const expected = rule
        .between(new Date(after), new Date(before), true)
        .map(date => date.toPlainDateTime().toString())
        .filter(text => !item.start?.toIso().startsWith(text));
      // Cutting after the seconds drops the milliseconds, which the evaluator's text lacks.
      const found = expander.expandOccurrences(item, ...window).map(date => date.toIso().slice(0, 19));
      expect(found, `seed ${seed}: ${icsText}`).toEqual(expected);
    }
  }
});

// Numbers past the end of a month are clamped before duplicates are removed: in April 31, 30 and
// -1 all become 30, while in May they give 30 and 31. An end date is compared with the time of the
// start: 08:59 on the 3rd is before 09:00, so the 2nd is the last day, but 01:00 UTC is exactly
// 09:00 in Shanghai and still admits the 3rd.
test.each<[string, RepeatingItem, string, string]>([
  [
    'a month without a 31st takes its last day',
    series('2025-01-31', { frequency: 'monthly' }),
    '2025-06-30',
    '2025-02-28 03-31 04-30 05-31 06-30',
  ],
  [
    'two numbers that mean the same day give it once',
    series('2025-03-30', { frequency: 'monthly', monthlyType: { type: 'MonthlyDay', days: [31, 30, -1] } }),
    '2025-05-31',
    '2025-03-31 04-30 05-30 05-31',
  ],
  [
    'every year from 29 February',
    series('2024-02-29', { frequency: 'yearly' }),
    '2029-01-01',
    '2025-03-01 2026-03-01 2027-03-01 2028-02-29',
  ],
  [
    'the same with month and day written out, as the cloud returns it',
    series('2024-02-29', {
      frequency: 'yearly',
      byMonths: ['feb'],
      monthlyType: { type: 'MonthlyDay', days: [29] },
    }),
    '2026-12-31',
    '2025-03-01 2026-03-01',
  ],
  [
    'a weekday of the start month, when the rule names no month',
    series('2024-11-29', {
      frequency: 'yearly',
      monthlyType: { type: 'MonthlyWeekday', weekNumber: -1, weekday: 'fr' },
    }),
    '2026-12-31',
    '2025-11-28 2026-11-27',
  ],
  [
    'an end without a time includes that day',
    series('2025-01-01T09:00', { frequency: 'daily', until: at('2025-01-03') }),
    '2025-02-01',
    '2025-01-02 01-03',
  ],
  [
    'an end before the time of the start does not',
    series('2025-01-01T09:00', { frequency: 'daily', until: at('2025-01-03T08:59') }),
    '2025-02-01',
    '2025-01-02',
  ],
  [
    'an end given as an instant is read on the clock of the item',
    series(
      '2025-01-01T09:00',
      { frequency: 'daily', until: at('2025-01-03T01:00Z') },
      { startTimezone: 'Asia/Shanghai' },
    ),
    '2025-02-01',
    '2025-01-02 01-03',
  ],
])('%s', (_, item, to, expected) => {
  expect(daysOf(item, '2024-01-01', to)).toBe(expected);
});

test('a long series neither fails nor loses count', () => {
  // When no day is left out, the expansion jumps to the window by arithmetic. Period 12,784 has
  // 12,783 later days before it, so a count of 12,786 leaves 12,786 - 1 - 12,783 = 2 days.
  const daily = (count: number | null) => series('1990-01-01', { frequency: 'daily', count });
  // 2025-01-01 is day 12,785 of the series.
  expect(daysOf(daily(12_786), '2025-01-01', '2025-12-31')).toBe('2025-01-01 01-02');
  // Here the count ran out long before the window, so the remainder is negative and no period is
  // visited.
  expect(daysOf(daily(1000), '2025-01-01', '2025-12-31')).toBe('');
  // From 1990 to 2100 there are 111 × 365 + 27 = 40,542 days, as 2100 is no leap year. The start
  // is not among the results.
  expect(expander.expandOccurrences(daily(null), at('1900-01-01'), at('2100-12-31'))).toHaveLength(40_541);
});

describe('statutory days', () => {
  // Off from 1 to 8 October 2025; Sunday 28 September and Saturday 11 October are workdays.
  const skipHolidays = true;
  const skipAdjustedWorkdays = true;
  const workdays = '2025-09-26 09-28 09-29 09-30 10-09 10-10 10-11 10-13';
  const restDays = '2025-09-27 10-01 10-02 10-03 10-04 10-05 10-06 10-07 10-08 10-12';

  // A count of 5 leaves four days after the start. With the skip rule these are the 26th to the
  // 29th, and the 27th is dropped after being counted. The date filter passes over the 27th before
  // counting, so the 30th still gets in.
  test.each([
    ['rest days are skipped', { skipHolidays }, workdays],
    ['workdays are skipped', { skipAdjustedWorkdays }, restDays],
    [
      'only swapped days are skipped',
      { skipHolidays, skipAdjustedWorkdays },
      '2025-09-26 09-27 09-29 09-30 10-04 10-05 10-09 10-10 10-12 10-13',
    ],
    ['legal workdays, whatever else is set', { dateFilter: 'legalWorkday', skipAdjustedWorkdays }, workdays],
    ['legal days off', { dateFilter: 'legalHoliday' }, restDays],
    ['skipped days use up the count', { skipHolidays, count: 5 }, '2025-09-26 09-28 09-29'],
    ['filtered days do not', { dateFilter: 'legalWorkday', count: 5 }, '2025-09-26 09-28 09-29 09-30'],
  ] as const)('%s', (_, rule, expected) => {
    const item = series('2025-09-25T09:00', { frequency: 'daily', ...rule });
    // The window ends at midnight on 14 October, before the 09:00 start, so the 13th is the last
    // day that can appear.
    expect(daysOf(item, '2025-09-01', '2025-10-14')).toBe(expected);
  });

  test('are not looked at when somebody counts the whole series', () => {
    const item = series('2025-09-25', { frequency: 'daily', skipHolidays, count: 4 });
    // Saturday the 27th stays in the list. Under the skip rule it would vanish but still use up
    // one of the three remaining places.
    expect(daysOf(item, '2025-09-01', '2025-10-14', { ignoreSkipRules: true })).toBe(
      '2025-09-26 09-27 09-28',
    );
  });
});

describe('lunar days', () => {
  // Lunar items belong to their date, so no zone or clock change can remove a day from them.
  const lunar = (start: string, rule: Parameters<typeof series>[1], data = {}) =>
    series(start, rule, { allDay: true, specialData: new SpecialDateData({ isLunar: true, ...data }) });
  const midAutumn = { lunarMonth: 8, lunarDay: 15 };

  // With an origin in 1990 and an interval of 3, the years are counted from 1990 and not from the
  // start in 2021: 1990 + 33 = 2023. A count of 33 that starts in 1990 includes that year and
  // therefore ends in 2022. Monthly rules give the leap month no days, hence the jump from 9 July
  // to 23 August.
  test.each<[string, RepeatingItem, string, string, string]>([
    [
      "New Year's Eve is the 29th where the last month is short",
      lunar('2021-02-11', { frequency: 'yearly' }, { lunarMonth: 12, lunarDay: 30 }),
      '2021-01-01',
      '2025-12-31',
      '2022-01-31 2023-01-21 2024-02-09 2025-01-28',
    ],
    [
      'a day of a leap month returns in the ordinary one',
      lunar('2023-03-22', { frequency: 'yearly' }, { isLeapMonth: true }),
      '2023-01-01',
      '2026-12-31',
      '2024-03-10 2025-02-28 2026-03-19',
    ],
    [
      'every third year, seen decades later',
      lunar('1990-10-03', { frequency: 'yearly', interval: 3 }, midAutumn),
      '2019-01-01',
      '2026-12-31',
      '2020-10-01 2023-09-29 2026-09-25',
    ],
    [
      'every third year since the year of origin',
      lunar('2021-09-21', { frequency: 'yearly', interval: 3 }, { ...midAutumn, originYear: 1990 }),
      '2019-01-01',
      '2026-12-31',
      '2023-09-29 2026-09-25',
    ],
    [
      'the count begins with the series',
      lunar('1990-10-03', { frequency: 'yearly', count: 33 }, midAutumn),
      '2020-01-01',
      '2030-12-31',
      '2020-10-01 2021-09-21 2022-09-10',
    ],
    [
      'the first and the 15th of each month, but not of the leap month',
      lunar('2025-05-27', { frequency: 'monthly', monthlyType: { type: 'MonthlyDay', days: [1, 15] } }),
      '2025-01-01',
      '2025-09-30',
      '2025-06-10 06-25 07-09 08-23 09-06 09-22',
    ],
    [
      'the 30th of each month, or its last day',
      lunar('2025-04-27', { frequency: 'monthly' }, { lunarDay: 30 }),
      '2025-01-01',
      '2025-09-30',
      '2025-05-26 06-24 07-24 09-21',
    ],
  ])('%s', (_, item, from, to, expected) => {
    expect(daysOf(item, from, to)).toBe(expected);
  });
});

describe('in New York when the clocks change', () => {
  const initialZone = deviceTimeZone();
  beforeEach(() => setDeviceTimeZone(findZone('America/New_York') ?? utcRules));
  // The device zone is shared by everything that runs in this process, so it is put back after
  // each test.
  afterEach(() => setDeviceTimeZone(initialZone));

  const nightly = (time: string, fields = {}) =>
    series(
      `2025-03-07T${time}`,
      { frequency: 'daily', count: 4 },
      { startTimezone: 'America/New_York', ...fields },
    );

  // On 9 March the clocks jump from 02:00 to 03:00. The gap includes its start but not its end, so
  // 02:30 is missing and 03:00 exists. The missing day is not counted, which moves the last
  // occurrence to the 11th.
  test.each([
    ['a skipped time has no occurrence and uses up no count', nightly('02:30'), '2025-03-08 03-10 03-11'],
    ['the hour after it does', nightly('03:00'), '2025-03-08 03-09 03-10'],
    [
      'an all-day item has nothing to do with clocks',
      nightly('00:00', { allDay: true }),
      '2025-03-08 03-09 03-10',
    ],
    [
      'a meeting of another zone keeps the days of that zone',
      nightly('02:30', { startTimezone: 'Asia/Shanghai' }),
      '2025-03-08 03-09 03-10',
    ],
  ])('%s', (_, item, expected) => {
    expect(daysOf(item, '2025-03-01', '2025-04-01')).toBe(expected);
  });

  test('a time that comes twice occurs once', () => {
    const item = series('2025-11-01T01:30', { frequency: 'daily' }, { startTimezone: 'America/New_York' });
    // Only clocks that go forward leave out days, and an occurrence is a wall reading, so 01:30 on
    // 2 November is listed once.
    expect(daysOf(item, '2025-11-01', '2025-11-04')).toBe('2025-11-02 11-03');
  });

  test('bounds given as instants are read on the clock of the item', () => {
    const item = series('2025-03-01T08:00', { frequency: 'daily' }, { startTimezone: 'Asia/Shanghai' });
    // The evening of the 8th in New York.
    const [from, to] = [at('2025-03-08T18:00').toUtc(), at('2025-03-08T20:00').toUtc()];
    // On the clock in Shanghai the bounds are 07:00 and 09:00 on the 9th, which enclose the start
    // at 08:00.
    expect(expander.expandOccurrences(item, from, to).map(String)).toEqual(['2025-03-09T08:00:00.000']);
  });
});

test('single dates are judged as the expansion does', () => {
  const item = series(
    '2025-03-07T02:30',
    { frequency: 'daily', skipHolidays: true },
    { startTimezone: 'America/New_York', exDates: [at('2025-03-12T23:00')] },
  );
  const isValid = (day: string) => expander.isValidOccurrenceDate(item, at(day));
  const isSkipped = (day: string) => expander.isSkippedOccurrenceDate(item, at(day));
  // Excluded dates play no part here, so the 12th is valid. The 8th is a Saturday, which
  // `skipHolidays` drops.
  expect(['2025-03-08', '2025-03-09', '2025-03-10', '2025-03-12'].map(isValid)).toEqual([
    false,
    false,
    true,
    true,
  ]);
  // The 12th is now skipped, because an excluded date matches by its day and its time of 23:00
  // does not matter.
  expect(['2025-03-09', '2025-03-10', '2025-03-12'].map(isSkipped)).toEqual([true, false, true]);
});
