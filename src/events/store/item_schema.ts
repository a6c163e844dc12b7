import type { DatabaseSchema, SqlRunner } from '../../platform/sqlite.ts';
import { migrateToWallTimes } from './migrate_to_wall_times.ts';

/** The columns of a table with their types. */
type Columns = Readonly<Record<string, string>>;

/** What events and todos have in common, in the order that their files have. */
export const itemColumns = {
  title: 'TEXT',
  description: 'TEXT',
  location: 'TEXT',
  start: 'TEXT',
  startTimezone: 'TEXT',
  startTimezoneDefinition: 'TEXT',
  endTimezoneDefinition: 'TEXT',
  end: 'TEXT',
  endTimezone: 'TEXT',
  allDay: 'INTEGER',
  recurrence: 'TEXT',
  reminders: 'TEXT',
} as const;

/** Of a file with one table of items. What older versions have left gets the columns that it lacks. */
export function itemSchema(table: string, columns: Columns, version: number): DatabaseSchema {
  return {
    version,
    async upgrade(runner, from) {
      if (from === 0) return createTable(runner, table, columns);
      await addMissingColumns(runner, table, columns);
      if (from < 2) await migrateToWallTimes(runner, table);
    },
  };
}

export async function createTable(runner: SqlRunner, table: string, columns: Columns): Promise<void> {
  const definitions = Object.entries(columns).map(([name, type]) => `"${name}" ${type}`);
  await runner.execute(`CREATE TABLE ${table} (${definitions.join(', ')})`);
}

export async function addMissingColumns(runner: SqlRunner, table: string, columns: Columns): Promise<void> {
  const rows = await runner.query(`PRAGMA table_info(${table})`);
  // SQLite takes "cloudId" and "cloudid" for one column.
  const present = new Set(rows.map(({ name }) => String(name).toLowerCase()));
  const missing = Object.entries(columns).filter(([name]) => !present.has(name.toLowerCase()));
  await runner.batch(
    missing.map(([name, type]) => ({ sql: `ALTER TABLE ${table} ADD COLUMN "${name}" ${type}` })),
  );
}
