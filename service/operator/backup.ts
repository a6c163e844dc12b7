import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { setUp } from '../storage/database.ts';
import type { Sql } from '../storage/sql.ts';
import { removeSqliteFile, SqliteDatabase } from '../storage/sqlite_database.ts';
import { copyTables } from './copy_tables.ts';
import { readSnapshot } from './snapshot.ts';

/** Where a service has its data. */
export interface Places {
  readonly database: string;
  readonly folder: string;
}

/** Files by which apps know the service, and those that were written by hand. */
const keptFiles = /^demo_token$|\.(json|pem)$/;

/** Backups of so many days are kept, today's among them. */
const keptDays = 7;

/** Writes everything into one file, from any database. The service may go on meanwhile. */
export async function backUp({ database, folder }: Places, file: string): Promise<void> {
  if (existsSync(file)) throw new Error(`文件已存在 (is there already): ${file}`);
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  await writeWhole(file, async to => {
    await readSnapshot(database, from => copyTables(from, to));
    await copyFiles(folder, to);
  });
}

export function backupFolder(folder: string): string {
  return join(folder, 'backups');
}

/** Makes a backup beside those of the days before, of which only some stay. Gives its file. */
export async function backUpToday(places: Places, now: string): Promise<string> {
  const folder = backupFolder(places.folder);
  const today = now.slice(0, 10);
  const copies = existsSync(folder)
    ? readdirSync(folder).filter(name => /^\d{4}-\d\d-\d\d.*\.db$/.test(name))
    : [];
  const days = new Set(copies.map(name => name.slice(0, 10)).sort());
  days.delete(today);
  const kept = [today, ...[...days].slice(1 - keptDays)];
  // The old ones go first, since the disk may have no room for one more.
  for (const name of copies) if (!kept.includes(name.slice(0, 10))) rmSync(join(folder, name));
  const file = join(folder, `${now.slice(0, 19).replaceAll(':', '')}.db`);
  await backUp(places, file);
  return file;
}

/** Writes a database into one file, which is there only once all is in it. */
export async function writeWhole(
  file: string,
  fill: (to: Sql) => Promise<void>,
  replace = async () => {},
): Promise<void> {
  const unfinished = `${file}.unfinished`;
  removeSqliteFile(unfinished);
  try {
    const database = await setUp(new SqliteDatabase(unfinished));
    try {
      await database.transaction(fill);
      // Then the database needs no other file beside it.
      await database.run('PRAGMA journal_mode = DELETE');
    } finally {
      await database.close();
    }
    await replace();
    renameSync(unfinished, file);
  } catch (error) {
    removeSqliteFile(unfinished);
    throw error;
  }
}

async function copyFiles(folder: string, to: Sql): Promise<void> {
  await to.run('CREATE TABLE files (name TEXT PRIMARY KEY, content TEXT NOT NULL)');
  const names = existsSync(folder) ? readdirSync(folder).filter(name => keptFiles.test(name)) : [];
  for (const name of names) {
    await to.run('INSERT INTO files VALUES (?, ?)', name, readFileSync(join(folder, name), 'utf8'));
  }
}
