import { closeSync, mkdirSync, openSync } from 'node:fs';
import { dirname } from 'node:path';
import Sqlite from 'better-sqlite3';
import { type Database, type Sql, type SqlValue, TakenError } from './sql.ts';

export class SqliteDatabase implements Database {
  private readonly sqlite: Sqlite.Database;
  /** There is one connection, so nobody may step into another's transaction. */
  private last: Promise<unknown> = Promise.resolve();

  constructor(path: string) {
    mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
    // What SQLite makes beside the file gets the same rights.
    closeSync(openSync(path, 'a', 0o600));
    this.sqlite = new Sqlite(path);
    // A second service would know nothing of the codes and streams of the first.
    this.sqlite.pragma('locking_mode = EXCLUSIVE');
    this.sqlite.pragma('journal_mode = WAL');
    this.sqlite.pragma('synchronous = FULL');
    this.sqlite.pragma('foreign_keys = ON');
    this.sqlite.pragma('secure_delete = ON');
  }

  run<Row>(sql: string, ...values: readonly SqlValue[]): Promise<readonly Row[]> {
    return this.inTurn(() => this.execute<Row>(sql, values));
  }

  transaction<T>(work: (sql: Sql) => Promise<T>): Promise<T> {
    return this.inTurn(async () => {
      this.sqlite.exec('BEGIN IMMEDIATE');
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

  close(): Promise<void> {
    return this.inTurn(() => {
      this.sqlite.close();
    });
  }

  private inTurn<T>(work: () => T | Promise<T>): Promise<T> {
    const result = this.last.then(work);
    this.last = result.catch(() => {});
    return result;
  }

  private execute<Row>(sql: string, values: readonly SqlValue[]): readonly Row[] {
    try {
      const statement = this.sqlite.prepare<SqlValue[], Row>(sql);
      if (statement.reader) return statement.all(...values);
      statement.run(...values);
      return [];
    } catch (error) {
      const isTaken = error instanceof Sqlite.SqliteError && error.code === 'SQLITE_CONSTRAINT_UNIQUE';
      throw isTaken ? new TakenError() : error;
    }
  }
}
