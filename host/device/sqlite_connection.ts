import Sqlite from 'better-sqlite3';
import { SqlError, type SqlErrorKind, type SqlValue, type Statement } from '../../src/platform/sqlite.ts';
import type { SqlTable } from '../../src/platform/sqlite_rows.ts';

type Prepared = Sqlite.Statement<unknown[], SqlValue[]>;
type Change = Pick<SqlTable, 'changedRows' | 'newRowId'>;

/** Far more than the app has; lists of question marks of every length must not pile up. */
const mostPrepared = 500;

/** One open SQLite file. Every call has ended when it returns, and fails with an `SqlError`. */
export class SqliteConnection {
  private readonly sqlite: Sqlite.Database;
  private readonly prepared = new Map<string, Prepared>();

  constructor(path: string) {
    this.sqlite = withSqlErrors(() => new Sqlite(path));
  }

  get isInTransaction(): boolean {
    return this.sqlite.inTransaction;
  }

  run(sql: string, values: readonly SqlValue[] = []): SqlTable {
    return withSqlErrors(() => {
      if (!this.sqlite.open) throw new SqlError('closed', 'The database is closed');
      const prepared = this.prepare(sql);
      const bound = values.map(toBound);
      if (!prepared.reader) {
        const { changes, lastInsertRowid } = prepared.run(bound);
        return { columns: [], values: [], ...changeOf(changes, lastInsertRowid) };
      }
      const rows = prepared.all(bound);
      const columns = prepared.columns().map(column => column.name);
      return { columns, values: rows, ...(prepared.readonly ? changeOf(0, 0) : this.lastChange()) };
    });
  }

  /** All of them or none, also inside a transaction. */
  runTogether(statements: readonly Statement[]): SqlTable[] {
    const runAll = this.sqlite.transaction(() => statements.map(({ sql, values }) => this.run(sql, values)));
    return withSqlErrors(() => runAll.immediate());
  }

  close(): void {
    this.sqlite.close();
  }

  private prepare(sql: string): Prepared {
    let prepared = this.prepared.get(sql);
    if (!prepared) {
      if (this.prepared.size === mostPrepared) this.prepared.clear();
      prepared = this.sqlite.prepare<unknown[], SqlValue[]>(sql);
      if (prepared.reader) prepared.raw();
      this.prepared.set(sql, prepared);
    }
    return prepared;
  }

  /** For a change that gives rows back, which better-sqlite3 does not count. */
  private lastChange(): Change {
    const [counts] = this.prepare('SELECT changes(), last_insert_rowid()').all();
    return changeOf(Number(counts?.[0]), Number(counts?.[1]));
  }
}

/** SQLite keeps the row id of an older insert, which says nothing about a statement that changed nothing. */
function changeOf(changedRows: number, lastRowId: number | bigint): Change {
  return { changedRows, newRowId: changedRows > 0 ? Number(lastRowId) : 0 };
}

/** better-sqlite3 binds every number as a real one, which a text column would keep as "5.0". */
function toBound(value: SqlValue): SqlValue | bigint {
  return typeof value === 'number' && Number.isSafeInteger(value) ? BigInt(value) : value;
}

function withSqlErrors<T>(work: () => T): T {
  try {
    return work();
  } catch (error) {
    throw error instanceof Error && !(error instanceof SqlError)
      ? new SqlError(kindOf(error), error.message)
      : error;
  }
}

function kindOf(error: Error): SqlErrorKind {
  if (!(error instanceof Sqlite.SqliteError)) return 'other';
  const [, family] = error.code.split('_');
  switch (family) {
    case 'CONSTRAINT':
      return 'constraint';
    case 'CORRUPT':
    case 'NOTADB':
      return 'damaged';
    case 'FULL':
      return 'full';
    default:
      return 'other';
  }
}
