import { addMissingColumns, createTable } from '../../events/store/item_schema.ts';
import type { DatabaseSchema, Databases, SqlRunner, Statement } from '../../platform/sqlite.ts';
import { type CategoryRow, categoryFromRow, categoryToRow } from './category_forms.ts';
import type { RecordCategory } from './record_category.ts';
import type { RecordRow } from './record_forms.ts';

const recordColumnTypes: Readonly<Record<keyof RecordRow, string>> = {
  id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
  remote_id: "TEXT DEFAULT ''",
  name: 'TEXT NOT NULL',
  type: "TEXT DEFAULT ''",
  desc: "TEXT DEFAULT ''",
  unit: "TEXT DEFAULT ''",
  value: "TEXT DEFAULT ''",
  year: 'INTEGER NOT NULL',
  month: 'INTEGER NOT NULL',
  day: 'INTEGER NOT NULL',
  hour: 'INTEGER DEFAULT 0',
  minute: 'INTEGER DEFAULT 0',
  is_deleted: 'INTEGER DEFAULT 0',
  updated_at: 'INTEGER DEFAULT 0',
  needs_cloud_sync: 'INTEGER NOT NULL DEFAULT 0',
  server_revision: 'INTEGER NOT NULL DEFAULT 0',
  todo_occurrence_key: "TEXT NOT NULL DEFAULT ''",
  todo_auto_check_in: 'INTEGER NOT NULL DEFAULT 0',
};
export const recordColumns = Object.keys(recordColumnTypes) as (keyof RecordRow)[];

const categoryColumnTypes: Readonly<Record<keyof CategoryRow, string>> = {
  id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
  remote_id: "TEXT DEFAULT ''",
  name: 'TEXT NOT NULL UNIQUE',
  is_star: 'INTEGER DEFAULT 0',
  is_lock: 'INTEGER DEFAULT 0',
  tag: "TEXT DEFAULT ''",
  group_uuid: "TEXT DEFAULT ''",
  tag_uuid: "TEXT DEFAULT ''",
  group_updated_at: 'INTEGER DEFAULT 0',
  tag_updated_at: 'INTEGER DEFAULT 0',
  icon_code_point: 'INTEGER DEFAULT 0',
  color_value: 'INTEGER DEFAULT 0',
  is_check_in: 'INTEGER DEFAULT 0',
  quick_check_in_behavior: "TEXT DEFAULT 'auto'",
  updated_at: 'INTEGER DEFAULT 0',
  synced_at: 'INTEGER DEFAULT 0',
};
const categoryColumns = Object.keys(categoryColumnTypes) as (keyof CategoryRow)[];
/** Also in place of one that could not be read and has the same name. */
const writeCategoryRows = `REPLACE INTO record_categories (${categoryColumns})
  SELECT ${categoryColumns.map((_, place) => `value ->> ${place}`)} FROM json_each(?)`;

export function writeCategories(categories: readonly RecordCategory[]): Statement {
  const rows = categories.map(category => {
    const row = categoryToRow(category);
    return categoryColumns.map(name => row[name]);
  });
  return { sql: writeCategoryRows, values: [JSON.stringify(rows)] };
}

/** Items and records lie in one file, so that a new item and its first record are stored together. */
export function recordSchema(databases: Databases): DatabaseSchema {
  return {
    version: 7,
    async upgrade(runner, from) {
      if (from === 0) await createTable(runner, 'records', recordColumnTypes);
      else await addMissingColumns(runner, 'records', recordColumnTypes);
      await createTable(runner, 'record_categories', categoryColumnTypes);
      await runner.batch([
        { sql: 'CREATE INDEX IF NOT EXISTS idx_records_date ON records(year, month, day)' },
      ]);
      if (from > 0) await bringOlderItems(databases, runner, from);
    },
  };
}

/** Until version 7 items had a file of their own, and before that their records said what they look like. */
async function bringOlderItems(databases: Databases, runner: SqlRunner, from: number): Promise<void> {
  if (from < 2) {
    await runner.execute("UPDATE records SET needs_cloud_sync = 1 WHERE remote_id = '' OR is_deleted = 1");
  }
  if (await databases.exists('record_categories.db')) {
    const older = await databases.open('record_categories.db', { version: 12, async upgrade() {} });
    const rows = await older.query('SELECT * FROM record_categories');
    await older.close();
    await runner.batch([writeCategories(rows.map(categoryFromRow))]);
  }
  await runner.execute(`INSERT INTO record_categories (name, icon_code_point, color_value)
    SELECT name, icon_code_point, color_value FROM (
      SELECT *, max((year * 100 + month) * 100 + day) FROM records
      WHERE is_deleted = 0 AND server_revision = 0 AND name <> '' GROUP BY name
    ) WHERE true
    ON CONFLICT (name) DO UPDATE
    SET icon_code_point = excluded.icon_code_point, color_value = excluded.color_value
    WHERE icon_code_point = 0 AND color_value = 0`);
}
