import { expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { AgendaSearch } from './agenda_search.ts';
import { createAgenda } from './fixtures/create_agenda.ts';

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
    search.run({ filter: { query }, firstDay, lastDay, mostEntries: 3 }, ({ entries, count }) =>
      shown.push(`${entries.map(({ id }) => id).join(' ')} of ${count}`),
    );
  /** Lets the search go on until it has an answer. */
  const finish = async (answer: Promise<boolean>) => {
    let isRunning = true;
    void answer.finally(() => (isRunning = false));
    while (isRunning) {
      clock.advance(1);
      await Promise.resolve();
    }
    return answer;
  };
  return { search, shown, run, finish };
}

const allYears = [DateTime.wall(1900), DateTime.wall(2100, 12, 31)] as const;

test('a search over all years shows its first results at once and ends for a newer one', async () => {
  const { search, shown, run, finish } = openSearch([daily, trip]);
  const first = run('跑', ...allYears);
  expect(shown).toEqual(['run__2025-06-18 run__2025-06-19 run__2025-06-20 of 31']);
  const second = run('跑步', ...allYears);
  expect(await finish(first)).toBe(false);
  expect(await finish(second)).toBe(true);
  const days = DateTime.wall(2101).daysSince(DateTime.wall(1990));
  expect(shown.at(-1)).toBe(`run__2025-06-18 run__2025-06-19 run__2025-06-20 of ${days + 1}`);

  const third = run('跑步', ...allYears);
  search.stop();
  expect(await finish(third)).toBe(false);
});

test.each([
  ['today first, then the past, the latest day first', [12, 18], 'run__2025-06-18 run__2025-06-17 trip of 8'],
  ['what began before the range comes last', [18, 18], 'run__2025-06-18 trip of 2'],
])('%s', async (_, [first, last], expected) => {
  const { shown, run, finish } = openSearch([daily, trip]);
  await finish(run('跑步', DateTime.wall(2025, 6, first), DateTime.wall(2025, 6, last)));
  expect(shown.at(-1)).toBe(expected);
});
