import type { Clock } from '../../base/time/clock.ts';
import { runWithReopen } from '../../platform/run_with_reopen.ts';
import type { Database, DatabaseSchema, Databases, SqlRow, Statement } from '../../platform/sqlite.ts';
import { writeRowsOf } from '../../storage/item_database.ts';
import { addMissingColumns, createTable } from '../../storage/table_schema.ts';
import { defaultTodoTags } from './default_tags.ts';
import { type TagRow, TodoTag } from './todo_tag.ts';

const columnTypes: Readonly<Record<keyof TagRow, string>> = {
  id: 'TEXT PRIMARY KEY',
  cloudId: 'TEXT',
  remoteId: 'TEXT',
  name: 'TEXT NOT NULL',
  color: 'INTEGER',
  sortOrder: 'INTEGER',
  isSystem: 'INTEGER DEFAULT 0',
  lastUsedAt: 'TEXT',
  createdAt: 'TEXT',
  updatedAt: 'TEXT',
  deletedAt: 'TEXT',
  syncStatus: 'INTEGER DEFAULT 0',
  syncRetryCount: 'INTEGER DEFAULT 0',
  lastSyncAttempt: 'TEXT',
  syncError: 'TEXT',
};
const columns = Object.keys(columnTypes) as (keyof TagRow)[];
const writeRows = writeRowsOf({ name: 'todo_tags', columns });

/** The file todo_tag.db. A new one holds the default tags; who deletes them is rid of them. */
export class TodoTagDatabase {
  private readonly database: Database;

  constructor(databases: Databases, clock: Clock) {
    this.database = databases.openWhenUsed('todo_tag.db', schemaWith(defaultTodoTags(clock.now)));
  }

  /** A row that cannot be read is left out and left in place. */
  async load(): Promise<readonly TodoTag[]> {
    const rows = await runWithReopen(() => this.database.query('SELECT * FROM todo_tags'));
    return rows.flatMap(row => readTag(row) ?? []);
  }

  async save(tags: readonly TodoTag[]): Promise<void> {
    await runWithReopen(() => this.database.batch([insertionOf(tags)]));
  }

  async delete(id: string): Promise<void> {
    await runWithReopen(() => this.database.execute('DELETE FROM todo_tags WHERE id = ?', [id]));
  }
}

function schemaWith(defaults: readonly TodoTag[]): DatabaseSchema {
  return {
    version: 3,
    async upgrade(runner, from) {
      if (from === 0) {
        await createTable(runner, 'todo_tags', columnTypes);
        await runner.batch([
          { sql: 'CREATE INDEX idx_todo_tags_remoteId ON todo_tags(remoteId)' },
          insertionOf(defaults),
        ]);
      } else {
        await addMissingColumns(runner, 'todo_tags', columnTypes);
      }
      // Without this mark earlier versions write the default tags.
      await runner.batch([
        { sql: 'CREATE TABLE IF NOT EXISTS todo_tag_meta (key TEXT PRIMARY KEY, value INTEGER NOT NULL)' },
        { sql: "INSERT OR IGNORE INTO todo_tag_meta VALUES ('defaults_initialized', 1)" },
      ]);
    },
  };
}

function readTag(row: SqlRow): TodoTag | null {
  try {
    return TodoTag.fromMap(row);
  } catch {
    // What the error says may quote the row.
    console.error(`[TodoTagDatabase] row ${row.id} cannot be read`);
    return null;
  }
}

function insertionOf(tags: readonly TodoTag[]): Statement {
  const rows = tags.map(tag => {
    const row = tag.toMap();
    return columns.map(name => row[name]);
  });
  return { sql: writeRows, values: [JSON.stringify(rows)] };
}
