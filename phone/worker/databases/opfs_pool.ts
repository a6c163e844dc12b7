import type { Database, SAHPoolUtil, Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import { SerialQueue } from '../../../src/base/async/serial_queue.ts';

/** How often to try, every 20 ms: a tab that has just been closed may still hold the files. */
const mostTries = 100;

/** The files of all databases. One tab can have them open, and has all of them then. */
export class OpfsPool {
  private sqlite: Sqlite3Static | null = null;
  private files: SAHPoolUtil | null = null;
  private readonly names = new Set<string>();
  private readonly growth = new SerialQueue();

  constructor(
    private readonly directory: string,
    private readonly loading: Promise<Sqlite3Static>,
  ) {}

  get library(): Sqlite3Static {
    if (!this.sqlite) throw new Error('SQLite is not loaded');
    return this.sqlite;
  }

  async open(): Promise<void> {
    this.sqlite ??= await this.loading;
    for (let tries = 1; ; tries++) {
      try {
        this.files = this.files ? await this.files.unpauseVfs() : await this.install(this.sqlite);
        return;
      } catch (error) {
        const isHeld = error instanceof DOMException && error.name === 'NoModificationAllowedError';
        if (!isHeld || tries === mostTries) throw error;
      }
      await new Promise(resolve => setTimeout(resolve, 20));
    }
  }

  /** Gives the files back. All databases must be closed by then. */
  close(): void {
    this.files?.pauseVfs();
  }

  openDatabase(name: string): Database {
    if (!this.files) throw new Error('The files are not open');
    return new this.files.OpfsSAHPoolDb(`/${name}`);
  }

  /**
   * Makes files for a database, as SQLite itself can only take files that are there: one for each database, and one for
   * its journal.
   */
  makeRoomFor(name: string): Promise<void> {
    this.names.add(`/${name}`);
    return this.growth.run(async () => {
      const stored = this.files?.getFileNames().filter(path => path.endsWith('.db'));
      await this.files?.reserveMinimumCapacity(2 * new Set([...this.names, ...(stored ?? [])]).size);
    });
  }

  /** Reads a whole file, which nobody may have open. */
  read(name: string): Uint8Array {
    if (!this.files) throw new Error('The files are not open');
    return this.files.exportFile(`/${name}`);
  }

  async write(name: string, bytes: Uint8Array): Promise<void> {
    await this.files?.importDb(`/${name}`, bytes);
  }

  has(name: string): boolean {
    return this.files?.getFileNames().includes(`/${name}`) === true;
  }

  remove(name: string): void {
    for (const ending of ['', '-journal', '-wal']) this.files?.unlink(`/${name}${ending}`);
  }

  private install(sqlite: Sqlite3Static): Promise<SAHPoolUtil> {
    const options = {
      directory: this.directory,
      // Else one failed opening would delete all files.
      preserveOnInitFailure: true,
      forceReinitIfPreviouslyFailed: true,
    };
    skipTrial();
    return sqlite.installOpfsSAHPoolVfs(options);
  }
}

/**
 * SQLite first makes a file only to see whether browsers of 2022 can close it. Where there is no room left that fails, and
 * nothing could be read. So it is given a folder that does nothing, once.
 */
function skipTrial(): void {
  const trial = {
    getFileHandle: async () => ({ createSyncAccessHandle: async () => ({ close() {} }) }),
    removeEntry: async () => {},
  };
  Object.defineProperty(navigator.storage, 'getDirectory', {
    configurable: true,
    async value() {
      Reflect.deleteProperty(navigator.storage, 'getDirectory');
      return trial;
    },
  });
}
