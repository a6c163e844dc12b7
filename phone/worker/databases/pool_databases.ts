import type { SharedFile, SqliteConnection } from '../../../device/databases/shared_file.ts';
import { SqliteDatabases } from '../../../device/databases/sqlite_databases.ts';
import { SerialQueue } from '../../../src/base/async/serial_queue.ts';
import type { OpfsPool } from './opfs_pool.ts';
import { PoolConnection } from './pool_connection.ts';

/** Runs work while this tab has the files, which it may have to open first. */
type WithFiles = <T>(work: () => T | Promise<T>) => Promise<T>;

export class PoolDatabases extends SqliteDatabases {
  constructor(
    private readonly pool: OpfsPool,
    private readonly withFiles: WithFiles,
  ) {
    super();
  }

  /** Those who use them notice nothing: each opens again with the next call. */
  closeForNow(): void {
    for (const { connection } of this.files.values()) connection.close();
  }

  protected override openFile(name: string): SharedFile {
    return new PoolFile(this.pool, name, this.withFiles);
  }

  protected override removeFile(name: string): Promise<void> {
    return this.withFiles(() => this.pool.remove(name));
  }

  protected override hasFile(name: string): Promise<boolean> {
    return this.withFiles(() => this.pool.has(name));
  }
}

/** No other program reaches it, and the browser looks after its disk. */
class PoolFile implements SharedFile {
  users = 0;
  readonly connection: PoolConnection;
  private readonly jobs = new SerialQueue();
  readonly queue = {
    run: <T>(job: () => T | Promise<T>) => this.jobs.run(() => this.withFiles(job)),
  };

  constructor(
    private readonly pool: OpfsPool,
    private readonly name: string,
    private readonly withFiles: WithFiles,
  ) {
    this.connection = new PoolConnection(pool, name);
  }

  async readVersion(): Promise<number> {
    await this.pool.makeRoomFor(this.name);
    return Number(this.connection.run('PRAGMA user_version').values[0]?.[0]);
  }

  async attempt<T>(call: (connection: SqliteConnection) => T): Promise<T> {
    return call(this.connection);
  }

  async whenFree<T>(call: () => T): Promise<T> {
    return call();
  }

  async keepPlan(): Promise<void> {}

  async mend(): Promise<boolean> {
    return false;
  }
}
