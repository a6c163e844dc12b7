/*
 * Checks which day a countdown names, how many days away it is, and which entries a list keeps and
 * in what order. One expander serves all tests, and 8 March 2026 is today except where the last
 * test passes its own dates.
 */
import { expect, test } from 'vitest';
import { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { changeOccurrence } from '../series/change_occurrence.ts';
import { seriesContext } from '../series/fixtures/series.ts';
import { idFromSeries } from '../series/series_family.ts';
import { buildCountdownEntries, buildCountdownEntry } from './countdowns.ts';
import { day, specialEvent } from './fixtures/special_event.ts';

const expander = new RecurrenceExpander(new StatutoryDayTable());
const yearly = new RecurrenceRule({ frequency: 'yearly' });
const today = day('2026-03-08');

// With an interval of 10 the next day lies 3652 days ahead, beyond the 1830 searched first, so the
// second search must find it. The ended one finds nothing ahead and takes the last of 2020, 2021
// and 2022. In the zone case 23:30 at UTC-11 is 10:30 UTC on 10 March, which gives 2 days, not 1.
test.each([
  ['once, ahead', '2026-03-10', {}, '2026-03-10 2'],
  ['once, over', '2026-03-05', {}, '2026-03-05 -3'],
  ['every year, today', '2026-03-08', { recurrence: yearly }, '2026-03-08 0'],
  ['every year, begun', '2020-03-01', { recurrence: yearly }, '2027-03-01 358'],
  [
    'every year, left out',
    '2026-03-10',
    { recurrence: yearly, exDates: [day('2026-03-10')] },
    '2027-03-10 367',
  ],
  [
    'every ten years, just over',
    '2026-03-07',
    { recurrence: yearly.copyWith({ interval: 10 }) },
    '2036-03-07 3652',
  ],
  ['every year, ended', '2020-03-01', { recurrence: yearly.copyWith({ count: 3 }) }, '2022-03-01 -1468'],
  [
    'at a time in another zone',
    '2026-03-09T23:30',
    { allDay: false, startTimezone: 'Pacific/Pago_Pago' },
    '2026-03-10 2',
  ],
])('a countdown %s', (_, start, fields, expected) => {
  const entry = buildCountdownEntry(specialEvent('countdown', start, {}, fields), today, expander);
  expect(`${entry?.nextDate.formatDateKey()} ${entry?.daysLeft}`).toBe(expected);
});

test('a 29 February that was changed from a later year on is listed once', () => {
  const leapDay = specialEvent('countdown', '2024-02-29', {}, { recurrence: yearly, title: 'leap' });
  const { series, added } = changeOccurrence(seriesContext, {
    ...{ series: leapDay, date: day('2026-03-01'), scope: 'future' },
    edit: event => event.copyWith({ location: 'here' }),
  });
  // Without a split the list is empty and the test fails.
  const entries = buildCountdownEntries(added ? [series, added] : [], today, expander);
  expect(entries.map(({ nextDate }) => nextDate.formatDateKey())).toEqual(['2027-03-01']);
});

test('what is over follows what is to come', () => {
  const items = ['2026-03-01', '2026-03-20', '2026-03-07', '2026-03-09'].map(start =>
    specialEvent('countdown', start),
  );
  const entries = buildCountdownEntries(items, today, expander);
  // Past days are sorted upwards too, so -7 comes before -1.
  expect(entries.map(entry => entry.daysLeft)).toEqual([1, 12, -7, -1]);
});

test('a countdown that was changed from a later day on is listed once', () => {
  const weekly = new RecurrenceRule({ frequency: 'weekly' });
  const recurrence = weekly.copyWith({ until: day('2026-03-02') });
  const items = [
    specialEvent('countdown', '2026-01-02', {}, { id: 'report', recurrence }),
    specialEvent('countdown', '2026-03-07', {}, { id: idFromSeries('report'), recurrence: weekly }),
    specialEvent('countdown', '2026-03-07', {}, { id: 'other', recurrence: weekly }),
  ];
  const listed = (date: string) =>
    buildCountdownEntries(items, day(date), expander).map(
      ({ item, nextDate }) => `${item.id.slice(0, 6)} ${nextDate.formatDateKey()}`,
    );
  // Both parts are still to come, 0 and 15 days ahead, and the nearer one stands for the series.
  // The third item has the same days but another family, so it stays.
  expect(listed('2026-02-20')).toEqual(['report 2026-02-20', 'other 2026-03-07']);
  // The first part last fell on 27 February and the second begins after that, so the ended one
  // drops out.
  expect(listed('2026-03-08')).toEqual(['report 2026-03-14', 'other 2026-03-14']);
});
