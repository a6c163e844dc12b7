/*
 * Runs searches against a clock that moves only when told to, and compares the ids kept and the
 * number of all entries found. `run` starts a search, `finish` drives the clock until it answers,
 * and `shown` records what was displayed on the way.
 */
import { expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { AgendaSearch } from './agenda_search.ts';
import { createAgenda } from './fixtures/create_agenda.ts';
import type { ViewEntry } from './view_entry.ts';

const daily = new CalendarEvent({
  id: 'run',
  title: '跑步',
  start: DateTime.wall(1990, 1, 1, 7),
  recurrence: new RecurrenceRule({ frequency: 'daily' }),
});
const trip = new CalendarEvent({
  id: 'trip',
  title: '跑步旅行',
  allDay: true,
  start: DateTime.wall(2025, 6, 17),
  end: DateTime.wall(2025, 6, 20),
});

function openSearch(items: readonly CalendarEvent[]) {
  const clock = new ManualClock(DateTime.wall(2025, 6, 18, 9).instant);
  const { agenda } = createAgenda(items, clock);
  const search = new AgendaSearch(agenda, clock);
  const shown: string[] = [];
  const run = (query: string, firstDay: DateTime, lastDay: DateTime) =>
    search.run({ filter: { query }, firstDay, lastDay, mostEntries: 3 }, entries =>
      shown.push(idsOf(entries)),
    );
  /** Lets the search go on until it has an answer. */
  const finish = async (answer: ReturnType<typeof run>) => {
    let isRunning = true;
    void answer.finally(() => (isRunning = false));
    // After each slice the search waits for a timer, so the clock must be moved and pending
    // promises given their turn, again and again.
    while (isRunning) {
      clock.advance(1);
      await Promise.resolve();
    }
    const found = await answer;
    return found && `${idsOf(found.entries)} of ${found.count}`;
  };
  return { search, shown, run, finish };
}

const idsOf = (entries: readonly ViewEntry[]) => entries.map(({ id }) => id).join(' ');

const allYears = [DateTime.wall(1900), DateTime.wall(2100, 12, 31)] as const;

test('a search over all years shows its first results at once and ends for a newer one', async () => {
  const { search, shown, run, finish } = openSearch([daily, trip]);
  const first = run('跑', ...allYears);
  const firstOnes = 'run__2025-06-18 run__2025-06-19 run__2025-06-20';
  // The first slice runs before `run` returns. It covers eight days from today, of which three
  // entries are kept; the trip began yesterday and is counted later.
  expect(shown).toEqual([firstOnes]);
  const second = run('跑步', ...allYears);
  expect(await finish(first)).toBeNull();
  // One run a day from 1990 to the end of 2100; the trip adds one more.
  const days = DateTime.wall(2101).daysSince(DateTime.wall(1990));
  expect(await finish(second)).toBe(`${firstOnes} of ${days + 1}`);
  // Once three entries are kept, later slices only add to the count.
  expect(shown).toEqual([firstOnes, firstOnes]);

  const third = run('跑步', ...allYears);
  search.stop();
  expect(await finish(third)).toBeNull();
});

// Seven runs and the trip make 8. Days of the past are reversed, so the run on the 17th precedes
// the trip.
test.each([
  ['today first, then the past, the latest day first', [12, 18], 'run__2025-06-18 run__2025-06-17 trip of 8'],
  ['what began before the range comes last', [18, 18], 'run__2025-06-18 trip of 2'],
])('%s', async (_, [first, last], expected) => {
  const { run, finish } = openSearch([daily, trip]);
  const answer = run('跑步', DateTime.wall(2025, 6, first), DateTime.wall(2025, 6, last));
  expect(await finish(answer)).toBe(expected);
});
