/*
 * Stores the groups of one kind in a single SQLite table, one row per stable key, with the group's
 * data kept as JSON text. Loading and saving both wait for the same opening step before they touch
 * the database. Loading turns rows into entities and drops those the group tree does not use;
 * saving sends removals and rows in one batch.
 */
import { StartOnce } from '../../base/async/start_once.ts';
import { runWithReopen } from '../../platform/run_with_reopen.ts';
import { type Database, type Databases, SqlError } from '../../platform/sqlite.ts';
import { RowReader } from '../../storage/row_reader.ts';
import { fileSchema } from '../../storage/table_schema.ts';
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
/**
 * This order serves twice: as the column list of the insert and as the order of values in each row
 * array. `stable_key` is at place 0 and so read by `value ->> 0`, `dirty_fields` at place 5.
 */
const columns = Object.keys(columnTypes);

const tables = { [table]: { columns: columnTypes } };
const schema = fileSchema({ version: 1, tables });
/** Some files have the number 2, with the same table. */
const sameSchema = fileSchema({ version: 2, tables });

/** The file of one kind of groups. */
export class GroupDatabase {
  private readonly opened: StartOnce<Database>;
  private readonly rows: RowReader<NoteGroupEntity>;

  constructor(databases: Databases, fileName: string) {
    this.rows = new RowReader(databases, {
      name: table,
      place: fileName,
      key: 'stable_key',
      fromRow: NoteGroupEntity.fromDb,
    });
    this.opened = new StartOnce(() =>
      databases.open(fileName, schema).catch((error: unknown) => {
        // A file numbered 2 fails the first opening as newer, and the second attempt accepts it.
        // Other errors go on to the caller.
        if (error instanceof SqlError && error.kind === 'newer') return databases.open(fileName, sameSchema);
        throw error;
      }),
    );
  }

  async load(): Promise<readonly NoteGroupEntity[]> {
    const entities = await this.rows.load(await this.opened.run());
    // Membership entities and groups without a uuid are left out of the result only; their rows
    // are not deleted here.
    return entities.filter(entity => (entity.isGroup && entity.uuid) || entity.stableKey === defaultsKey);
  }

  /** Stores and removes all of it, or nothing. */
  async save(entities: readonly NoteGroupEntity[], removedKeys: readonly string[] = []): Promise<void> {
    const rows = entities.map(entity => {
      const row = entity.toRow();
      return columns.map(name => row[name]);
    });
    const values = columns.map((_, place) => `value ->> ${place}`);
    // The rows travel as one JSON parameter, however many there are; an empty list inserts
    // nothing. A row with a known `stable_key` replaces the old one.
    const sql = `REPLACE INTO ${table} (${columns}) SELECT ${values} FROM json_each(?)`;
    const database = await this.opened.run();
    const room = this.rows.roomFor(entities.map(({ stableKey }) => stableKey));
    const removal = `DELETE FROM ${table} WHERE stable_key IN (SELECT value FROM json_each(?))`;
    // Removal comes before insertion, so a key in both lists ends up stored.
    await runWithReopen(() =>
      database.batch([
        ...room,
        { sql: removal, values: [JSON.stringify(removedKeys)] },
        { sql, values: [JSON.stringify(rows)] },
      ]),
    );
  }
}
