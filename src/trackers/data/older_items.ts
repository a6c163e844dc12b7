import type { Databases, SqlRow, SqlRunner } from '../../platform/sqlite.ts';

const olderFile = 'record_categories.db';

/**
 * Brings the items of earlier versions into the file. Until version 7 of records.db, they had a file of their own,
 * which stays as it is.
 */
export async function bringOlderItems(
  databases: Databases,
  runner: SqlRunner,
  columns: readonly string[],
): Promise<void> {
  const rows = (await databases.exists(olderFile)) ? await readOlderItems(databases) : [];
  await runner.batch(
    rows.map(row => {
      // Rows are copied as they are stored: one that cannot be read keeps nobody from the others.
      const names = columns.filter(name => name in row);
      return {
        sql: `INSERT OR IGNORE INTO record_categories (${names}) VALUES (${names.map(() => '?')})`,
        values: names.map(name => row[name] ?? null),
      };
    }),
  );
}

async function readOlderItems(databases: Databases): Promise<readonly SqlRow[]> {
  const older = await databases.open(olderFile, { version: 12, async upgrade() {} });
  try {
    // Of a file that was damaged, not even the table may be left.
    const tables = await older.query("SELECT name FROM sqlite_master WHERE name = 'record_categories'");
    return tables.length > 0 ? await older.query('SELECT * FROM record_categories') : [];
  } finally {
    await older.close();
  }
}

export async function markUnsentRecords(runner: SqlRunner): Promise<void> {
  await runner.execute("UPDATE records SET needs_cloud_sync = 1 WHERE remote_id = '' OR is_deleted = 1");
}

export async function updateOlderRecords(runner: SqlRunner): Promise<void> {
  await runner.batch([
    // Nobody has to be told of deleted records that the cloud never had.
    { sql: "DELETE FROM records WHERE is_deleted = 1 AND remote_id = ''" },
    { sql: bringOlderLooks },
  ]);
}

/** Gives items the look of their records, which had it before items had a row of their own. */
const bringOlderLooks = `INSERT INTO record_categories (name, icon_code_point, color_value)
  SELECT name, icon_code_point, color_value FROM (
    SELECT *, max((year * 100 + month) * 100 + day) FROM records
    WHERE is_deleted = 0 AND server_revision = 0 AND name <> '' GROUP BY name
  ) WHERE true
  ON CONFLICT (name) DO UPDATE
  SET icon_code_point = excluded.icon_code_point, color_value = excluded.color_value
  WHERE icon_code_point = 0 AND color_value = 0`;
