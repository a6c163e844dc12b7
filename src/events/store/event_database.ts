import { StartOnce } from '../../base/async/start_once.ts';
import { runWithReopen } from '../../platform/run_with_reopen.ts';
import type { Database, Databases, SqlRow, Statement } from '../../platform/sqlite.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { eventColumns, eventSchema } from './event_schema.ts';
import { repairEventEnd } from './repair_event_end.ts';

/** Where events last. */
export interface EventStorage {
  load(): Promise<readonly CalendarEvent[]>;
  /** All of it or nothing. */
  write(events: readonly CalendarEvent[], deletedIds: readonly string[]): Promise<void>;
}

const rowsPerRead = 1000;
const rowsPerWrite = 300;

const names = eventColumns.map(name => `"${name}"`);
const values = names.map((_, place) => `value ->> ${place}`);
const updates = names.map(name => `${name} = excluded.${name}`);
// All rows in one JSON text: this takes half the time of a statement for each, and less for the window to send.
const writeRows = `INSERT INTO events (${names}) SELECT ${values} FROM json_each(?) WHERE true
  ON CONFLICT (id) DO UPDATE SET ${updates}`;
const deleteRows = 'DELETE FROM events WHERE id IN (SELECT value FROM json_each(?))';

/** The file events.db: a row for each event of all accounts. */
export class EventDatabase implements EventStorage {
  private readonly opened: StartOnce<Database>;

  constructor(databases: Databases) {
    this.opened = new StartOnce(() => databases.open('events.db', eventSchema));
  }

  /** A row that cannot be read is left out and left in place. */
  async load(): Promise<readonly CalendarEvent[]> {
    const events: CalendarEvent[] = [];
    let rows = await this.readRows(0);
    while (rows.length > 0) {
      const next = this.readRows(Number(rows.at(-1)?.place));
      events.push(...rows.flatMap(row => readEvent(row) ?? []));
      rows = await next;
    }
    return this.repairEnds(events);
  }

  async write(events: readonly CalendarEvent[], deletedIds: readonly string[]): Promise<void> {
    const database = await this.opened.run();
    const deletion = { sql: deleteRows, values: [JSON.stringify(deletedIds)] };
    await runWithReopen(async () => {
      if (events.length <= rowsPerWrite) {
        await database.batch([deletion, insertionOf(events)]);
        return;
      }
      await database.transaction(async runner => {
        await runner.batch([deletion]);
        for (let done = 0; done < events.length; done += rowsPerWrite) {
          await runner.batch([insertionOf(events.slice(done, done + rowsPerWrite))]);
        }
      });
    });
  }

  private async readRows(after: number): Promise<readonly SqlRow[]> {
    const database = await this.opened.run();
    const sql = 'SELECT rowid AS place, * FROM events WHERE rowid > ? ORDER BY rowid LIMIT ?';
    return runWithReopen(() => database.query(sql, [after, rowsPerRead]));
  }

  /** Events that were stored with an end before their start. */
  private async repairEnds(events: readonly CalendarEvent[]): Promise<readonly CalendarEvent[]> {
    const repaired: CalendarEvent[] = [];
    const all = events.map(event => {
      const end = repairEventEnd(event);
      if (end === event.end) return event;
      const changed = event.copyWith({ end });
      repaired.push(changed);
      return changed;
    });
    if (repaired.length > 0) {
      await this.write(repaired, []).catch(error => console.error('[EventDatabase]', error));
    }
    return all;
  }
}

function readEvent(row: SqlRow): CalendarEvent | null {
  try {
    if (row.id) return CalendarEvent.fromJson(row);
  } catch {
    // What the error says may quote the row.
  }
  console.error(`[EventDatabase] row ${row.id} cannot be read`);
  return null;
}

function insertionOf(events: readonly CalendarEvent[]): Statement {
  const rows = events.map(event => {
    const row = event.toDbMap();
    return eventColumns.map(name => row[name]);
  });
  return { sql: writeRows, values: [JSON.stringify(rows)] };
}
