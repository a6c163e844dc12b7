import { PostgresDatabase } from './postgres_database.ts';
import type { Database } from './sql.ts';
import { SqliteDatabase, SqliteLock } from './sqlite_database.ts';
import { tables } from './tables.ts';

/** In place of a user, for what concerns them all. */
const everybody = 0;

/** For a service. `place` is a postgres:// address or the path of an SQLite file. */
export async function openDatabase(place: string): Promise<Database> {
  if (isPostgres(place)) return setUp(new PostgresDatabase(place));
  const lock = new SqliteLock(place);
  return setUp(new SqliteDatabase(place, { lock }));
}

/** Several processes may begin at once, and others go on with their work: each statement locks as little as it can. */
export async function setUp(database: Database): Promise<Database> {
  try {
    for (const statement of tables) await database.transaction(sql => sql.run(statement), everybody);
    return database;
  } catch (error) {
    await database.close();
    throw error;
  }
}

export function isPostgres(place: string): boolean {
  return /^postgres(ql)?:/.test(place);
}
