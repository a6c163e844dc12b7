import { access, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { type DatabaseSchema, type Databases, SqlError } from '../../src/platform/sqlite.ts';
import { SharedFile, SqliteDatabase } from './sqlite_database.ts';

/** The databases of one folder, a file each. */
export class SqliteDatabases implements Databases {
  private readonly files = new Map<string, SharedFile>();

  constructor(private readonly folder: string) {}

  async open(name: string, schema: DatabaseSchema): Promise<SqliteDatabase> {
    const file = this.files.get(name) ?? new SharedFile(this.pathOf(name));
    this.files.set(name, file);
    file.users++;
    const database = new SqliteDatabase(file, () => this.leave(name, file));
    try {
      await database.upgrade(schema);
    } catch (error) {
      await database.close();
      throw error;
    }
    return database;
  }

  async remove(name: string): Promise<void> {
    const path = this.pathOf(name);
    if (this.files.has(name)) throw new SqlError('other', `${name} is open`);
    // The file first: SQLite ignores what belongs to a file that is gone.
    for (const ending of ['', '-wal', '-shm']) await rm(path + ending, { force: true });
  }

  exists(name: string): Promise<boolean> {
    return access(this.pathOf(name)).then(
      () => true,
      () => false,
    );
  }

  /** For the end of the process: takes back what is still in a transaction. */
  closeAll(): void {
    for (const file of this.files.values()) file.connection.close();
    this.files.clear();
  }

  private leave(name: string, file: SharedFile): void {
    file.users--;
    if (file.users > 0) return;
    file.connection.close();
    this.files.delete(name);
  }

  /** Only plain names, which reach no other folder and no other file of the app. */
  private pathOf(name: string): string {
    if (!/^[\w-]+\.db$/.test(name))
      throw new SqlError('other', 'A database needs a plain name ending in .db');
    return join(this.folder, name);
  }
}
