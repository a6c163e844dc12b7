import { SerialQueue } from '../../src/base/async/serial_queue.ts';
import {
  type Database,
  type DatabaseSchema,
  SqlError,
  type SqlValue,
  type Statement,
} from '../../src/platform/sqlite.ts';
import { type SqlTable, TableRunner } from '../../src/platform/sqlite_rows.ts';
import { SqliteConnection } from './sqlite_connection.ts';

/**
 * All who have a file open share its connection and its queue. With a connection each, one would hold the file's
 * lock in a transaction while the other blocks the whole process waiting for it.
 */
export class SharedFile {
  readonly connection: SqliteConnection;
  readonly queue = new SerialQueue();
  users = 0;

  constructor(path: string) {
    this.connection = new SqliteConnection(path);
  }
}

export abstract class ConnectionRunner extends TableRunner {
  constructor(protected readonly connection: SqliteConnection) {
    super();
  }

  protected abstract run<T>(job: () => T | Promise<T>): Promise<T>;

  runTable(sql: string, values?: readonly SqlValue[]): Promise<SqlTable> {
    return this.run(() => this.connection.run(sql, values));
  }

  runTables(statements: readonly Statement[]): Promise<readonly SqlTable[]> {
    return this.run(() => this.connection.runTogether(statements));
  }
}

export class SqliteDatabase extends ConnectionRunner implements Database {
  private isClosed = false;

  constructor(
    private readonly file: SharedFile,
    private readonly leave: () => void,
  ) {
    super(file.connection);
  }

  transaction<T>(work: (runner: ConnectionRunner) => Promise<T>): Promise<T> {
    return this.run(() => runTransaction(this.connection, work));
  }

  /** Looks at the version before anything else, so that a file of a newer app stays as it is. */
  upgrade(schema: DatabaseSchema): Promise<void> {
    return this.run(async () => {
      const stored = Number(this.connection.run('PRAGMA user_version').values[0]?.[0]);
      if (stored > schema.version) {
        throw new SqlError('newer', `The file has version ${stored}, this app knows ${schema.version}`);
      }
      this.connection.run('PRAGMA journal_mode = WAL');
      // What was confirmed is on the disk, not only on its way there; macOS has a word of its own for that.
      this.connection.run('PRAGMA synchronous = FULL');
      this.connection.run('PRAGMA fullfsync = ON');
      this.connection.run('PRAGMA foreign_keys = ON');
      if (stored === schema.version) return;
      await runTransaction(this.connection, async runner => {
        await schema.upgrade(runner, stored);
        this.connection.run(`PRAGMA user_version = ${schema.version}`);
      });
    });
  }

  async close(): Promise<void> {
    if (this.isClosed) return;
    const left = this.run(this.leave);
    this.isClosed = true;
    await left;
  }

  protected run<T>(job: () => T | Promise<T>): Promise<T> {
    if (this.isClosed) return Promise.reject(new SqlError('closed', 'The database is closed'));
    return this.file.queue.run(job);
  }
}

/** Runs at once: the transaction has the connection to itself until it ends. */
class TransactionRunner extends ConnectionRunner {
  hasEnded = false;

  protected async run<T>(job: () => T | Promise<T>): Promise<T> {
    // SQLite itself ends it after some failures, and what came then would be stored alone.
    if (this.hasEnded || !this.connection.isInTransaction) {
      throw new SqlError('closed', 'The transaction has ended');
    }
    return job();
  }
}

async function runTransaction<T>(
  connection: SqliteConnection,
  work: (runner: ConnectionRunner) => Promise<T>,
): Promise<T> {
  const runner = new TransactionRunner(connection);
  connection.run('BEGIN IMMEDIATE');
  try {
    const result = await work(runner);
    connection.run('COMMIT');
    return result;
  } catch (error) {
    if (connection.isInTransaction) connection.run('ROLLBACK');
    throw error;
  } finally {
    runner.hasEnded = true;
  }
}
