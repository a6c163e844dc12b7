import { join } from 'node:path';
import Sqlite from 'better-sqlite3';

/** One host a data folder. The lock is a transaction: the system ends it with the process, however that goes. */
export class StartLock {
  private constructor(private readonly lock: Sqlite.Database) {}

  /** Null while another host has the folder. */
  static take(dataFolder: string): StartLock | null {
    const lock = new Sqlite(join(dataFolder, 'host.lock'), { timeout: 0 });
    try {
      lock.exec('BEGIN EXCLUSIVE');
      return new StartLock(lock);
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
