/*
 * Hands out databases by name and lets all users of one name share a single open file. Opening
 * finds or creates the shared file, counts the new user and then upgrades the schema; when the
 * last user leaves, the connection closes and the name is free again. Removal is refused while the
 * name is in use. Repairs made to any of the files are gathered in one list.
 */
import { access } from 'node:fs/promises';
import { join } from 'node:path';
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
import { SqliteDatabase } from './sqlite_database.ts';
import { type FileOptions, SharedFile } from './sqlite_file.ts';
import { removeDatabase } from './sqlite_mending.ts';

/** The databases of one folder, a file each. */
export class SqliteDatabases implements Databases {
  readonly repairs = new ValueNotifier<readonly DatabaseRepair[]>([]);
  readonly unread = new UnreadData();
  private readonly files = new Map<string, SharedFile>();

  constructor(
    private readonly folder: string,
    private readonly options: Partial<Pick<FileOptions, 'folder' | 'patience'>> = {},
  ) {}

  async open(name: string, schema: DatabaseSchema): Promise<SqliteDatabase> {
    const file = this.files.get(name) ?? this.openFile(name);
    // Entry and count are set before the first await, so two overlapping calls for one name share
    // the file.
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
    const path = this.pathOf(name);
    if (this.files.has(name)) throw new SqlError('other', `${name} is open`);
    await removeDatabase(path);
  }

  exists(name: string): Promise<boolean> {
    return access(this.pathOf(name)).then(
      () => true,
      () => false,
    );
  }

  /** Other files of the app may have been damaged too. */
  addRepair(repair: DatabaseRepair): void {
    // A new array leaves lists that were handed out earlier unchanged.
    this.repairs.value = [...this.repairs.value, repair];
  }

  /** For the end of the process: takes back what is still in a transaction. */
  closeAll(): void {
    for (const file of this.files.values()) file.connection.close();
    this.files.clear();
  }

  private openFile(name: string): SharedFile {
    // The caller's options may replace this patience, but not the repair callback, which comes
    // after them.
    return new SharedFile(this.pathOf(name), {
      patience: 10_000,
      ...this.options,
      repaired: repair => this.addRepair(repair),
    });
  }

  private leave(name: string, file: SharedFile): void {
    file.users--;
    // With two users, the first to leave brings the count to 1 and the connection stays open; the
    // second brings it to 0.
    if (file.users > 0) return;
    file.connection.close();
    this.files.delete(name);
  }

  /** Only plain names, which reach no other folder and no other file of the app. */
  private pathOf(name: string): string {
    // "notes.db" passes, while "../notes.db" and "notes.db.plan" throw.
    if (!/^[\w-]+\.db$/.test(name))
      throw new SqlError('other', 'A database needs a plain name ending in .db');
    return join(this.folder, name);
  }
}
