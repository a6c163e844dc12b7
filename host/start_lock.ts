import { utimesSync } from 'node:fs';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { claimFile } from './device/disk.ts';
import { type HeldFile, HeldLock } from './device/held_file.ts';

/**
 * Gives a data folder to one host at a time. The lock is a transaction: the system ends it with the process, however
 * that goes.
 */
export class StartLock {
  private constructor(
    private readonly lock: Sqlite.Database,
    /** The locked file. Once it is gone, another host may come in, and nothing may be saved from here. */
    readonly file: HeldFile,
  ) {}

  /** Takes the lock. Null while another host has the folder. */
  static take(dataFolder: string): StartLock | null {
    const path = join(dataFolder, 'host.lock');
    claimFile(path);
    const lock = new Sqlite(path, { timeout: 0 });
    try {
      // Also a full disk has room for a lock that writes nothing.
      lock.pragma('journal_mode = MEMORY');
      lock.exec('BEGIN EXCLUSIVE');
      // By the time of the file, a copy that is written over it later is noticed.
      const now = Date.now() / 1_000;
      utimesSync(path, now, now);
      return new StartLock(lock, new HeldLock(path));
    } catch (error) {
      lock.close();
      if (error instanceof Sqlite.SqliteError && error.code === 'SQLITE_BUSY') return null;
      throw error;
    }
  }

  release(): void {
    this.lock.close();
  }
}
