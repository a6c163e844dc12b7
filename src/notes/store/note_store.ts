/*
 * Defines the table of notes.db, its upgrade to version 3 and the store that reads and writes it.
 * One record of column types gives both the schema and the column list, and its keys are tied to
 * what `noteToRow` returns. Rows become notes through `noteFromJson` and go back through
 * `noteToRow`.
 */
import type { Databases } from '../../platform/sqlite.ts';
import { DatedItemDatabase } from '../../storage/dated_item_database.ts';
import { fileSchema } from '../../storage/table_schema.ts';
import { untoldCreation } from '../../storage/untold_deletions.ts';
import type { Note } from './note.ts';
import { type NoteTableRow, noteFromJson, noteToRow } from './note_forms.ts';

/**
 * A field added to `noteToRow` without a column here does not compile, nor does the reverse.
 * AUTOINCREMENT keeps SQLite from giving the id of a deleted note to a new one.
 */
const columnTypes: Readonly<Record<keyof NoteTableRow, string>> = {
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
  unknown_cloud_fields: 'TEXT',
};
const columns = Object.keys(columnTypes) as (keyof NoteTableRow)[];

const indexes = {
  idx_notes_remote_id: 'remote_id',
  idx_notes_updated_at: 'updated_at',
  idx_notes_is_deleted: 'is_deleted',
};
export const noteSchema = fileSchema({
  version: 3,
  tables: { notes: { columns: columnTypes, indexes } },
  // Version 2 kept deleted notes with all their text. The cloud still has to hear of them, as of any other deletion.
  steps: {
    // The order matters: the REPLACE needs its table, and must copy the rows before the DELETE
    // takes them. A deleted row 5 with remote id '7' leaves an entry 'note 5'; one with an empty
    // or NULL remote id leaves none.
    3: runner =>
      runner.batch([
        untoldCreation,
        {
          sql: `REPLACE INTO untold_deletions (id, deletion)
            SELECT 'note ' || id, json_object('kind', 'note', 'id', CAST(id AS TEXT),
              'record', json_object('id', id, 'remote_id', remote_id, 'title', title))
            FROM notes WHERE is_deleted = 1 AND remote_id <> ''`,
        },
        { sql: 'DELETE FROM notes WHERE is_deleted = 1' },
      ]),
  },
});

/** The file notes.db: a row for each note. */
export class NoteStore extends DatedItemDatabase<Note> {
  constructor(databases: Databases) {
    super(databases, {
      kind: 'note',
      name: 'notes',
      schema: noteSchema,
      columns,
      rowsPerRead: 300,
      fromRow: noteFromJson,
      toRow: noteToRow,
    });
  }
}
