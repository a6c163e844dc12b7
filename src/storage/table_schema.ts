import type { SqlRunner } from '../platform/sqlite.ts';

/** The columns of a table with their types. */
export type Columns = Readonly<Record<string, string>>;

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
