import type { SqlValue, Statement } from '../../src/platform/sqlite.ts';
import type { SqlTable } from '../../src/platform/sqlite_rows.ts';

/** One open SQLite file. Every call has ended when it returns, and fails with an `SqlError`. */
export interface SqliteConnection {
  /** Whether something in the file could not be read. */
  readonly isDamaged: boolean;
  /** Whether the tables have changed, or only lie elsewhere in the file. */
  readonly hasNewTables: boolean;
  readonly isInTransaction: boolean;
  run(sql: string, values?: readonly SqlValue[]): SqlTable;
  /** All of them or none, also inside a transaction. */
  runTogether(statements: readonly Statement[]): SqlTable[];
  commit(): void;
  close(): void;
}

/**
 * All who have a file open share its connection and its queue. With a connection each, one would hold the file's
 * lock in a transaction while the other waits for it.
 */
export interface SharedFile {
  users: number;
  readonly connection: SqliteConnection;
  readonly queue: { run<T>(job: () => T | Promise<T>): Promise<T> };
  /**
   * Reads the version. This comes before anything else is asked of the file, which may have been damaged since it was
   * last open.
   */
  readVersion(newest: number): Promise<number>;
  /** A call that fails has changed nothing. It is made again when the reason is one that passes or can be mended. */
  attempt<T>(call: (connection: SqliteConnection) => T): Promise<T>;
  /** Waits for another program to let go of the file, and holds up nothing else meanwhile. */
  whenFree<T>(call: () => T): Promise<T>;
  /** Keeps what is needed to mend the file another time. Without it the file works all the same. */
  keepPlan(): Promise<void>;
  /** Mends the file. Gives false when it has to stay as it is. */
  mend(): Promise<boolean>;
}
