import { runWithReopen } from '../../src/platform/run_with_reopen.ts';
import {
  type Database,
  type DatabaseSchema,
  SqlError,
  type SqlValue,
  type Statement,
} from '../../src/platform/sqlite.ts';
import { type SqlTable, TableRunner, withSharedColumns } from '../../src/platform/sqlite_rows.ts';
import type { SharedFile, SqliteConnection } from './shared_file.ts';

/** All that the app asks of a database. Anything else could reach other files, or end a transaction of the host. */
const allowed = [
  /^\s*(SELECT|WITH|INSERT|REPLACE|UPDATE|DELETE|CREATE|ALTER|DROP)\b/i,
  /^\s*VACUUM\s*$/i,
  /^\s*PRAGMA\s+(integrity_check|table_info\s*\(\s*\w+\s*\))\s*$/i,
];

export abstract class ConnectionRunner extends TableRunner {
  protected abstract run<T>(call: (connection: SqliteConnection) => T): Promise<T>;

  async runTable(sql: string, values?: readonly SqlValue[]): Promise<SqlTable> {
    checkStatement(sql);
    return this.run(connection => withSharedColumns(connection.run(sql, values)));
  }

  async runTables(statements: readonly Statement[]): Promise<readonly SqlTable[]> {
    for (const { sql } of statements) checkStatement(sql);
    return this.run(connection => connection.runTogether(statements).map(withSharedColumns));
  }
}

function checkStatement(sql: string): void {
  if (!allowed.some(pattern => pattern.test(sql))) {
    throw new SqlError('other', 'Not a statement that a database of the app takes');
  }
}

export class SqliteDatabase extends ConnectionRunner implements Database {
  private isClosed = false;

  constructor(
    private readonly file: SharedFile,
    private readonly leave: () => void,
  ) {
    super();
  }

  transaction<T>(work: (runner: ConnectionRunner) => Promise<T>): Promise<T> {
    return this.enqueue(() => runTransaction(this.file, work));
  }

  /**
   * Brings the file to the version of the schema. Does so once more when it turned out to be damaged, and was mended.
   */
  upgrade(schema: DatabaseSchema): Promise<void> {
    return this.enqueue(() => runWithReopen(() => upgradeFile(this.file, schema)));
  }

  async close(): Promise<void> {
    if (this.isClosed) return;
    const left = this.enqueue(this.leave);
    this.isClosed = true;
    await left;
  }

  protected run<T>(call: (connection: SqliteConnection) => T): Promise<T> {
    return this.enqueue(() => this.file.attempt(call));
  }

  private enqueue<T>(job: () => T | Promise<T>): Promise<T> {
    if (this.isClosed) return Promise.reject(new SqlError('closed', 'The database is closed'));
    return this.file.queue.run(async () => {
      const result = await job();
      if (this.file.connection.hasNewTables) await this.file.keepPlan();
      return result;
    });
  }
}

/** Runs statements at once: the transaction has the connection to itself until it ends. */
class TransactionRunner extends ConnectionRunner {
  hasEnded = false;

  constructor(private readonly connection: SqliteConnection) {
    super();
  }

  protected async run<T>(call: (connection: SqliteConnection) => T): Promise<T> {
    // SQLite itself ends a transaction after some failures, and what came then would be stored alone.
    if (this.hasEnded || !this.connection.isInTransaction) {
      throw new SqlError('closed', 'The transaction has ended');
    }
    try {
      return call(this.connection);
    } catch (error) {
      throw this.connection.isDamaged ? metDamage() : error;
    }
  }
}

/** Looks at the version before anything else, so that a file of a newer app stays as it is. */
async function upgradeFile(file: SharedFile, schema: DatabaseSchema): Promise<void> {
  const stored = await file.readVersion(schema.version);
  if (stored > schema.version) {
    throw new SqlError('newer', `The file has version ${stored}, this app knows ${schema.version}`);
  }
  await file.attempt(connection => connection.run('PRAGMA journal_mode = WAL'));
  if (stored < schema.version) {
    await runTransaction(file, async (runner, connection) => {
      await schema.upgrade(runner, stored);
      connection.run(`PRAGMA user_version = ${schema.version}`);
    });
  }
  await file.keepPlan();
}

async function runTransaction<T>(
  file: SharedFile,
  work: (runner: ConnectionRunner, connection: SqliteConnection) => Promise<T>,
): Promise<T> {
  await file.attempt(connection => connection.run('BEGIN IMMEDIATE'));
  const { connection } = file;
  const runner = new TransactionRunner(connection);
  try {
    const result = await work(runner, connection);
    await file.whenFree(() => connection.commit());
    return result;
  } catch (error) {
    if (connection.isInTransaction) connection.run('ROLLBACK');
    if (connection.isDamaged && (await file.mend())) throw metDamage();
    throw error;
  } finally {
    runner.hasEnded = true;
  }
}

/** The error after which whoever does the work again finds the file mended. */
function metDamage(): SqlError {
  return new SqlError('closed', 'The file is damaged, which has ended the transaction');
}
