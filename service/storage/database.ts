import { randomUUID } from 'node:crypto';
import { PostgresDatabase } from './postgres_database.ts';
import type { Database } from './sql.ts';
import { SqliteDatabase, SqliteLock } from './sqlite_database.ts';
import { tables } from './tables.ts';

/** Stands in place of a user for what concerns them all. */
const everybody = 0;

/** Opens the database of a service. `place` is a postgres:// address or the path of an SQLite file. */
export async function openDatabase(place: string): Promise<Database> {
  if (isPostgres(place)) {
    return setUp(new PostgresDatabase(place)).catch(({ message, code }) => {
      throw new Error(`数据库不可用 (the database cannot be used): ${message || code}`);
    });
  }
  const lock = new SqliteLock(place);
  return setUp(new SqliteDatabase(place, { lock }));
}

/**
 * Makes the tables that are missing. Several processes may begin at once, and others go on with their work: each
 * statement locks as little as it can.
 */
export async function setUp(database: Database): Promise<Database> {
  try {
    for (const statement of tables) await database.transaction(sql => sql.run(statement), everybody);
    // Each opening begins a new life: nobody can tell by the data whether they are an earlier copy of themselves.
    await database.transaction(async sql => {
      await sql.run('DELETE FROM lives');
      await sql.run('INSERT INTO lives (id) VALUES (?)', randomUUID());
    }, everybody);
    return database;
  } catch (error) {
    await database.close();
    throw error;
  }
}

export function isPostgres(place: string): boolean {
  return /^postgres(ql)?:/.test(place);
}
