import { copyFileSync, existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { isPostgres, openDatabase } from '../storage/database.ts';
import type { Database } from '../storage/sql.ts';
import { SqliteDatabase, SqliteLock } from '../storage/sqlite_database.ts';
import { type Places, writeWhole } from './backup.ts';
import { copyTables, hasMore } from './copy_tables.ts';
import { readSnapshot, type Snapshot } from './snapshot.ts';

interface KeptFile {
  readonly name: string;
  readonly content: string;
}

/**
 * Puts a backup, or the database of a service with SQLite, in the place of the present data. Gives the folder to which
 * that has gone; null where there was nothing.
 */
export async function restore(
  { database, folder }: Places,
  file: string,
  now: string,
): Promise<string | null> {
  const replaced = join(folder, `replaced-${now}`);
  await readSnapshot(file, async backup => {
    if (!backup.tables.has('users')) throw new Error(`不是备份文件 (not a backup): ${file}`);
    if (await hasMore(backup)) {
      throw new Error(
        `备份来自更新的版本，请先更新服务 (made by a later version, update the service first): ${file}`,
      );
    }
    if (isPostgres(database)) await fillEmpty(await openDatabase(database), backup);
    else await replaceFile(database, backup, replaced);
    const files = backup.tables.has('files') ? await backup.run<KeptFile>('SELECT * FROM files') : [];
    for (const { name, content } of files) {
      const path = join(folder, basename(name));
      keep(path, replaced);
      writeFileSync(path, content, { mode: 0o600 });
    }
  });
  return existsSync(replaced) ? replaced : null;
}

/** Fills a new database on a server. The one before stays there as it is. */
async function fillEmpty(database: Database, backup: Snapshot): Promise<void> {
  try {
    await database.transaction(async to => {
      const [user] = await to.run('SELECT id FROM users LIMIT 1');
      if (user) throw new Error('数据库中已有账号，请新建一个数据库 (not empty: create a new database)');
      await copyTables(backup, to);
    });
  } finally {
    await database.close();
  }
}

async function replaceFile(path: string, backup: Snapshot, replaced: string): Promise<void> {
  const lock = new SqliteLock(path);
  try {
    await writeWhole(
      path,
      to => copyTables(backup, to),
      async () => {
        // Files that a killed service has left beside its database must not be taken for parts of the new one.
        await closeCleanly(path);
        for (const part of ['-wal', '-shm']) {
          keep(path + part, replaced);
          rmSync(path + part, { force: true });
        }
        keep(path, replaced);
      },
    );
  } finally {
    lock.close();
  }
}

async function closeCleanly(path: string): Promise<void> {
  if (!existsSync(path)) return;
  try {
    await new SqliteDatabase(path).close();
  } catch {
    // The database is damaged, and kept as it is.
  }
}

function keep(path: string, replaced: string): void {
  if (!existsSync(path)) return;
  mkdirSync(replaced, { recursive: true, mode: 0o700 });
  copyFileSync(path, join(replaced, basename(path)));
}
