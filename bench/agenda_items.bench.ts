import { DateTime } from '../src/base/time/date_time.ts';
import { SystemClock } from '../src/base/time/clock.ts';
import { StatutoryDayTable } from '../src/calendar_core/days/statutory_day_table.ts';
import { generateSeries } from '../src/calendar_core/recurrence/fixtures/generated_series.ts';
import { RecurrenceExpander } from '../src/calendar_core/recurrence/recurrence_expander.ts';
import { CalendarEvent } from '../src/events/model/calendar_event.ts';
import { TodoItem } from '../src/events/model/todo_item.ts';
import { AgendaItems } from '../src/events/range/agenda_items.ts';
import { StoredEvents } from '../src/events/range/stored_events.ts';
import { DayChanges } from '../src/events/store/day_changes.ts';
import type { Bench } from './harness.ts';

export const bench: Bench = async measure => {
  const clock = new SystemClock();
  let changes = new DayChanges(clock);
  const series = Array.from({ length: 1000 }, (_, seed) => new CalendarEvent({ ...generateSeries(seed).item, title: 'x', id: `s${seed}` }));
  const day0 = DateTime.wall(2022);
  const singles = Array.from({ length: 9000 }, (_, i) => {
    const start = day0.addDays((i * 7919) % 2190).with({ hour: 8 + (i % 12) });
    return new CalendarEvent({ id: `e${i}`, title: `会议 ${i}`, start, end: start.with({ hour: start.hour + 1 }), startTimezone: i % 3 ? 'Asia/Shanghai' : null, allDay: i % 5 === 0 });
  });
  const todos = Array.from({ length: 5000 }, (_, i) => new TodoItem({ id: `t${i}`, title: `待办 ${i}`, start: i % 2 ? day0.addDays((i * 7919) % 2190) : null, allDay: true }));
  let events: readonly CalendarEvent[] = [...series, ...singles];
  const make = () => {
    changes = new DayChanges(clock);
    const agenda = new AgendaItems({
      changes, otherChanges: [], clock,
      calendars: { findCategory: () => ({ isEnabled: true, color: 0xff0000ff }) },
      settings: { showCompletedTodosInCalendar: true },
      expander: new RecurrenceExpander(new StatutoryDayTable()),
    });
    agenda.addSource(new StoredEvents({ get events() { return events; } }));
    agenda.addSource({ itemsBetween: () => todos });
    return agenda;
  };
  const first = DateTime.wall(2024, 10, 28);
  for (const days of [42]) {
    console.log(days, make().buildAgendaItems(first, first.addDays(days - 1)).length);
    await measure(`${days} days cold`, () => make().buildAgendaItems(first, first.addDays(days - 1)), 100);
    const agenda = make();
    await measure(`${days} days cached`, () => agenda.buildAgendaItems(first, first.addDays(days - 1)));
    let n = 0;
    await measure(`${days} days after an added event`, () => {
      const start = first.with({ hour: 9 });
      events = [...events, new CalendarEvent({ id: `n${n++}`, start })];
      changes.report([{ first: start.epochDay, last: start.epochDay }]);
      return agenda.buildAgendaItems(first, first.addDays(days - 1));
    });
    await measure(`${days} days entries`, () => {
      changes.report([]);
      return agenda.viewEntriesOfRange(first, first.addDays(days - 1));
    });
    await measure(`${days} days cold entries`, () => make().viewEntriesOfRange(first, first.addDays(days - 1)));
  }

};
