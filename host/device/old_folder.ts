import { existsSync, readdirSync } from 'node:fs';
import { rmdir } from 'node:fs/promises';
import { join } from 'node:path';
import type { OldDatabases } from '../../src/platform/old_databases.ts';
import type { SqlRow } from '../../src/platform/sqlite.ts';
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
    // Another window has finished it.
    if (!existsSync(path)) return [];
    const file = new SqliteFile(path, { ...this.needs, patience: 10_000 });
    try {
      const tables = await file.attempt(connection => connection.run('SELECT name FROM sqlite_master'));
      // There is nothing in it to keep.
      if (tables.values.length === 0) return [];
      if (!tables.values.some(([found]) => found === table)) return null;
      return rowsOf(await file.attempt(connection => connection.run(`SELECT * FROM ${table}`)));
    } finally {
      file.connection.close();
    }
  }

  async finish(name: string, isKept: boolean): Promise<void> {
    const { path } = this.find(name);
    this.needs.folder?.check();
    if (isKept && existsSync(path)) await keepDatabase(path, 'kept');
    await removeDatabase(path);
    // It goes with the last file.
    await rmdir(this.path).catch(() => {});
  }

  private find(name: string): { readonly path: string; readonly table: string } {
    const [, table] = nameForm.exec(name) ?? [];
    if (!table) throw new Error('An old database needs a plain name ending in .db');
    return { path: join(this.path, name), table };
  }
}
