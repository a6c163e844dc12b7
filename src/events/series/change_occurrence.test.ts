/*
 * Checks what becomes of a repeating event when one of its days is edited for that day alone, from
 * that day on or for the whole series. An edit is a function that gets the shown occurrence; what
 * comes back is the kept series and, where something was split off, an added item. Series made
 * from seeds test rules that must hold whatever the rhythm, then tables pin exact dates for single
 * cases. The tests go through `changed` and mostly compare lists of days, so they do not depend on
 * how a rule is stored.
 */
import { expect, test } from 'vitest';
import { FrequencyType, Weekday } from '../../app_state/enumerations.ts';
import { deviceTimeZone, setDeviceTimeZone } from '../../base/time/device_zone.ts';
import { generateSeries } from '../../calendar_core/recurrence/fixtures/generated_series.ts';
import type { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { specialEvent } from '../special_days/fixtures/special_event.ts';
import { changeOccurrence } from './change_occurrence.ts';
import { at, daysOf, ruleOf, seriesContext } from './fixtures/series.ts';
import { moveItem } from './move_item.ts';
import type { SeriesScope } from './series_item.ts';

/**
 * Touches no date, so any day that differs afterwards comes from the splitting itself.
 */
const rename = (event: CalendarEvent) => event.copyWith({ title: 'new' });

function moveBy(days: number) {
  // Counts from the start on the device's clock, which is the day the user sees, and not from the
  // date in the event's own zone.
  return (event: CalendarEvent) =>
    moveItem(event, { start: event.deviceStart()?.addDays(days) ?? at('2000-01-01') });
}

/**
 * Runs one edit on one day of a series. The edited part is `added` where something was split off
 * and `kept` otherwise, which is why the tests read `added ?? kept`.
 */
function changed(series: CalendarEvent, day: string, scope: SeriesScope, edit: typeof rename) {
  const { series: kept, added } = changeOccurrence(seriesContext, { series, date: at(day), scope, edit });
  return { kept, added };
}

/** A series without two or more of its days, one of its first days, and a day after some dozens of them. */
function randomSeries(seed: number, variant: Partial<RecurrenceRule> = {}) {
  const { item } = generateSeries(seed);
  const { start, recurrence: rule } = item;
  if (!start || !rule) throw new Error('A series without days');
  // Every fifth seed is lunar. As the variants go by `seed % 4`, twenty seeds in a row pair each
  // variant with both kinds.
  const isLunar = seed % 5 === 0;
  const whole = new CalendarEvent({
    ...item,
    // A lunar series has the day of its start.
    recurrence: rule.copyWith(isLunar ? { ...variant, monthlyType: null } : variant),
    specialData: isLunar ? new SpecialDateData({ isLunar }).forOccurrence(start, null) : null,
  });
  // Rarer rhythms need a longer stretch to have enough days: 700 days are 100 weeks, 12,000 days
  // nearly 33 years.
  const end = start.date.addDays({ daily: 200, weekly: 700, monthly: 3000, yearly: 12_000 }[rule.frequency]);
  // Leaves out the 5th day, the 14th, the 23rd and so on, so that exceptions lie both before and
  // after many of the edited days.
  const exDates = daysOf(whole, end).filter((_, index) => index % 9 === 4);
  const series = whole.copyWith({ exDates: exDates.map(at) });
  const days = daysOf(series, end);
  // The edited day is one of the first 15: seed 3 gives 21 % 15 = 6, the seventh day. It is taken
  // from the days that are left, so it is never a cancelled one. Without any days the index is NaN
  // and `day` undefined, and the tests skip that seed.
  return { series, days, day: days[(seed * 7) % Math.min(days.length, 15)], end };
}

function weekly(start: string, byWeekdays: Weekday[], rule: Partial<RecurrenceRule> = {}): CalendarEvent {
  // The start may lie on none of `byWeekdays`. It still counts as the first day: Wednesday 1
  // January with `fr` gives 1, 3 and 10 January.
  return new CalendarEvent({
    start: at(start),
    recurrence: ruleOf({ frequency: 'weekly', byWeekdays, ...rule }),
  });
}

test('random series keep all their days when they are cut or freed of one', () => {
  const variants = [{}, {}, { skipHolidays: true }, { dateFilter: 'legalWorkday' }] as const;
  for (let seed = 0; seed < 200; seed++) {
    const { series, days, day, end } = randomSeries(seed, variants[seed % 4]);
    if (day === undefined) continue;
    for (const scope of ['single', 'future', 'all'] as const) {
      const { kept, added } = changed(series, day, scope, rename);
      // A rename must neither lose a day nor double one, so both parts together have to give the
      // old list. Sorting is needed because a single day that was split off stands behind the
      // later days of the kept series. The keys begin with the year, so their order as text is
      // that of time.
      const parts = [...daysOf(kept, end), ...(added ? daysOf(added, end) : [])];
      expect(parts.sort(), `seed ${seed}, ${scope} from ${day}`).toEqual(days);
      expect((added ?? kept).title).toBe('new');
    }
  }
});

/** Whether a rule names one day of every month or year. Not all have a fifth Monday. */
function hasOneDay({ byMonths, monthlyType }: RecurrenceRule): boolean {
  // A rule without a list of days takes the day of its start, which is one day too.
  const isOneDay =
    monthlyType?.type === 'MonthlyWeekday'
      ? Math.abs(monthlyType.weekNumber) < 5
      : (monthlyType?.days ?? []).length < 2;
  return isOneDay && (byMonths ?? []).length < 2;
}

test('random series go where one of their days is moved', () => {
  for (let seed = 0; seed < 400; seed++) {
    const { series, days, day, end } = randomSeries(seed);
    const { start, recurrence: rule } = series;
    // At night a clock change may skip the time on one day and not on the other.
    if (day === undefined || start?.hour !== 9 || !rule) continue;
    // Runs from -4 to 4 days, so series are dragged both ways across weeks and month ends; seed 4
    // gives 0, a move to the same place.
    const shift = (seed % 9) - 4;
    const moved = (other: string) => at(other).addDays(shift).formatDateKey();
    const expected = { single: [day], future: days.filter(other => other >= day), all: days };
    for (const scope of ['single', 'future', 'all'] as const) {
      const { kept, added } = changed(series, day, scope, moveBy(shift));
      // The end moves along with the days, or a drag forwards would push the last ones out of the
      // list.
      const found = daysOf(added ?? kept, end.addDays(shift));
      const message = `seed ${seed}, ${scope}: ${day} to ${moved(day)}`;
      // In days and weeks each date moves by the same number. Months differ in length, so there
      // only the dragged day itself is sure to be found, and for a whole series only when its rule
      // names a single day: of several, the test makes no claim.
      if (rule.frequency === 'daily' || rule.frequency === 'weekly' || scope === 'single') {
        expect(found, message).toEqual(expected[scope].map(moved));
      } else if (scope === 'future' || hasOneDay(rule)) {
        expect(found, message).toContain(moved(day));
      }
    }
  }
});

test('random series have the shown day in any new rhythm, and no cancelled one comes back', () => {
  for (let seed = 0; seed < 200; seed++) {
    const { series, day, end } = randomSeries(seed);
    if (day === undefined) continue;
    const frequency = FrequencyType.at(seed % 4);
    const recurrence = ruleOf({ frequency, count: seed % 3 === 0 ? 8 : null });
    const cancelled = series.exDates?.map(date => date.formatDateKey());
    for (const scope of ['future', 'all'] as const) {
      // The edit sets a new rhythm but no date, so the shown day has to survive because the series
      // is fitted to it.
      const { kept, added } = changed(series, day, scope, event => event.copyWith({ recurrence }));
      const days = daysOf(added ?? kept, end);
      const message = `seed ${seed}, ${frequency}, ${scope} from ${day}`;
      // Of the whole series the first eight are left, wherever the user stands.
      if (scope === 'future' || !recurrence.count) expect(days, message).toContain(day);
      // Compared by date: a cancelled day must stay away even where the new rhythm would fall on
      // it by itself. This cannot clash with the shown day, which is never one of the cancelled.
      expect(
        days.filter(other => cancelled?.includes(other)),
        message,
      ).toEqual([]);
    }
  }
});

test('random series that get other days as a whole have them from their old start on', () => {
  for (let seed = 0; seed < 200; seed++) {
    const { series, day, end } = randomSeries(seed);
    const { start } = series;
    if (day === undefined || start?.hour !== 9) continue;
    // Days of the month stop at 28, so every month has the day and none has to be moved to a
    // month's end.
    const [weekday, monthDay] = [seed % 7, 1 + (seed % 28)];
    const isWeekly = seed % 2 === 0;
    const recurrence = isWeekly
      ? ruleOf({ frequency: 'weekly', byWeekdays: [Weekday.at(weekday)] })
      : ruleOf({ frequency: 'monthly', monthlyType: { type: 'MonthlyDay', days: [monthDay] } });
    // Without exceptions, and with the lunar data removed by the edit, the expected days follow
    // from weekday or day of the month alone.
    const whole = series.copyWith({ exDates: null });
    const { kept } = changed(whole, day, 'all', event => event.copyWith({ recurrence, specialData: null }));
    const allDays = Array.from({ length: end.daysSince(start) }, (_, index) => start.addDays(index));
    // Walks through every date from the old start and picks by the calendar, without the code that
    // expands rules. `Weekday.at` counts from 0 and `date.weekday` from 1, hence the + 1.
    const expected = allDays.filter(date =>
      isWeekly ? date.weekday === weekday + 1 : date.day === monthDay,
    );
    const found = daysOf(kept, end.date);
    expect(found, `seed ${seed} from ${day}`).toEqual(expected.map(date => date.formatDateKey()));
  }
});

// Each row is dragged on its February day and then dragged back. From the 31st, 28 February less
// one day is the 27th, and the other months follow as the day before their last: 30 January, 30
// March, 29 April. The way back finds the last days again. In the row with the 30th the series
// comes back on the 31st of January, since 28 February is then taken for the end of the month.
test.each([
  [{ days: [31] }, '2025-01-31', -1, '01-30 02-27 03-30 04-29', '01-31 02-28 03-31 04-30'],
  [null, '2025-01-31', -1, '01-30 02-27 03-30 04-29', '01-31 02-28 03-31 04-30'],
  [{ days: [-1] }, '2025-01-31', 1, '02-01 03-01 04-01 05-01', '01-31 02-28 03-31 04-30'],
  [{ days: [30] }, '2025-01-30', -1, '01-30 02-27 03-30 04-29', '01-31 02-28 03-31 04-30'],
  [{ days: [10] }, '2025-01-10', 5, '01-15 02-15 03-15 04-15', '01-10 02-10 03-10 04-10'],
])('a monthly series %j goes with its day in February, and back', (days, start, by, away, back) => {
  const monthlyType = days && ({ type: 'MonthlyDay', ...days } as const);
  const series = new CalendarEvent({
    start: at(start),
    recurrence: ruleOf({ frequency: 'monthly', monthlyType }),
  });
  // The series begins in January, so the second day before 1 March is the one in February.
  const shown = daysOf(series, at('2025-03-01'))[1] ?? '';
  const { kept } = changed(series, shown, 'all', moveBy(by));
  const moved = at(shown).addDays(by).formatDateKey();
  const { kept: again } = changed(kept, moved, 'all', moveBy(-by));
  expect([kept, again].map(firstDays)).toEqual([away, back]);
});

function toStart(start: string) {
  // Sets the dates as a form does, without `moveItem`. The rule that the edit hands back still has
  // its old weekdays, and `changeOccurrence` has to work out whether they follow.
  return (event: CalendarEvent) => event.copyWith({ start: at(start), end: at(start) });
}

function toDays(changes: Partial<RecurrenceRule>) {
  return (event: CalendarEvent) => event.copyWith({ recurrence: event.recurrence?.copyWith(changes) });
}

function firstDays(event: CalendarEvent | null): string {
  const days = event ? daysOf(event, at('2026-01-01')) : [];
  // Only 2025 loses its year, so days of other years stand out: `2024-02-29 03-01` ends in March
  // 2025.
  return days.slice(0, 4).join(' ').replaceAll('2025-', '');
}

// The expected text has up to four days of the kept series and, behind the slash, of the added
// one. A series may have to start earlier than it did: the second Tuesday of January 2025 is the
// 14th, but the second Wednesday is the 8th, so a drag by one day takes the start back by six.
// With every second week, 1, 3, 17 and 31 January each move by three days, and the gap of two
// weeks stays between the same dates.
test.each<[string, CalendarEvent, string, SeriesScope, typeof rename, string]>([
  [
    'second Tuesdays dragged by a day become second Wednesdays, the first one too',
    new CalendarEvent({
      start: at('2025-01-14T09:00'),
      recurrence: ruleOf({
        frequency: 'monthly',
        monthlyType: { type: 'MonthlyWeekday', weekNumber: 2, weekday: 'tu' },
      }),
    }),
    '2025-03-11',
    'all',
    moveBy(1),
    '01-08 02-12 03-12 04-09',
  ],
  [
    'a drag takes all weekdays along',
    weekly('2025-03-03T09:00', ['mo', 'we']),
    '2025-03-10',
    'future',
    moveBy(1),
    '03-03 03-05 / 03-11 03-13 03-18 03-20',
  ],
  [
    'a form keeps the weekdays that it shows beside the first day',
    weekly('2025-03-03T09:00', ['mo', 'we']),
    '2025-03-03',
    'all',
    toStart('2025-03-07T09:00'),
    '03-07 03-10 03-12 03-17',
  ],
  [
    'but when a later day moves the whole series, its weekdays follow',
    weekly('2025-03-03T09:00', ['mo', 'we']),
    '2025-03-12',
    'all',
    toStart('2025-03-14T09:00'),
    '03-05 03-07 03-12 03-14',
  ],
  [
    'a weekday that the user picks holds, whatever the first day',
    weekly('2025-03-03T09:00', ['mo']),
    '2025-03-10',
    'future',
    event => event.copyWith({ recurrence: ruleOf({ frequency: 'weekly', byWeekdays: ['fr'] }) }),
    '03-03 / 03-14 03-21 03-28 04-04',
  ],
  [
    'the 31st stays the 31st in a series that begins in April',
    new CalendarEvent({ start: at('2025-01-31T09:00'), recurrence: ruleOf({ frequency: 'monthly' }) }),
    '2025-04-30',
    'future',
    toStart('2025-04-30T10:00'),
    '01-31 02-28 03-31 / 04-30 05-31 06-30 07-31',
  ],
  [
    'also in a yearly series of several months',
    new CalendarEvent({
      start: at('2024-08-31T09:00'),
      recurrence: ruleOf({ frequency: 'yearly', byMonths: ['jun', 'aug'] }),
    }),
    '2025-06-30',
    'future',
    rename,
    '2024-08-31 / 06-30 08-31',
  ],
  [
    'a yearly 29 February that is changed from 1 March on is still one',
    new CalendarEvent({
      start: at('2020-02-29T09:00'),
      recurrence: ruleOf({ frequency: 'yearly', byMonths: ['feb'], count: 6 }),
    }),
    '2022-03-01',
    'future',
    toStart('2022-03-01T10:00'),
    '2020-02-29 2021-03-01 / 2022-03-01 2023-03-01 2024-02-29 03-01',
  ],
  [
    'the 30th of a lunar month stays the 30th in a series that begins in a short one',
    new CalendarEvent({
      start: at('2025-02-27'),
      allDay: true,
      recurrence: ruleOf({ frequency: 'monthly' }),
      specialData: new SpecialDateData({ isLunar: true, lunarMonth: 1, lunarDay: 30 }),
    }),
    '2025-03-28',
    'future',
    event =>
      event.copyWith({
        recurrence: ruleOf({ frequency: 'monthly', count: 3 }),
        specialData: event.specialData?.copyWith({ repeatEndLeapMonth: true }),
      }),
    '02-27 / 03-28 04-27 05-26',
  ],
  [
    'a weekly date on workdays that goes to a Saturday skips workdays instead',
    weekly('2025-03-03T09:00', ['mo'], { skipHolidays: true }),
    '2025-03-10',
    'future',
    moveBy(5),
    '03-03 / 03-15 03-22 03-29 04-05',
  ],
  [
    'a daily one stays on workdays when one of its days goes to a Saturday',
    new CalendarEvent({
      start: at('2025-03-03T09:00'),
      recurrence: ruleOf({ frequency: 'daily', skipHolidays: true }),
    }),
    '2025-03-07',
    'future',
    moveBy(1),
    '03-03 03-04 03-05 03-06 / 03-10 03-11 03-12 03-13',
  ],
  [
    'a new rhythm has the day that the form shows, also for the whole series',
    weekly('2025-01-06T09:00', ['mo']),
    '2025-03-10',
    'all',
    event => event.copyWith({ recurrence: ruleOf({ frequency: 'monthly' }) }),
    '01-10 02-10 03-10 04-10',
  ],
  [
    'a first day that is none of its weekdays stays where it is dragged',
    weekly('2025-01-01T09:00', ['fr']),
    '2025-01-01',
    'all',
    moveBy(1),
    '01-02 01-04 01-11 01-18',
  ],
  [
    'another weekday for the whole series goes back to its beginning',
    weekly('2025-01-06T09:00', ['mo']).copyWith({ exDates: [at('2025-01-13')] }),
    '2025-03-17',
    'all',
    toDays({ byWeekdays: ['tu'] }),
    '01-07 01-21 01-28 02-04',
  ],
  [
    'another day of the month too, and the first one that fits takes the place of the first day',
    new CalendarEvent({
      start: at('2025-01-10T09:00'),
      recurrence: ruleOf({ frequency: 'monthly', monthlyType: { type: 'MonthlyDay', days: [10] } }),
    }),
    '2025-03-10',
    'all',
    toDays({ monthlyType: { type: 'MonthlyDay', days: [5] } }),
    '02-05 03-05 04-05 05-05',
  ],
  [
    'a smaller number leaves the first days of a series, not the last ones',
    weekly('2025-01-06T09:00', ['mo'], { count: 10 }),
    '2025-03-03',
    'all',
    toDays({ count: 3 }),
    '01-06 01-13 01-20',
  ],
  [
    'a series of which only cancelled days would be left has them again',
    weekly('2025-01-06T09:00', ['mo'], { count: 5 }).copyWith({
      exDates: [at('2025-01-06'), at('2025-01-13')],
    }),
    '2025-01-27',
    'all',
    toDays({ count: 2 }),
    '01-06 01-13',
  ],
  [
    'every second week keeps its weeks when the first day is none of its weekdays',
    weekly('2025-01-01T09:00', ['fr'], { interval: 2 }),
    '2025-01-17',
    'all',
    moveBy(3),
    '01-04 01-06 01-20 02-03',
  ],
  [
    'an end of the repeat for the whole series leaves the shown day',
    weekly('2025-03-03T09:00', ['mo']),
    '2025-03-17',
    'all',
    event => event.copyWith({ recurrence: null }),
    '03-17',
  ],
])('%s', (_, series, day, scope, edit, expected) => {
  const { kept, added } = changed(series, day, scope, edit);
  // A part that is null or has no days gives an empty text and is dropped, so a slash shows that
  // both parts have days.
  expect([kept, added].map(firstDays).filter(Boolean).join(' / ')).toBe(expected);
});

// The day is dragged in 2027, but the start must move within its own year. In the second row one
// day more would be the 30th, which the month of the start lacks, so the start stays on its 29th,
// 28 March.
test.each([
  ['1985-01-03', { lunarMonth: 11, lunarDay: 13 }, '2027-12-10', '1985-01-04'],
  // That month has only 29 days.
  ['1987-03-28', { lunarMonth: 2, lunarDay: 29 }, '2027-04-05', '1987-03-28'],
])('a lunar birthday that is moved keeps the year of birth (%s)', (start, lunar, shown, expected) => {
  const data = { ...lunar, isLunar: true, originYear: 1987 };
  const fields = { recurrence: ruleOf({ frequency: 'yearly' }) };
  const { kept } = changed(specialEvent('birthday', start, data, fields), shown, 'all', moveBy(1));
  expect(kept.start?.formatDateKey()).toBe(expected);
});

test('a series that leaves UTC has the edited day where it was put, also when summer time has moved it to another one', () => {
  const newYork = 'America/New_York';
  // The device's zone is shared with whatever runs after this line, so tests that count on the
  // usual zone stand above it.
  setDeviceTimeZone(findZone(newYork) ?? deviceTimeZone());
  // Sundays at 23:30, from 9 March on Mondays at 00:30.
  const series = weekly('2025-02-24T04:30', ['mo']).copyWith({ startTimezone: 'UTC' });
  const edit = (event: CalendarEvent) =>
    event.copyWith({ start: at('2025-03-17T21:00'), startTimezone: newYork });
  // The edited occurrence is at 04:30 UTC on 17 March, which New York shows as Monday 00:30. The
  // start shows there as Sunday 23 February, 23:30. Going by that Sunday would put the series on
  // Sundays and miss 17 March, so the Mondays have to win and the first day becomes 24 February.
  expect(firstDays(changed(series, '2025-03-17', 'all', edit).kept)).toBe('02-24 03-03 03-10 03-17');
});
