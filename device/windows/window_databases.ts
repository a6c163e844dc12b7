import type { WindowCalls } from '../../src/platform/remote/host_calls.ts';
import { SqlError } from '../../src/platform/sqlite.ts';
import type { ConnectionRunner, SqliteDatabase } from '../databases/sqlite_database.ts';
import type { SqliteDatabases } from '../databases/sqlite_databases.ts';

interface OpenTransaction {
  commit(): void;
  rollBack(reason: SqlError): void;
  readonly ended: Promise<void>;
}

/** What the owner has open. All of it ends when the window vanishes or the role goes to another one. */
export class WindowDatabases {
  /** The open databases. One that could not be opened stays, to tell those who ask late the reason. */
  private readonly databases = new Map<number, Promise<SqliteDatabase>>();
  /** Runs the statements of each transaction. */
  private readonly runners = new Map<number, ConnectionRunner>();
  private readonly transactions = new Map<number, OpenTransaction>();
  private readonly released: Promise<never>;
  private giveUp: (reason: SqlError) => void = () => {};

  constructor(
    readonly files: SqliteDatabases,
    private readonly window: WindowCalls,
  ) {
    this.released = new Promise((_, reject) => {
      this.giveUp = reject;
    });
    this.released.catch(() => {});
  }

  async open(database: number, name: string, version: number, transaction: number): Promise<void> {
    const opening = this.files.open(name, {
      version,
      upgrade: (runner: ConnectionRunner, from) => {
        this.runners.set(transaction, runner);
        return Promise.race([this.window.upgradeDatabase(database, from), this.released]);
      },
    });
    this.databases.set(database, opening);
    try {
      await opening;
    } finally {
      this.runners.delete(transaction);
    }
  }

  async close(database: number): Promise<void> {
    const opening = this.databases.get(database);
    this.databases.delete(database);
    await (await opening)?.close();
  }

  /**
   * Runs work on a database or in a transaction. Waits for a database that is still being opened; `begin` and `close`
   * wait as long, so that all keep their order.
   */
  async run<T>(number: number, work: (runner: ConnectionRunner) => Promise<T>): Promise<T> {
    const runner = this.runners.get(number) ?? (await this.databases.get(number));
    if (!runner) throw new SqlError('closed', 'The database is closed, or the transaction has ended');
    return work(runner);
  }

  async begin(database: number, transaction: number): Promise<void> {
    const file = await this.databases.get(database);
    if (!file) throw new SqlError('closed', 'The database is closed');
    await new Promise<void>((begun, failed) => {
      const ended = file.transaction(runner => {
        this.runners.set(transaction, runner);
        const decision = new Promise<void>((commit, rollBack) => {
          this.transactions.set(transaction, { commit, rollBack, ended });
        });
        begun();
        return Promise.race([decision, this.released]);
      });
      ended.catch(failed).finally(() => {
        this.runners.delete(transaction);
        this.transactions.delete(transaction);
      });
    });
  }

  async end(transaction: number, isCommit: boolean): Promise<void> {
    const open = this.transactions.get(transaction);
    if (!open) throw new SqlError('closed', 'The transaction has ended');
    if (isCommit) open.commit();
    else open.rollBack(new SqlError('closed', 'The transaction was taken back'));
    await open.ended;
  }

  /** Takes back what is in a transaction, and closes all files. */
  async release(): Promise<void> {
    this.giveUp(new SqlError('closed', 'The window works on the databases no more'));
    const open = [...this.databases.keys()];
    await Promise.allSettled(open.map(database => this.close(database)));
  }
}
