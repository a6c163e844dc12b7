import { randomUUID } from 'node:crypto';
import { PostgresDatabase } from './postgres_database.ts';
import type { Database } from './sql.ts';
import { SqliteDatabase } from './sqlite_database.ts';
import { tables } from './tables.ts';

/** `place` is a postgres:// address or the path of an SQLite file. */
export async function openDatabase(place: string): Promise<Database> {
  const database = /^postgres(ql)?:/.test(place) ? new PostgresDatabase(place) : new SqliteDatabase(place);
  try {
    for (const statement of tables) await database.run(statement);
    // Nobody can tell by the file whether it is an earlier copy of itself.
    await database.run('DELETE FROM lives');
    await database.run('INSERT INTO lives (id) VALUES (?)', randomUUID());
  } catch (error) {
    await database.close();
    throw error;
  }
  return database;
}
