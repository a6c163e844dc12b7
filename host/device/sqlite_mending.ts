import { readFileSync } from 'node:fs';
import { copyFile, rename, rm, stat } from 'node:fs/promises';
import { basename, dirname } from 'node:path';
import Sqlite from 'better-sqlite3';
import {
  copyReadable as copyFromDamaged,
  type RawDatabase,
} from '../../device/databases/mending/copy_readable.ts';
import type { StoredValue } from '../../device/databases/mending/sqlite_pages.ts';
import { type DatabaseRepair, SqlError } from '../../src/platform/sqlite.ts';
import { claimFile, flushFolder, keepCopy } from './disk.ts';
import { sqlErrorOf } from './sqlite_connection.ts';
import { SqliteHead } from './sqlite_head.ts';
import { logMarkEnding } from './sqlite_log.ts';
import { planEnding, readKeptPlan } from './sqlite_plan.ts';

/**
 * Puts all that can still be read of a damaged file into a new one in its place, and keeps the damaged one beside it.
 * Nobody may have the file open. Where not even the tables are known, the new file is empty, or the call fails.
 * `newest` is the version that the app knows.
 */
export async function mendDatabase(
  path: string,
  newest: number,
  needsTables: boolean,
): Promise<DatabaseRepair> {
  const mended = `${path}.mending`;
  const keptAs = await keepDatabase(path, 'damaged');
  let savedRows: number | null;
  try {
    const kept = readKeptPlan(path);
    if (kept?.layout) new SqliteHead(path).restore(kept.layout);
    await removeDatabase(mended);
    claimFile(mended);
    savedRows = copyReadable(path, mended, newest, needsTables);
    if (savedRows === null && needsTables) {
      throw new SqlError('damaged', 'The tables of the file cannot be read');
    }
  } catch (error) {
    // Each start tries it again, and would leave another copy.
    for (const copy of [mended, keptAs]) await removeDatabase(copy);
    throw error;
  }
  // SQLite would take what is left of the old log for the new file's own.
  for (const ending of ['-wal', '-shm', logMarkEnding]) await rm(path + ending, { force: true });
  await rename(mended, path);
  await flushFolder(dirname(path));
  return { name: basename(path), savedRows: savedRows ?? 0, keptAs: basename(keptAs) };
}

/**
 * Copies a database beside itself, with what its log has and the file itself has not yet. Gives the path of the copy.
 */
export async function keepDatabase(path: string, reason: string): Promise<string> {
  const kept = await keepCopy(path, reason);
  try {
    if (await hasContent(`${path}-wal`)) await copyFile(`${path}-wal`, `${kept}-wal`);
    return kept;
  } catch (error) {
    await removeDatabase(kept);
    throw error;
  }
}

export async function removeDatabase(path: string): Promise<void> {
  // The file first: SQLite ignores what belongs to a file that is gone.
  for (const ending of ['', '-wal', '-shm', '-journal', planEnding, logMarkEnding]) {
    await rm(path + ending, { force: true });
  }
}

function hasContent(path: string): Promise<boolean> {
  return stat(path).then(
    ({ size }) => size > 0,
    () => false,
  );
}

function copyReadable(from: string, to: string, newest: number, needsTables: boolean): number | null {
  const head = new SqliteHead(from);
  const source = new RawFile(from);
  const kept = readKeptPlan(from);
  const damaged = { source, head, kept, newest, readBytes: () => readFileSync(from) };
  return copyFromDamaged(damaged, new RawFile(to), needsTables);
}

class RawFile implements RawDatabase {
  private readonly sqlite: Sqlite.Database;

  constructor(path: string) {
    this.sqlite = new Sqlite(path, { timeout: 1_000 }).defaultSafeIntegers();
  }

  *rows(sql: string, values: readonly StoredValue[] = []): Iterable<readonly StoredValue[]> {
    try {
      yield* this.sqlite.prepare<unknown[], StoredValue[]>(sql).raw().iterate(values);
    } catch (error) {
      throw error instanceof Error ? sqlErrorOf(error) : error;
    }
  }

  run(sql: string, values: readonly StoredValue[] = []): number {
    return this.sqlite.prepare(sql).run(values).changes;
  }

  close(): void {
    this.sqlite.close();
  }
}
