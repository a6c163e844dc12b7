/*
 * Runs SQL on one database of the pool and gives back its rows, all without waiting. `run` opens
 * the file if need be, reuses the prepared statement of the same text and reads it to the end;
 * `runTogether` makes several runs succeed or fail as one. Errors of the library get a kind on the
 * way out, and damage also sets `isDamaged`, which `close` leaves as it is.
 */
import type { Database, PreparedStatement } from '@sqlite.org/sqlite-wasm';
import type { SqliteConnection } from '../../../device/databases/shared_file.ts';
import { SqlError, type SqlErrorKind, type SqlValue, type Statement } from '../../../src/platform/sqlite.ts';
import type { SqlTable } from '../../../src/platform/sqlite_rows.ts';
import type { OpfsPool } from './opfs_pool.ts';

/** Kinds of errors by the code of SQLite. The browser's storage has failures of its own, and as a rule it is full. */
const kinds: Readonly<Record<number, SqlErrorKind>> = {
  5: 'busy',
  8: 'readonly',
  10: 'full',
  11: 'damaged',
  13: 'full',
  19: 'constraint',
  26: 'damaged',
};

const changesTables = /^\s*(CREATE|ALTER|DROP|VACUUM)\b/i;

/** A connection that opens its file with the first call, also after it was closed for a while. */
export class PoolConnection implements SqliteConnection {
  isDamaged = false;
  /**
   * Set once a statement that matches `changesTables` has run. A rollback leaves it set; `close`
   * clears it.
   */
  hasNewTables = false;
  private database: Database | null = null;
  private readonly prepared = new Map<string, PreparedStatement>();

  constructor(
    private readonly pool: OpfsPool,
    private readonly name: string,
  ) {}

  /**
   * SQLite switches autocommit off while a transaction is open, hence the 0. Asking does not open
   * a closed file.
   */
  get isInTransaction(): boolean {
    const pointer = this.database?.pointer;
    return pointer !== undefined && this.pool.library.capi.sqlite3_get_autocommit(pointer) === 0;
  }

  run(sql: string, values: readonly SqlValue[] = []): SqlTable {
    return this.noteDamage(() => {
      const database = this.open();
      const statement = this.prepare(database, sql);
      try {
        if (values.length > 0) statement.bind([...values]);
        const table = this.tableOf(database, statement);
        if (changesTables.test(sql)) this.hasNewTables = true;
        return table;
      } finally {
        // The statement is kept for the next run of this text, so it is reset also after a
        // failure, and its values are cleared.
        statement.resetNoThrow(true);
      }
    });
  }

  runTogether(statements: readonly Statement[]): SqlTable[] {
    // SQLite refuses BEGIN inside a transaction. There a savepoint undoes only these statements,
    // and the outer transaction goes on.
    const [begin, commit, rollBack] = this.isInTransaction
      ? ['SAVEPOINT together', 'RELEASE together', 'ROLLBACK TO together']
      : ['BEGIN IMMEDIATE', 'COMMIT', 'ROLLBACK'];
    this.run(begin);
    try {
      const tables = statements.map(({ sql, values }) => this.run(sql, values));
      this.run(commit);
      return tables;
    } catch (error) {
      // SQLite itself ends a transaction after some failures.
      if (this.isInTransaction) this.run(rollBack);
      throw error;
    }
  }

  commit(): void {
    this.run('COMMIT');
  }

  close(): void {
    this.hasNewTables = false;
    // Statements belong to the connection that prepared them: one left in the map would be used
    // with the next database.
    for (const statement of this.prepared.values()) statement.finalize();
    this.prepared.clear();
    this.database?.close();
    this.database = null;
  }

  private noteDamage<T>(work: () => T): T {
    try {
      return withSqlErrors(work);
    } catch (error) {
      if (error instanceof SqlError && error.kind === 'damaged') this.isDamaged = true;
      throw error;
    }
  }

  private open(): Database {
    if (this.database) return this.database;
    const database = this.pool.openDatabase(this.name);
    try {
      // These settings last only as long as the connection, so each opening repeats them.
      database.exec(
        'PRAGMA locking_mode = EXCLUSIVE; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON; PRAGMA temp_store = MEMORY; PRAGMA secure_delete = ON',
      );
    } catch (error) {
      // A damaged file that stayed open would keep all the others from being given back.
      database.close();
      throw error;
    }
    this.database = database;
    return database;
  }

  private prepare(database: Database, sql: string): PreparedStatement {
    let statement = this.prepared.get(sql);
    if (!statement) {
      statement = database.prepare(sql);
      this.prepared.set(sql, statement);
    }
    return statement;
  }

  private tableOf(database: Database, statement: PreparedStatement): SqlTable {
    const { capi } = this.pool.library;
    const columns = statement.columnCount > 0 ? statement.getColumnNames([]) : [];
    const values: SqlValue[][] = [];
    while (statement.step()) values.push(statement.get([]) as SqlValue[]);
    // SQLite remembers the counts of the last write, so a statement that only reads gives 0
    // instead of those.
    if (!statement.pointer || capi.sqlite3_stmt_readonly(statement.pointer)) {
      return { columns, values, changedRows: 0, newRowId: 0 };
    }
    const changedRows = Number(database.changes());
    const newRowId =
      database.pointer && changedRows > 0 ? capi.sqlite3_last_insert_rowid(database.pointer) : 0;
    return { columns, values, changedRows, newRowId: Number(newRowId) };
  }
}

export function withSqlErrors<T>(work: () => T): T {
  try {
    return work();
  } catch (error) {
    if (error instanceof SqlError || !(error instanceof Error)) throw error;
    const code = 'resultCode' in error ? Number(error.resultCode) : 0;
    // The low byte of an extended code is the plain one: 2067 & 0xff is 19, a 'constraint'. An
    // error without a code counts as 0, which gives 'other'.
    throw new SqlError(kinds[code & 0xff] ?? 'other', error.message);
  }
}
