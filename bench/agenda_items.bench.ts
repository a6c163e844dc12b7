import { SystemClock } from '../src/base/time/clock.ts';
import { DateTime } from '../src/base/time/date_time.ts';
import { StatutoryDayTable } from '../src/calendar_core/days/statutory_day_table.ts';
import { RecurrenceExpander } from '../src/calendar_core/recurrence/recurrence_expander.ts';
import { CalendarEvent } from '../src/events/model/calendar_event.ts';
import { TodoItem } from '../src/events/model/todo_item.ts';
import { AgendaItems } from '../src/events/range/agenda_items.ts';
import { EventItemSource } from '../src/events/range/event_item_source.ts';
import { manyEvents } from '../src/events/store/fixtures/many_events.ts';
import { DayChanges } from '../src/storage/day_changes.ts';
import type { Bench } from './harness.ts';
import { usualEvents } from './usual_events.ts';

const ranges = [
  ['a day', DateTime.wall(2025, 6, 18), DateTime.wall(2025, 6, 18)],
  ['a month page', DateTime.wall(2025, 5, 26), DateTime.wall(2025, 7, 6)],
  ['a year', DateTime.wall(2025), DateTime.wall(2025, 12, 31)],
] as const;

const todos = Array.from(
  { length: 5000 },
  (_, number) =>
    new TodoItem({ id: `todo${number}`, allDay: true, start: DateTime.wall(2020, 1, 1 + number) }),
);

export const bench: Bench = async measure => {
  const store = { events: usualEvents(10_000) };
  // The app reads the statutory days once.
  const expander = new RecurrenceExpander(new StatutoryDayTable());
  const create = () => {
    const clock = new SystemClock();
    const changes = new DayChanges(clock);
    const agenda = new AgendaItems({
      changes,
      otherChanges: [],
      calendars: { findCalendarCategory: () => ({ isEnabled: true, color: 0xff2196f3 }) },
      settings: { showCompletedTodosInCalendar: true },
      expander,
      clock,
    });
    agenda.addSource(new EventItemSource(store));
    agenda.addSource({ itemsBetween: () => todos });
    return { agenda, changes };
  };
  for (const [name, first, last] of ranges) {
    const { agenda, changes } = create();
    const count = agenda.viewEntriesOfRange(first, last).length;
    await measure(`all ${count} items of ${name}, cold`, () =>
      create().agenda.viewEntriesOfRange(first, last),
    );
    await measure('the same again', () => agenda.viewEntriesOfRange(first, last));
    await measure('only which days have any, cold', () => create().agenda.markedDays(first, last));
    await measure('after an added event', () => {
      store.events = [...store.events, new CalendarEvent({ start: first })];
      changes.report([{ first: first.epochDay, last: first.epochDay }]);
      agenda.viewEntriesOfRange(first, last);
    });
    await measure('after one of another day', () => {
      store.events = [...store.events, new CalendarEvent({ start: last.addDays(1) })];
      changes.report([{ first: last.epochDay + 1, last: last.epochDay + 1 }]);
      agenda.viewEntriesOfRange(first, last);
    });
  }
  store.events = manyEvents(20_000)
    .filter(({ recurrence }) => recurrence !== null)
    .slice(0, 500);
  const { agenda } = create();
  let month = 0;
  await measure('all items of 500 series in a month that nobody has asked for', () => {
    const firstDay = DateTime.wall(2025, ++month);
    agenda.viewEntriesOfRange(firstDay, firstDay.addDays(41));
  });
};
