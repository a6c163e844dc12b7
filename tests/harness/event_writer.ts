/*
 * Fills an event store round after round until its process is ended. It confirms each step only
 * after the store's promise has settled, so whoever ends it can tell which steps must be found
 * again in the folder.
 */
import { FolderDatabases } from '../../host/device/folder_databases.ts';
import type { Writer } from '../../host/testing/kill_while_writing.ts';
import { SystemClock } from '../../src/base/time/clock.ts';
import { DateTime } from '../../src/base/time/date_time.ts';
import { RecurrenceRule } from '../../src/calendar_core/recurrence/recurrence_rule.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { changeEventOccurrence } from '../../src/events/series/event_series.ts';
import { seriesContext } from '../../src/events/series/fixtures/series.ts';
import { allCalendars, openEventStore } from './open_stores.ts';

export const importedEvents = 700;
const start = DateTime.wall(2025, 6, 2, 10);

/**
 * Writes events. Each round adds a series of ten days, stars it, splits it and imports many events. Its calendar is the
 * round's.
 */
export const write: Writer = async (folder, confirm) => {
  const databases = new FolderDatabases(folder);
  const events = await openEventStore({ databases, clock: new SystemClock() });
  // Starts at the number of stored events, not at zero. Each round adds at least one event, so a
  // second run on the same folder does not reuse the id of a stored series.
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
      const context = { ...seriesContext, events: events.events, calendars: allCalendars };
      // The fourth of the ten days, 5 June: 2 to 4 June stay as they were, and the days from then
      // on get the new title.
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
    // One call for the whole list, so a single confirmation covers all of it.
    await events.addEventList(imported, { categoryId });
    confirm(`imported ${categoryId}`);
  }
};
