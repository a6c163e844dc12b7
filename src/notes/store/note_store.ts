import { StartOnce } from '../../base/async/start_once.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { writeRowsOf } from '../../events/store/item_database.ts';
import { addMissingColumns, createTable } from '../../events/store/item_schema.ts';
import { runWithReopen } from '../../platform/run_with_reopen.ts';
import type { Database, DatabaseSchema, Databases, SqlRow } from '../../platform/sqlite.ts';
import type { Note } from './note.ts';
import { type NoteRow, noteFromJson, noteToRow } from './note_forms.ts';

const columnTypes: Readonly<Record<keyof NoteRow, string>> = {
  id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
  remote_id: "TEXT DEFAULT ''",
  title: 'TEXT NOT NULL',
  content: 'TEXT NOT NULL',
  color_value: 'INTEGER NOT NULL',
  created_at: 'INTEGER NOT NULL',
  updated_at: 'INTEGER NOT NULL',
  is_deleted: 'INTEGER DEFAULT 0',
  sync_status: 'INTEGER DEFAULT 0',
  sync_error: "TEXT DEFAULT ''",
  is_star: 'INTEGER DEFAULT 0',
  is_lock: 'INTEGER DEFAULT 0',
  tag: "TEXT DEFAULT ''",
  year: 'INTEGER DEFAULT 0',
  month: 'INTEGER DEFAULT 0',
  day: 'INTEGER DEFAULT 0',
  group_uuid: "TEXT NOT NULL DEFAULT ''",
  group_dirty: 'INTEGER NOT NULL DEFAULT 0',
};
const columns = Object.keys(columnTypes) as (keyof NoteRow)[];
const writeRows = writeRowsOf({ name: 'notes', columns });

const schema: DatabaseSchema = {
  version: 2,
  async upgrade(runner, from) {
    if (from > 0) return addMissingColumns(runner, 'notes', columnTypes);
    await createTable(runner, 'notes', columnTypes);
    await runner.batch(
      ['remote_id', 'updated_at', 'is_deleted'].map(column => ({
        sql: `CREATE INDEX IF NOT EXISTS idx_notes_${column} ON notes(${column})`,
      })),
    );
  },
};

/** Few enough that the window draws and answers between them. */
const rowsPerRead = 300;

/** The file notes.db: a row for each note. */
export class NoteStore {
  private readonly opened: StartOnce<Database>;
  /** Read for some days before all are. Null once all are. */
  private ahead: Map<unknown, Note> | null = new Map();
  private readonly daysAhead = new Set<string>();
  private lastId = 0;

  constructor(databases: Databases) {
    this.opened = new StartOnce(() => databases.open('notes.db', schema));
  }

  async load(): Promise<readonly Note[]> {
    const notes: Note[] = [];
    let rows: readonly SqlRow[] = [];
    do {
      rows = await this.query('SELECT * FROM notes WHERE is_deleted = 0 AND id > ? ORDER BY id LIMIT ?', [
        Number(rows.at(-1)?.id ?? Number.MIN_SAFE_INTEGER),
        rowsPerRead,
      ]);
      notes.push(...rows.map(row => this.ahead?.get(row.id) ?? noteFromJson(row)));
    } while (rows.length > 0);
    const [last] = await this.query("SELECT seq FROM sqlite_sequence WHERE name = 'notes'");
    this.lastId = Math.max(this.lastId, Number(last?.seq ?? 0));
    this.ahead = null;
    return notes;
  }

  /** Ahead of the rest, which has the same objects for them. Null when there is nothing new to read. */
  async loadDays(firstDay: DateTime, lastDay: DateTime): Promise<readonly Note[] | null> {
    const { ahead } = this;
    const days = [firstDay, lastDay].map(({ year, month, day }) => (year * 100 + month) * 100 + day);
    if (!ahead || this.daysAhead.has(`${days}`)) return null;
    this.daysAhead.add(`${days}`);
    const rows = await this.query(
      'SELECT * FROM notes WHERE is_deleted = 0 AND (year * 100 + month) * 100 + day BETWEEN ? AND ?',
      days,
    );
    if (this.ahead !== ahead) return null;
    return rows.map(row => {
      const note = ahead.get(row.id) ?? noteFromJson(row);
      ahead.set(row.id, note);
      return note;
    });
  }

  /** For a new note, once all are loaded. It is never given again: drafts and what waits for the cloud know notes by it. */
  newId(): string {
    this.lastId++;
    return String(this.lastId);
  }

  /** All of it or nothing. The rows go before the notes are written. */
  async write(notes: readonly Note[], removedIds: readonly string[]): Promise<void> {
    const rows = notes.map(note => {
      const row = noteToRow(note);
      return columns.map(name => row[name]);
    });
    const database = await this.opened.run();
    await runWithReopen(() =>
      database.batch([
        {
          sql: 'DELETE FROM notes WHERE id IN (SELECT CAST(value AS INTEGER) FROM json_each(?))',
          values: [JSON.stringify(removedIds)],
        },
        { sql: writeRows, values: [JSON.stringify(rows)] },
      ]),
    );
  }

  private async query(sql: string, values: readonly (string | number)[] = []): Promise<readonly SqlRow[]> {
    const database = await this.opened.run();
    return runWithReopen(() => database.query(sql, values));
  }
}
