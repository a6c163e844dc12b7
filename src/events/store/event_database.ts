/*
 * Ties events to the general item database: it supplies the schema, the columns, the conversions
 * between row and event and the repair of ends, while loading and writing run in the base class
 * with these parts.
 */
import type { Databases } from '../../platform/sqlite.ts';
import { ItemDatabase, type ItemStorage } from '../../storage/item_database.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { eventColumns, eventSchema } from './event_schema.ts';
import { withRepairedEnd } from './repair_event_end.ts';

export type EventStorage = ItemStorage<CalendarEvent>;

/** The file events.db: a row for each event of all accounts. */
export class EventDatabase extends ItemDatabase<CalendarEvent> {
  constructor(databases: Databases) {
    super(databases, {
      kind: 'event',
      name: 'events',
      schema: eventSchema,
      columns: eventColumns,
      fromRow: row => CalendarEvent.fromJson(row),
      toRow: event => event.toDbMap(),
      mended: withRepairedEnd,
    });
  }
}
