import { SqliteDatabases } from '../../host/device/sqlite_databases.ts';
import type { Writer } from '../../host/testing/kill_while_writing.ts';
import { noEffects } from '../../src/app_state/effects.ts';
import { noUsageEvents } from '../../src/app_state/usage_events.ts';
import { SystemClock } from '../../src/base/time/clock.ts';
import { DateTime } from '../../src/base/time/date_time.ts';
import { RecurrenceRule } from '../../src/calendar_core/recurrence/recurrence_rule.ts';
import { CalendarCategory } from '../../src/events/calendars/calendar_category.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { changeEventOccurrence } from '../../src/events/series/event_series.ts';
import { seriesContext } from '../../src/events/series/fixtures/series.ts';
import { DayChanges } from '../../src/events/store/day_changes.ts';
import { EventDatabase } from '../../src/events/store/event_database.ts';
import { EventManager } from '../../src/events/store/event_manager.ts';

export const importedEvents = 700;
const start = DateTime.wall(2025, 6, 2, 10);
const calendars = {
  findCalendarCategory: (id: string) => new CalendarCategory({ id, name: id, accountId: 'writer' }),
  findAccount: () => null,
};

/** Each round adds a series of ten days, stars it, splits it and imports many events. Its calendar is the round's. */
export const write: Writer = async (folder, confirm) => {
  const events = new EventManager({
    changes: new DayChanges(new SystemClock()),
    storage: new EventDatabase(new SqliteDatabases(folder)),
    calendars,
    clock: new SystemClock(),
    effects: noEffects,
    usage: noUsageEvents,
  });
  await events.load();
  for (let round = events.events.length; ; round++) {
    const [id, categoryId] = [`series ${round}`, `round ${round}`];
    const recurrence = new RecurrenceRule({ frequency: 'daily', count: 10 });
    await events.addEvent(new CalendarEvent({ id, categoryId, start, recurrence }));
    confirm(`added ${categoryId}`);

    await events.saveEvent(id, event => event.copyWith({ star: true }));
    confirm(`starred ${categoryId}`);

    await events.change(edit => {
      const series = edit.getEvent(id);
      if (!series) throw new Error(id);
      const context = { ...seriesContext, events: events.events, calendars };
      const date = start.addDays(3);
      edit.apply(
        changeEventOccurrence(context, {
          series,
          date,
          scope: 'future',
          edit: event => event.copyWith({ title: 'next' }),
        }),
      );
    });
    confirm(`split ${categoryId}`);

    const imported = Array.from({ length: importedEvents }, () => new CalendarEvent({ title: 'imported' }));
    await events.addEventList(imported, { categoryId });
    confirm(`imported ${categoryId}`);
  }
};
