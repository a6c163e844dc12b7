import { StartOnce } from '../../base/async/start_once.ts';
import { runWithReopen } from '../../platform/run_with_reopen.ts';
import { type Database, type DatabaseSchema, type Databases, SqlError } from '../../platform/sqlite.ts';
import { createTable } from '../../storage/table_schema.ts';
import { defaultsKey, NoteGroupEntity } from './group_entity.ts';

const table = 'note_group_entities';
const columnTypes = {
  stable_key: 'TEXT PRIMARY KEY',
  remote_id: "TEXT NOT NULL DEFAULT ''",
  server_revision: 'INTEGER NOT NULL DEFAULT 0',
  is_deleted: 'INTEGER NOT NULL DEFAULT 0',
  data: 'TEXT NOT NULL',
  dirty_fields: "TEXT NOT NULL DEFAULT '[]'",
};
const columns = Object.keys(columnTypes);

const schema: DatabaseSchema = {
  version: 1,
  upgrade: runner => createTable(runner, table, columnTypes),
};
/** Some files say 2, with the same table. */
const sameSchema: DatabaseSchema = { version: 2, async upgrade() {} };

/** The file of one kind of groups. */
export class GroupDatabase {
  private readonly opened: StartOnce<Database>;

  constructor(
    databases: Databases,
    private readonly fileName: string,
  ) {
    this.opened = new StartOnce(() =>
      databases.open(fileName, schema).catch((error: unknown) => {
        if (error instanceof SqlError && error.kind === 'newer') return databases.open(fileName, sameSchema);
        throw error;
      }),
    );
  }

  /** A row that cannot be read is left out and left in place. */
  async load(): Promise<readonly NoteGroupEntity[]> {
    const database = await this.opened.run();
    const rows = await runWithReopen(() => database.query(`SELECT * FROM ${table}`));
    return rows.flatMap(row => {
      try {
        const entity = NoteGroupEntity.fromDb(row);
        return (entity.isGroup && entity.uuid) || entity.stableKey === defaultsKey ? entity : [];
      } catch {
        // What the error says may quote the row.
        console.error(`[${this.fileName}] row ${row.stable_key} cannot be read`);
        return [];
      }
    });
  }

  /** All of it or nothing. */
  async save(entities: readonly NoteGroupEntity[]): Promise<void> {
    const rows = entities.map(entity => {
      const row = entity.toRow();
      return columns.map(name => row[name]);
    });
    const values = columns.map((_, place) => `value ->> ${place}`);
    const sql = `REPLACE INTO ${table} (${columns}) SELECT ${values} FROM json_each(?)`;
    const database = await this.opened.run();
    await runWithReopen(() => database.batch([{ sql, values: [JSON.stringify(rows)] }]));
  }

  async clear(): Promise<void> {
    const database = await this.opened.run();
    await runWithReopen(() => database.execute(`DELETE FROM ${table}`));
  }
}
