import type { Clock } from '../../base/time/clock.ts';
import { runWithReopen } from '../../platform/run_with_reopen.ts';
import type { Database, DatabaseSchema, Databases, Statement } from '../../platform/sqlite.ts';
import { writeRowsOf } from '../../storage/item_file.ts';
import { RowReader } from '../../storage/row_reader.ts';
import { fileSchema } from '../../storage/table_schema.ts';
import { UntoldDeletions } from '../../storage/untold_deletions.ts';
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
  unknownCloudFields: 'TEXT',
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
/** Notes that the default tags were written. Without that, earlier versions would write them again. */
const markDefaults: Statement = {
  sql: "INSERT OR IGNORE INTO todo_tag_meta VALUES ('defaults_initialized', 1)",
};
const writeRows = writeRowsOf({ name: 'todo_tags', columns });

/** The file todo_tag.db. A new one holds the default tags; once they are deleted, they stay away. */
export class TodoTagDatabase {
  readonly untold: UntoldDeletions;
  private readonly database: Database;
  private readonly rows: RowReader<TodoTag>;

  constructor(databases: Databases, clock: Clock) {
    this.database = databases.openWhenUsed('todo_tag.db', schemaWith(defaultTodoTags(clock.now)));
    this.untold = new UntoldDeletions(this.database, {
      todoTag: { toRow: (tag: TodoTag) => tag.toMap(), fromRow: TodoTag.fromMap },
    });
    this.rows = new RowReader(databases, {
      name: 'todo_tags',
      place: 'todo_tag.db',
      key: 'id',
      fromRow: TodoTag.fromMap,
    });
  }

  load(): Promise<readonly TodoTag[]> {
    return this.rows.load(this.database);
  }

  /** Removes and writes tags and runs the statements: all of it or nothing. */
  async write(
    tags: readonly TodoTag[],
    deletedIds: readonly string[],
    statements: readonly Statement[],
  ): Promise<void> {
    const deletion = {
      sql: 'DELETE FROM todo_tags WHERE id IN (SELECT value FROM json_each(?))',
      values: [JSON.stringify(deletedIds)],
    };
    await runWithReopen(() => this.database.batch([deletion, insertionOf(tags), ...statements]));
  }
}

function schemaWith(defaults: readonly TodoTag[]): DatabaseSchema {
  return fileSchema({
    version: 4,
    tables: {
      todo_tags: { columns: columnTypes, indexes: { idx_todo_tags_remoteId: 'remoteId' } },
      todo_tag_meta: { columns: { key: 'TEXT PRIMARY KEY', value: 'INTEGER NOT NULL' } },
    },
    fill: runner => runner.batch([insertionOf(defaults), markDefaults]),
    steps: { 3: runner => runner.batch([markDefaults]) },
  });
}

function insertionOf(tags: readonly TodoTag[]): Statement {
  const rows = tags.map(tag => {
    const row = tag.toMap();
    return columns.map(name => row[name]);
  });
  return { sql: writeRows, values: [JSON.stringify(rows)] };
}
