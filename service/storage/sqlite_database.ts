import { closeSync, mkdirSync, openSync, rmSync } from 'node:fs';
import { dirname } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import Sqlite from 'better-sqlite3';
import { SerialQueue } from '../../src/base/async/serial_queue.ts';
import { type Database, isAskedOften, type Sql, type SqlValue, TakenError } from './sql.ts';

interface SqliteOptions {
  /** Closed together with the database. */
  readonly lock?: SqliteLock;
  /** Whether to read only, beside a service that goes on writing. */
  readonly isReadOnly?: boolean;
}

/** How much is given back at a time: 4 MB. */
const pagesAtOnce = 1000;
const pauseMs = 20;

export class SqliteDatabase implements Database {
  /** No other process uses the file: a second service would know nothing of the streams of the first. */
  readonly others = { tell() {}, listen() {} };
  private readonly sqlite: Sqlite.Database;
  /** There is one connection, so nobody may step into another's transaction. */
  private readonly queue = new SerialQueue();
  private readonly statements = new Map<string, Sqlite.Statement<SqlValue[]>>();

  constructor(
    path: string,
    private readonly options: SqliteOptions = {},
  ) {
    const { isReadOnly = false } = options;
    // What SQLite makes beside the file gets the same rights.
    if (!isReadOnly) closeSync(openSync(path, 'a', 0o600));
    this.sqlite = new Sqlite(path, { readonly: isReadOnly });
    if (isReadOnly) return;
    // Only a new file takes this setting, before anything else.
    this.sqlite.pragma('auto_vacuum = INCREMENTAL');
    this.sqlite.pragma('journal_mode = WAL');
    this.sqlite.pragma('synchronous = FULL');
    this.sqlite.pragma('foreign_keys = ON');
    this.sqlite.pragma('secure_delete = ON');
  }

  run<Row>(sql: string, ...values: readonly SqlValue[]): Promise<readonly Row[]> {
    return this.queue.run(() => this.execute<Row>(sql, values));
  }

  transaction<T>(work: (sql: Sql) => Promise<T>): Promise<T> {
    return this.queue.run(async () => {
      this.sqlite.exec(this.options.isReadOnly ? 'BEGIN' : 'BEGIN IMMEDIATE');
      try {
        const result = await work({ run: async (sql, ...values) => this.execute(sql, values) });
        this.sqlite.exec('COMMIT');
        return result;
      } catch (error) {
        if (this.sqlite.inTransaction) this.sqlite.exec('ROLLBACK');
        throw error;
      }
    });
  }

  async shrink(): Promise<void> {
    const free = () => Number(this.sqlite.pragma('freelist_count', { simple: true }));
    const step = () => {
      const before = free();
      this.sqlite.pragma(`incremental_vacuum(${pagesAtOnce})`);
      return free() < before;
    };
    while (await this.queue.run(step)) await pause(pauseMs);
  }

  close(): Promise<void> {
    return this.queue.run(() => {
      this.sqlite.close();
      this.options.lock?.close();
    });
  }

  private execute<Row>(sql: string, values: readonly SqlValue[]): readonly Row[] {
    try {
      const statement = this.statements.get(sql) ?? this.sqlite.prepare<SqlValue[]>(sql);
      if (isAskedOften(values)) this.statements.set(sql, statement);
      if (statement.reader) return statement.all(...values) as Row[];
      statement.run(...values);
      return [];
    } catch (error) {
      const isTaken = error instanceof Sqlite.SqliteError && error.code === 'SQLITE_CONSTRAINT_UNIQUE';
      throw isTaken ? new TakenError() : error;
    }
  }
}

/**
 * Removes a database with what a killed process has left beside it: SQLite would take that for a part of the next one.
 */
export function removeSqliteFile(path: string): void {
  for (const part of ['', '-wal', '-shm', '-journal']) rmSync(path + part, { force: true });
}

/**
 * A lock that one process holds, however that ends. It is a file of its own: others may read what it guards, such as
 * for a backup.
 */
export class SqliteLock {
  private readonly file: Sqlite.Database;

  constructor(path: string) {
    mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
    this.file = new Sqlite(`${path}.lock`, { timeout: 0 });
    try {
      this.file.exec('BEGIN EXCLUSIVE');
    } catch (error) {
      this.file.close();
      const isTaken = error instanceof Sqlite.SqliteError && error.code.startsWith('SQLITE_BUSY');
      throw isTaken
        ? new Error(`已有一个服务在使用这些数据 (a service is using this already): ${path}`)
        : error;
    }
  }

  close(): void {
    this.file.close();
  }
}
