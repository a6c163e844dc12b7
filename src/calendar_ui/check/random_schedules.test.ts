/*
 * Checks the analysis and the deletion of duplicates against a slow but simple comparison, on
 * calendars made from seeds. For each seed the store is filled anew, the findings of both ways are
 * compared, and all copies but one series per group are deleted. Then the range must show each
 * appointment once, and the days around it must be as before.
 */
import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { createAgenda } from '../../events/range/fixtures/create_agenda.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { analyzeSchedule } from './analyze_schedule.ts';
import { deleteDuplicateEntries } from './delete_duplicates.ts';
import { withOwnEvents } from './sample_schedule.ts';

/**
 * Two whole weeks across the turn of the year.
 */
const range = { start: DateTime.wall(2026, 12, 28), end: DateTime.wall(2027, 1, 10) };
/**
 * Ten more days on both sides, to notice when a deletion reaches beyond the range.
 */
const [before, after] = [range.start.addDays(-10), range.end.addDays(10)];

/** Events with few titles and times, so that much is there twice or clashes, also across zones and calendars. */
function randomEvents(seed: number): readonly CalendarEvent[] {
  // The state must not be 0, which would stay 0 for good; seed 0 therefore starts at 1.
  let state = seed + 1;
  const pick = <T>(...values: readonly [T, ...T[]]): T => {
    // The product stays below 2 to the power of 53, so it is exact and a seed gives the same
    // events everywhere. Each pick moves the state on, so one pick more or less changes all that
    // follow.
    state = (state * 48_271) % 2_147_483_647;
    return values[state % values.length] ?? values[0];
  };
  return Array.from({ length: 8 }, (_, number) => {
    // Day -3 lies before the range, so that a series can run into it; 13 is its last day.
    const day = range.start.addDays(pick(-3, 0, 1, 2, 5, 6, 7, 13));
    // A value that is listed twice is picked more often. From 23 o'clock, an item of an hour or
    // longer reaches the next day.
    const start = day.with({ hour: pick(9, 9, 10, 23) }).toDeviceTime();
    const zone = pick(null, null, null, 'America/New_York', 'Asia/Tokyo');
    const isLunar = pick(false, false, true);
    return new CalendarEvent({
      id: `event${number}`,
      title: pick('Team 晨会', ' team  晨会', '跑步'),
      categoryId: pick('default_category_work', 'default_category_personal'),
      description: pick(null, '带上合同'),
      ...{ start, startTimezone: zone, endTimezone: zone },
      end: start.with({ minute: pick(0, 30, 60, 60, 90, 1500) }),
      allDay: pick(false, false, false, true),
      recurrence: pick(
        null,
        null,
        new RecurrenceRule({ frequency: 'daily', count: pick(2, 7, 30) }),
        new RecurrenceRule({ frequency: isLunar ? 'monthly' : 'weekly' }),
      ),
      exDates: pick(null, null, [start.addDays(1), start.addDays(7)]),
      specialData: isLunar ? new SpecialDateData({ isLunar }).forOccurrence(day, null) : null,
    });
  });
}

/** A key that all copies of an appointment share. */
function appointmentOf({ title, allDay, start, end }: ViewEntry): string {
  // Both spellings of the team title become "team 晨会". The rule is written out again here, so that
  // the test does not lean on the code it checks.
  const name = title.trim().replace(/\s+/g, ' ').toLowerCase();
  return [name, allDay, start.reading, end?.reading].join();
}

/** Finds copies and clashes the slow way, by comparing every two items. */
function plainComparison(entries: readonly ViewEntry[]) {
  // An entry's id begins with that of its series, before "__". Two days of one series are thus
  // never taken for copies.
  const seriesOf = ({ id }: ViewEntry) => id.split('__')[0];
  // Like Clashes, this leaves out all-day items and those that take no time.
  const timed = entries.filter(({ allDay, start, end }) => !allDay && end?.isAfter(start));
  // Each entry starts in a set of its own; sets are merged when two of their entries overlap.
  const clusterOf = new Map(timed.map(entry => [entry, new Set([entry])]));
  const copies: string[] = [];
  for (const a of entries) {
    for (const b of entries) {
      const isCopy = seriesOf(a) !== seriesOf(b) && appointmentOf(a) === appointmentOf(b);
      if (isCopy) copies.push(`${a.id} ${b.id}`);
      const [ofA, ofB] = [clusterOf.get(a), clusterOf.get(b)];
      // An end that only touches the next start is no overlap: 9:00–10:00 and 10:00–11:00 stay
      // apart.
      if (!ofA || !ofB || ofA === ofB || !a.end?.isAfter(b.start) || !b.end?.isAfter(a.start)) continue;
      // All of b's set moves to a's, not just b, so a chain of clashes ends up in one set. add
      // returns the set itself, which becomes the new value in the map.
      for (const entry of ofB) clusterOf.set(entry, ofA.add(entry));
    }
  }
  // Copies share a key and melt into one here. A set with nothing but copies of one appointment
  // has size 1 and is no clash.
  const clashes = [...new Set(clusterOf.values())].map(cluster => new Set([...cluster].map(appointmentOf)));
  return { copies: new Set(copies), clashes: namesOf(clashes.filter(({ size }) => size > 1)) };
}

function namesOf(clashes: readonly Iterable<string>[]): readonly string[] {
  // Sorted inside and out, so the order in which clashes are found does not matter.
  return clashes.map(appointments => [...appointments].sort().join(' / ')).sort();
}

test('1,000 calendars: the same is found as by comparing every two events, and then each appointment is there once', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  await using device = await createTestDevice();
  const { services, events } = withOwnEvents(await startServices(device));
  // Builds a new agenda from the store at each call, so calls after the deletion see its result.
  const entriesOf = (first: DateTime, last: DateTime) =>
    createAgenda(events.events, device.clock).agenda.viewEntriesOfRange(first, last, { showHidden: true });

  for (let seed = 0; seed < 1000; seed++) {
    events.replaceAll(randomEvents(seed));
    const shown = entriesOf(range.start, range.end);
    // A function, because it is needed before and after the deletion. Entries are told apart by
    // id, as one that reaches into the range from outside belongs to the shown ones.
    const shownElsewhere = () =>
      entriesOf(before, after).filter(entry => !shown.some(({ id }) => id === entry.id));
    const elsewhere = shownElsewhere().map(appointmentOf);
    const expected = plainComparison(shown);

    const { duplicateGroups: groups, conflictGroups } = await analyzeSchedule(services, events.events, range);
    // Pairs are listed in both directions, as the slow comparison meets them too.
    const copies = groups
      .flatMap(({ occurrences }) => occurrences)
      .flatMap(same => same.flatMap(a => same.filter(b => b !== a).map(b => `${a.entry.id} ${b.entry.id}`)));
    const clashes = conflictGroups.map(({ instances }) => instances.map(({ entry }) => appointmentOf(entry)));
    expect({ copies: new Set(copies), clashes: namesOf(clashes) }, `calendar ${seed}`).toEqual(expected);

    // Leaves out the first series of each group, so one copy stays and the count below must match
    // the choice exactly.
    const chosen = groups.flatMap(({ series: [, ...others] }) =>
      others.flatMap(({ instances }) => instances),
    );
    expect(await deleteDuplicateEntries(services, { range, groups, chosen })).toBe(chosen.length);
    const left = entriesOf(range.start, range.end).map(appointmentOf).sort();
    expect(left, `calendar ${seed}`).toEqual([...new Set(shown.map(appointmentOf))].sort());
    expect(shownElsewhere().map(appointmentOf), `calendar ${seed}`).toEqual(elsewhere);
  }
});
