import { statSync } from 'node:fs';
import { isPostgres } from '../storage/database.ts';
import { PostgresDatabase } from '../storage/postgres_database.ts';
import type { Database, Sql } from '../storage/sql.ts';
import { SqliteDatabase } from '../storage/sqlite_database.ts';

export interface Snapshot extends Sql {
  /** Names of the tables that are there. An earlier version had fewer. */
  readonly tables: ReadonlySet<string>;
}

/** Opens a database beside the services that use it. */
export function openBeside(place: string, isReadOnly = false): Database {
  if (isPostgres(place)) return new PostgresDatabase(place);
  // SQLite would make a new file.
  if (!statSync(place, { throwIfNoEntry: false })?.isFile())
    throw new Error(`没有数据 (there is nothing): ${place}`);
  return new SqliteDatabase(place, { isReadOnly });
}

/** Reads all as it is at one moment, while services go on with their work. */
export async function readSnapshot<T>(place: string, read: (snapshot: Snapshot) => Promise<T>): Promise<T> {
  const isOnServer = isPostgres(place);
  const database = openBeside(place, true);
  try {
    return await database.transaction(async ({ run }) => {
      if (isOnServer) await run('SET TRANSACTION ISOLATION LEVEL REPEATABLE READ, READ ONLY');
      const names = await run<{ name: string }>(
        isOnServer
          ? 'SELECT tablename AS name FROM pg_tables WHERE schemaname = current_schema()'
          : "SELECT name FROM sqlite_master WHERE type = 'table'",
      );
      return read({ run, tables: new Set(names.map(({ name }) => name)) });
    });
  } catch (error) {
    const { code = '' } = error as NodeJS.ErrnoException;
    if (!/^SQLITE_(CORRUPT|NOTADB)/.test(code)) throw error;
    throw new Error(`文件已损坏或不完整 (damaged or cut off): ${place}`, { cause: error });
  } finally {
    await database.close();
  }
}
