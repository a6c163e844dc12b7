import { ValueNotifier } from '../../src/base/change/change_notifier.ts';
import { DatabaseWhenUsed } from '../../src/platform/database_when_used.ts';
import {
  type Database,
  type DatabaseRepair,
  type DatabaseSchema,
  type Databases,
  SqlError,
} from '../../src/platform/sqlite.ts';
import { UnreadData } from '../../src/platform/unread_data.ts';
import type { SharedFile } from './shared_file.ts';
import { SqliteDatabase } from './sqlite_database.ts';

/** The databases of one folder, a file each. Where the files lie is left to the class that extends it. */
export abstract class SqliteDatabases implements Databases {
  readonly repairs = new ValueNotifier<readonly DatabaseRepair[]>([]);
  readonly unread = new UnreadData();
  protected readonly files = new Map<string, SharedFile>();

  async open(name: string, schema: DatabaseSchema): Promise<SqliteDatabase> {
    const file = this.files.get(name) ?? this.openFile(checkName(name));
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

  openWhenUsed(name: string, schema: DatabaseSchema): Database {
    return new DatabaseWhenUsed(() => this.open(name, schema));
  }

  async remove(name: string): Promise<void> {
    if (this.files.has(name)) throw new SqlError('other', `${name} is open`);
    await this.removeFile(checkName(name));
  }

  async exists(name: string): Promise<boolean> {
    return this.hasFile(checkName(name));
  }

  async vacuum(): Promise<void> {
    for (const file of [...this.files.values()]) {
      await file.queue.run(async () => {
        await file.attempt(connection => connection.run('VACUUM'));
        // What was written last lies beside the file.
        await file.attempt(connection => connection.run('PRAGMA wal_checkpoint(TRUNCATE)'));
        await file.keepPlan();
      });
    }
  }

  /** Notes a mended file, which may also be another one of the app. */
  addRepair(repair: DatabaseRepair): void {
    this.repairs.value = [...this.repairs.value, repair];
  }

  /** Closes all files at the end of the process, and takes back what is still in a transaction. */
  closeAll(): void {
    for (const file of this.files.values()) file.connection.close();
    this.files.clear();
  }

  protected abstract openFile(name: string): SharedFile;
  protected abstract removeFile(name: string): Promise<void>;
  protected abstract hasFile(name: string): Promise<boolean>;

  private leave(name: string, file: SharedFile): void {
    file.users--;
    if (file.users > 0) return;
    file.connection.close();
    this.files.delete(name);
  }
}

/** Only plain names, which reach no other folder and no other file of the app. */
function checkName(name: string): string {
  if (!/^[\w-]+\.db$/.test(name)) throw new SqlError('other', 'A database needs a plain name ending in .db');
  return name;
}
