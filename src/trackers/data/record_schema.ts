/*
 * Describes the tables for records and items, and builds the statement that writes items. The
 * column maps are typed by the row types, so a field added to a row does not compile until it has
 * a column here. Column lists are taken from the keys of these maps, and recordSchema hands the
 * maps to fileSchema with the steps for older files.
 */
import type { DatabaseSchema, Databases, SqlRunner, Statement } from '../../platform/sqlite.ts';
import { fileSchema } from '../../storage/table_schema.ts';
import { type CategoryRow, categoryToRow } from './category_forms.ts';
import { bringOlderItems, markUnsentRecords, updateOlderRecords } from './older_items.ts';
import type { RecordCategory } from './record_category.ts';
import type { RecordRow } from './record_forms.ts';

/**
 * AUTOINCREMENT keeps SQLite from giving the id of a deleted record to a new one.
 */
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
  unknown_cloud_fields: 'TEXT',
};
export const recordColumns = Object.keys(recordColumnTypes) as (keyof RecordRow)[];

/**
 * UNIQUE compares the exact text, so names that differ by a blank can stand in two rows.
 */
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
  unknown_cloud_fields: 'TEXT',
};
/**
 * This order ties the INSERT list, the positions read from the JSON and the arrays of values
 * together. All three must come from this one list.
 */
const categoryColumns = Object.keys(categoryColumnTypes) as (keyof CategoryRow)[];
/**
 * One parameter carries any number of items as an array of arrays. json_each makes a row of each
 * inner array, where `value ->> 0` is the id and `value ->> 2` the name. REPLACE first removes a
 * row that has the same id or the same name.
 */
const writeCategoryRows = `REPLACE INTO record_categories (${categoryColumns})
  SELECT ${categoryColumns.map((_, place) => `value ->> ${place}`)} FROM json_each(?)`;

/**
 * An empty list becomes `[]` and writes no row. An undefined value becomes null in the JSON, so
 * the values after it keep their places.
 */
export function writeCategories(categories: readonly RecordCategory[]): Statement {
  const rows = categories.map(category => {
    const row = categoryToRow(category);
    return categoryColumns.map(name => row[name]);
  });
  return { sql: writeCategoryRows, values: [JSON.stringify(rows)] };
}

/** Items and records lie in one file, so that a new item and its first record are stored together. */
export function recordSchema(databases: Databases): DatabaseSchema {
  const bringItems = (runner: SqlRunner) => bringOlderItems(databases, runner, categoryColumns);
  return fileSchema({
    version: 8,
    tables: {
      records: { columns: recordColumnTypes, indexes: { idx_records_date: 'year, month, day' } },
      record_categories: { columns: categoryColumnTypes },
    },
    // Of earlier files, the one with the records may be gone, and the one with their items still there.
    fill: bringItems,
    steps: {
      2: markUnsentRecords,
      // The items are brought over and awaited before the records are updated, on the same runner.
      7: async runner => {
        await bringItems(runner);
        await updateOlderRecords(runner);
      },
    },
  });
}
