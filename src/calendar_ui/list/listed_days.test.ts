/*
 * Checks how the endless list places its days while it is scrolled and while the calendar changes
 * under it. `openList` joins a real agenda, `LoadedDays` and `ListedDays` without any drawing, so
 * offsets and heights are plain numbers. The tests move the list with `scrollTo` and `rest`, or
 * replace the events with `change`, then compare what stands at the upper edge.
 */
import { expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { createAgenda } from '../../events/range/fixtures/create_agenda.ts';
import { ListedDays } from './listed_days.ts';
import { LoadedDays } from './loaded_days.ts';

const today = DateTime.wall(2027, 1, 6).epochDay;
const sizes = { view: 600, head: 44, card: 64 };

/**
 * `day` counts from `today`, and `fields` come last, so that a test can replace the all-day
 * default or the start.
 */
const eventOn = (day: number, id = `${day}`, fields: Partial<CalendarEvent> = {}) =>
  new CalendarEvent({ id, title: id, start: DateTime.ofEpochDay(today + day), allDay: true, ...fields });

function openList(items: readonly CalendarEvent[]) {
  const { agenda, store, changes } = createAgenda(items, new ManualClock(0));
  const loaded = new LoadedDays(({ first, last }) =>
    agenda.viewEntriesOfRange(DateTime.ofEpochDay(first), DateTime.ofEpochDay(last), { showHidden: true }),
  );
  const list = new ListedDays(loaded, sizes);
  // The list has no days until this call, and `current` and `height` would throw without one.
  list.showDay(today);
  return {
    list,
    // The list does not listen to the store, so it has to read again after the new items are in
    // place.
    change(next: readonly CalendarEvent[]) {
      store.items = next;
      changes.report();
      list.readAgain();
    },
    /** The first card that is in sight below the heading, at least in part, and its distance from the upper edge. */
    get seen() {
      const { day, top, entries } = list.current;
      // The heading stays at the edge and covers as much as it takes up, so its height drops out.
      // At 100 pixels into a day the index is 1: the first card ends at 44 + 64 = 108, under a
      // heading that reaches to 144.
      const index = Math.max(Math.floor((list.offset - top) / sizes.card), 0);
      return { day: day - today, id: entries[index]?.id, place: top + index * sizes.card - list.offset };
    },
  };
}

test('goes through all years, shows a trip on each of its days, and ends where nothing comes for years', () => {
  const yearly = new RecurrenceRule({ frequency: 'yearly', count: 30 });
  const trip = eventOn(-1, 'trip', { end: DateTime.ofEpochDay(today + 1) });
  const items = [
    eventOn(0, 'birthday', { recurrence: yearly }),
    trip,
    eventOn(3),
    eventOn(-900),
    eventOn(-2500),
  ];
  // The last birthday is 10,592 days after `today`, so this event comes 9,408 days later, beyond
  // `longestGap` of 2192, and is not reached. The 1,600 days between the two oldest events are
  // still searched through.
  const { list } = openList([...items, eventOn(20_000)]);
  // Steps of 40 pixels cannot jump over a day, as one with a single card is 44 + 64 = 108 high.
  // The offset is kept within the ends, as a scrolling element would do.
  const passed = (step: number) => {
    const days = [list.current.day];
    for (let count = 0; count < 3000; count++) {
      list.scrollTo(Math.max(0, Math.min(list.offset + step, list.height - sizes.view)));
      if (count % 50 === 0) list.rest();
      if (list.current.day !== days.at(-1)) days.push(list.current.day);
    }
    return days.map(day => DateTime.ofEpochDay(day).formatDateKey());
  };
  const birthdays = Array.from({ length: 29 }, (_, index) => `${2028 + index}-01-06`);
  const later = ['2027-01-06', '2027-01-07', '2027-01-09', ...birthdays];
  expect(passed(40)).toEqual(later);
  // `reverse` turns `later` round in place, so this has to come after the check above. The way
  // back starts from the last day, where the first pass ended.
  expect(passed(-40)).toEqual([...later.reverse(), '2027-01-05', '2024-07-20', '2020-03-03']);
});

test('a day begins with what lasts all day, then goes on by the clock, and ends with periods', () => {
  const at = (hour: number) => ({ start: DateTime.ofEpochDay(today).with({ hour }), allDay: false });
  const until = (days: number) => ({ end: DateTime.ofEpochDay(today + days) });
  const { list } = openList([
    eventOn(0, 'trip', { ...at(18), ...until(2) }),
    eventOn(0, 'period', { ...until(4), categoryId: 'private_cycle' }),
    eventOn(0, 'meeting', at(9)),
    eventOn(0, 'birthday'),
    eventOn(0, 'holidays', until(3)),
  ]);
  // The holidays outlast the birthday, so they lead. The trip also goes on past midnight, but it
  // begins on this day at 18:00 and so takes its turn by the clock.
  expect(list.current.entries.map(({ id }) => id)).toEqual([
    ...['holidays', 'birthday', 'meeting', 'trip', 'period'],
  ]);
});

test('what is added to a day at its beginning is seen, and what is added above the edge is known not to be', () => {
  const at = (hour: number) => DateTime.ofEpochDay(today).with({ hour });
  const eventAt = (hour: number) => eventOn(0, `${hour}`, { start: at(hour), allDay: false });
  const hours = [9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20];
  const { list, change } = openList(hours.map(eventAt));
  const seen = () => [8, 10, 20].map(hour => list.isInSight(at(hour)));
  // The event at 20:00 has 11 cards before it and would begin 11 * 64 = 704 pixels down, below a
  // view of 600.
  expect(seen()).toEqual([true, true, false]);
  change([8, ...hours].map(eventAt));
  expect(list.offset).toBe(list.current.top);
  list.scrollTo(list.offset + 5 * sizes.card);
  // The list is now 320 pixels into the day. The card at 10:00 begins at 2 * 64 = 128, above the
  // edge; the one at 20:00 begins at 768, and 768 + 44 is less than 320 + 600.
  expect(seen()).toEqual([false, false, true]);
});

test('whatever changes, the card at the top stays where it is, or at least its day does', () => {
  // A fixed seed gives the same rounds on each run, so a failure can be repeated by its round
  // number. The products stay below 2 ** 53 and are therefore exact.
  let seed = 1;
  const random = (count: number) => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % count;
  };
  let items = Array.from({ length: 400 }, (_, index) => eventOn(random(400) - 200, `${index}`));
  const opened = openList(items);
  const { list } = opened;
  for (let round = 0; round < 200; round++) {
    list.scrollTo(list.offset + random(3000) - 1500);
    if (random(3) === 0) list.rest();
    const before = opened.seen;
    items = items.filter(() => random(20) > 0);
    while (items.length < 400) items.push(eventOn(random(400) - 200, `${round} ${items.length}`));
    opened.change(items);
    const { seen } = opened;
    expect(seen.day, `round ${round}`).toBe(before.day);
    const isStillThere = list.current.entries.some(({ id }) => id === before.id);
    // When the card itself was removed, only its day has to hold. That works even for a day left
    // empty, because `place` keeps its anchor among the days.
    if (isStillThere) expect(seen, `round ${round}`).toEqual(before);
  }
});
