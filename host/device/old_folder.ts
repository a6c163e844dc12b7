import { existsSync, readdirSync } from 'node:fs';
import { copyFile, mkdtemp, rm, rmdir } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import type { OldDatabases } from '../../src/platform/old_databases.ts';
import { SqlError, type SqlRow } from '../../src/platform/sqlite.ts';
import { rowsOf } from '../../src/platform/sqlite_rows.ts';
import type { FileNeeds } from './held_file.ts';
import { SqliteFile } from './sqlite_file.ts';
import { keepDatabase, removeDatabase } from './sqlite_mending.ts';

const nameForm = /^(\w+)\.db$/;

/** The folder in which the app before this one kept its databases. */
export class OldFolder implements OldDatabases {
  constructor(
    private readonly path: string,
    private readonly needs: FileNeeds = {},
  ) {}

  get names(): readonly string[] {
    try {
      return readdirSync(this.path).filter(name => nameForm.test(name));
    } catch {
      // As a rule there is no such folder.
      return [];
    }
  }

  async read(name: string): Promise<readonly SqlRow[] | null> {
    const { path, table } = this.find(name);
    // Another window has taken this database over.
    if (!existsSync(path)) return [];
    try {
      return await this.rowsIn(path, table);
    } catch (error) {
      const isBarred = error instanceof SqlError && (error.kind === 'readonly' || error.kind === 'other');
      if (!isBarred || !existsSync(`${path}-wal`)) throw error;
      return this.rowsOfCopy(path, table);
    }
  }

  async finish(name: string, isKept: boolean): Promise<void> {
    const { path } = this.find(name);
    this.needs.folder?.check();
    if (isKept && existsSync(path)) await keepDatabase(path, 'kept');
    await removeDatabase(path);
    // The folder goes with the last file.
    await rmdir(this.path).catch(() => {});
  }

  /** Reads rows from a copy: where SQLite may not write beside a file, it does not read what stands only in the log. */
  private async rowsOfCopy(path: string, table: string): Promise<readonly SqlRow[] | null> {
    const folder = await mkdtemp(join(tmpdir(), 'corvel-'));
    const copy = join(folder, basename(path));
    try {
      for (const ending of ['', '-wal']) await copyFile(path + ending, copy + ending);
      return await this.rowsIn(copy, table);
    } finally {
      await rm(folder, { recursive: true, force: true });
    }
  }

  private async rowsIn(path: string, table: string): Promise<readonly SqlRow[] | null> {
    const file = new SqliteFile(path, { ...this.needs, patience: 10_000 });
    try {
      const tables = await file.attempt(connection => connection.run('SELECT name FROM sqlite_master'));
      // An empty file holds nothing to keep.
      if (tables.values.length === 0) return [];
      if (!tables.values.some(([found]) => found === table)) return null;
      return rowsOf(await file.attempt(connection => connection.run(`SELECT * FROM ${table}`)));
    } finally {
      file.connection.close();
    }
  }

  private find(name: string): { readonly path: string; readonly table: string } {
    const [, table] = nameForm.exec(name) ?? [];
    if (!table) throw new Error('An old database needs a plain name ending in .db');
    return { path: join(this.path, name), table };
  }
}
