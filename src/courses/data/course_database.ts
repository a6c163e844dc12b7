/*
 * Keeps terms, courses and adjustments in one SQLite table, with the whole record as JSON in the
 * data column. The other columns repeat what queries need or hold the sync state, which the JSON
 * lacks. Writing turns records into rows with courseToRow and sends them in one batch; loading
 * goes through RowReader, which gets courseFromRow for the way back. The same two functions serve
 * the deletions in untold, so both must change together.
 */
import { isJsonObject } from '../../base/text/json_object.ts';
import { decodeText } from '../../base/text/stored_values.ts';
import { runWithReopen } from '../../platform/run_with_reopen.ts';
import type { Database, Databases, SqlRow, Statement } from '../../platform/sqlite.ts';
import { RowReader } from '../../storage/row_reader.ts';
import { fileSchema } from '../../storage/table_schema.ts';
import { UntoldDeletions } from '../../storage/untold_deletions.ts';
import { type CourseEntity, readCourseEntity, termUuidOf } from './course_entity.ts';
import { readFlexibleBool, readFlexibleInt, readFlexibleText } from './flexible_values.ts';

const fileName = 'courses.db';
const table = 'course_entities';

/**
 * The order of these keys is the order of the values in a written row, because columns, values and
 * write all derive from it.
 */
const columnTypes = {
  uuid: 'TEXT PRIMARY KEY',
  entity_type: 'TEXT NOT NULL',
  timetable_uuid: 'TEXT NOT NULL',
  remote_id: "TEXT NOT NULL DEFAULT ''",
  data: 'TEXT NOT NULL',
  is_sync: 'INTEGER NOT NULL DEFAULT 0',
  is_delete: 'INTEGER NOT NULL DEFAULT 0',
  updated_at_ms: 'INTEGER NOT NULL DEFAULT 0',
  sync_error: "TEXT NOT NULL DEFAULT ''",
};
type Column = keyof typeof columnTypes;

const schema = fileSchema({
  version: 1,
  tables: {
    [table]: {
      columns: columnTypes,
      indexes: {
        idx_course_entity_timetable: 'timetable_uuid, entity_type, is_delete',
        idx_course_entity_remote: 'remote_id, entity_type',
      },
    },
  },
});

const columns = Object.keys(columnTypes) as readonly Column[];
/**
 * Picks a value by its place in the row's JSON array: "value ->> 0" is the uuid. SQLite turns JSON
 * true and false into 1 and 0 here, which suits the INTEGER columns.
 */
const values = columns.map((_, place) => `value ->> ${place}`);
/**
 * All rows travel as one JSON parameter, so their number does not change the statement. REPLACE
 * removes a row with the same uuid and inserts it anew with a later rowid, on which the order in
 * loadAll relies.
 */
const writeRows = `REPLACE INTO ${table} (${columns}) SELECT ${values} FROM json_each(?)`;
const deleteRows = `DELETE FROM ${table} WHERE uuid IN (SELECT value FROM json_each(?))`;

/** The file courses.db: a row for each term, course and adjustment. */
export class CourseDatabase {
  readonly untold: UntoldDeletions;
  private readonly database: Database;
  private readonly rows: RowReader<CourseEntity>;

  constructor(databases: Databases) {
    this.database = databases.openWhenUsed(fileName, schema);
    this.untold = new UntoldDeletions(this.database, {
      course: { toRow: courseToRow, fromRow: courseFromRow },
    });
    this.rows = new RowReader(databases, {
      name: table,
      place: fileName,
      key: 'uuid',
      fromRow: courseFromRow,
    });
  }

  /** All records, the last change last, without those that other versions keep as deleted. */
  loadAll(): Promise<readonly CourseEntity[]> {
    // Records saved in one edit can share a timestamp; rowid then puts the one written later
    // behind.
    return this.rows.load(this.database, 'WHERE is_delete != 1 ORDER BY updated_at_ms, rowid');
  }

  /** Deletes and writes records and runs the statements: all of it or nothing. */
  async write(
    entities: readonly CourseEntity[],
    deletedUuids: readonly string[],
    statements: readonly Statement[],
  ): Promise<void> {
    const rows = entities.map(entity => {
      const row = courseToRow(entity);
      return columns.map(name => row[name]);
    });
    // Deletions come first, so a uuid that is in both lists ends up stored. An empty list becomes
    // "[]" and touches no row.
    await runWithReopen(() =>
      this.database.batch([
        { sql: deleteRows, values: [JSON.stringify(deletedUuids)] },
        ...this.rows.roomFor(entities.map(({ uuid }) => uuid)),
        { sql: writeRows, values: [JSON.stringify(rows)] },
        ...statements,
      ]),
    );
  }
}

export function courseToRow(entity: CourseEntity): Readonly<Record<Column, unknown>> {
  const json = entity.toJson();
  return {
    uuid: entity.uuid,
    entity_type: json.entity_type,
    timetable_uuid: termUuidOf(entity),
    remote_id: entity.remoteId,
    data: JSON.stringify(json),
    is_sync: entity.isSync,
    is_delete: entity.isDelete,
    updated_at_ms: entity.updatedAtMs,
    sync_error: entity.syncError,
  };
}

/**
 * Throws when data holds no JSON object. The uuid column wins over a uuid in the JSON, so the
 * record keeps the key under which its row is found. The sync state is added from the columns
 * afterwards.
 */
export function courseFromRow(row: SqlRow | Readonly<Record<string, unknown>>): CourseEntity {
  const json = decodeText(row.data);
  if (!isJsonObject(json)) throw new TypeError('No record');
  return readCourseEntity({ ...json, uuid: row.uuid }).copyWith({
    remoteId: readFlexibleText(row.remote_id),
    isSync: readFlexibleBool(row.is_sync),
    isDelete: readFlexibleBool(row.is_delete),
    updatedAtMs: readFlexibleInt(row.updated_at_ms),
    syncError: readFlexibleText(row.sync_error),
  });
}
