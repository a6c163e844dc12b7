import { SystemClock } from '../src/base/time/clock.ts';
import { DateTime } from '../src/base/time/date_time.ts';
import { StatutoryDayTable } from '../src/calendar_core/days/statutory_day_table.ts';
import { RecurrenceExpander } from '../src/calendar_core/recurrence/recurrence_expander.ts';
import { RecurrenceRule } from '../src/calendar_core/recurrence/recurrence_rule.ts';
import { CalendarEvent } from '../src/events/model/calendar_event.ts';
import { TodoItem } from '../src/events/model/todo_item.ts';
import { AgendaItems } from '../src/events/range/agenda_items.ts';
import { StoredEvents } from '../src/events/range/stored_events.ts';
import { DayChanges } from '../src/events/store/day_changes.ts';
import type { Bench } from './harness.ts';

const firstDay = DateTime.wall(2020);
const ranges = [
  ['a day', DateTime.wall(2025, 6, 18), DateTime.wall(2025, 6, 18)],
  ['a month page', DateTime.wall(2025, 5, 26), DateTime.wall(2025, 7, 6)],
  ['a year', DateTime.wall(2025), DateTime.wall(2025, 12, 31)],
] as const;

/** Ten years of somebody who plans a lot: 40 items a day. Most meetings that repeat have come to their end. */
function generateEvents(): readonly CalendarEvent[] {
  return Array.from({ length: 10_000 }, (_, index) => {
    const start = firstDay.addDays((index * 7919) % 3650).with({ hour: 8 + (index % 12) });
    return new CalendarEvent({
      id: `event${index}`,
      title: `会议 ${index}`,
      start,
      end: start.with({ hour: start.hour + 1 }),
      startTimezone: 'Asia/Shanghai',
      allDay: index % 5 === 0,
      recurrence: index % 10 === 0 ? ruleOf(index / 10, start) : null,
    });
  });
}

function ruleOf(index: number, start: DateTime): RecurrenceRule {
  if (index % 10 < 3) return new RecurrenceRule({ frequency: 'yearly' });
  if (index % 10 === 3) return new RecurrenceRule({ frequency: 'monthly' });
  return new RecurrenceRule({
    frequency: index % 20 === 4 ? 'daily' : 'weekly',
    byWeekdays: index % 20 === 5 ? ['mo', 'tu', 'we', 'th', 'fr'] : null,
    until: index % 3 === 0 ? null : start.addDays(365),
  });
}

const todos = Array.from(
  { length: 5000 },
  (_, index) => new TodoItem({ id: `todo${index}`, allDay: true, start: firstDay.addDays(index) }),
);

export const bench: Bench = async measure => {
  const store = { events: generateEvents() };
  const create = () => {
    const clock = new SystemClock();
    const changes = new DayChanges(clock);
    const agenda = new AgendaItems({
      changes,
      otherChanges: [],
      calendars: { findCategory: () => ({ isEnabled: true, color: 0xff2196f3 }) },
      settings: { showCompletedTodosInCalendar: true },
      expander: new RecurrenceExpander(new StatutoryDayTable()),
      clock,
    });
    agenda.addSource(new StoredEvents(store));
    agenda.addSource({ itemsBetween: () => todos });
    return { agenda, changes };
  };
  for (const [name, first, last] of ranges.slice(2)) {
    const { agenda, changes } = create();
    console.log(agenda.buildAgendaItems(first, last).length);
    await measure(`all items of ${name}, cold`, () => create().agenda.buildAgendaItems(first, last), 50);
    await measure(`the same again`, () => agenda.buildAgendaItems(first, last));
    await measure(`after an added event`, () => {
      store.events = [...store.events, new CalendarEvent({ start: first })];
      changes.report([{ first: first.epochDay, last: first.epochDay }]);
      agenda.buildAgendaItems(first, last);
    });
    await measure(`as view entries`, () => create().agenda.viewEntriesOfRange(first, last));
  }
};
