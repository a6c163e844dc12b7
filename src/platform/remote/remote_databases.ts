import { StartOnce } from '../../base/async/start_once.ts';
import { type Listenable, ValueNotifier } from '../../base/change/change_notifier.ts';
import {
  type Database,
  type DatabaseRepair,
  type DatabaseSchema,
  type Databases,
  SqlError,
  type SqlRunner,
  type SqlValue,
  type Statement,
} from '../sqlite.ts';
import { type SqlTable, TableRunner } from '../sqlite_rows.ts';
import type { HostCalls } from './host_calls.ts';
import type { HostConnection } from './host_connection.ts';

export class RemoteDatabases implements Databases {
  readonly repairs = new ValueNotifier<readonly DatabaseRepair[]>([]);
  readonly host: HostCalls;
  /** Grows whenever the host has closed all that this window had open. */
  closings = 0;
  private readonly opening = new Map<number, DatabaseSchema>();
  private numbers = 0;

  constructor(connection: HostConnection, roleChanges: Listenable) {
    this.host = connection.calls(() => new SqlError('closed', 'The connection to the database broke off'));
    for (const source of [connection.breaks, roleChanges]) source.listen(() => this.closings++);
  }

  async open(name: string, schema: DatabaseSchema): Promise<Database> {
    const database = new RemoteDatabase(this, name, schema);
    await database.number();
    return database;
  }

  remove(name: string): Promise<void> {
    return this.host.removeDatabase(name);
  }

  exists(name: string): Promise<boolean> {
    return this.host.databaseExists(name);
  }

  newNumber(): number {
    return ++this.numbers;
  }

  /** Gives the number under which the host now has the file open. */
  async openAtHost(name: string, schema: DatabaseSchema): Promise<number> {
    const number = this.newNumber();
    this.opening.set(number, schema);
    try {
      await this.host.openDatabase(number, name, schema.version);
      return number;
    } finally {
      this.opening.delete(number);
    }
  }

  /** The host asks for it while it opens a file of an older version. */
  async upgrade(number: number, from: number): Promise<void> {
    const schema = this.opening.get(number);
    if (!schema) throw new SqlError('closed', 'The database is not being opened');
    await schema.upgrade(new RemoteTransaction(this.host, number), from);
  }
}

abstract class RemoteRunner extends TableRunner {
  constructor(protected readonly host: HostCalls) {
    super();
  }

  /** What the host knows the runner by. */
  abstract number(): Promise<number>;

  async runTable(sql: string, values?: readonly SqlValue[]): Promise<SqlTable> {
    return this.host.runStatement(await this.number(), sql, values);
  }

  async runTables(statements: readonly Statement[]): Promise<readonly SqlTable[]> {
    return this.host.runStatements(await this.number(), statements);
  }
}

class RemoteTransaction extends RemoteRunner {
  constructor(
    host: HostCalls,
    private readonly given: number,
  ) {
    super(host);
  }

  async number(): Promise<number> {
    return this.given;
  }
}

class RemoteDatabase extends RemoteRunner implements Database {
  private opened: StartOnce<number>;
  private closingsBefore: number;
  private isClosed = false;

  constructor(
    private readonly databases: RemoteDatabases,
    private readonly name: string,
    private readonly schema: DatabaseSchema,
  ) {
    super(databases.host);
    this.opened = this.openLater();
    this.closingsBefore = databases.closings;
  }

  /** When the host has closed the file, whoever uses it next opens it again. */
  async number(): Promise<number> {
    if (this.isClosed) throw new SqlError('closed', 'The database is closed');
    if (this.closingsBefore !== this.databases.closings) {
      this.closingsBefore = this.databases.closings;
      this.opened = this.openLater();
    }
    return this.opened.run();
  }

  async transaction<T>(work: (runner: SqlRunner) => Promise<T>): Promise<T> {
    const transaction = this.databases.newNumber();
    await this.host.beginTransaction(await this.number(), transaction);
    let result: T;
    try {
      result = await work(new RemoteTransaction(this.host, transaction));
    } catch (error) {
      // Once the connection is gone, so is the transaction.
      await this.host.endTransaction(transaction, false).catch(() => {});
      throw error;
    }
    await this.host.endTransaction(transaction, true);
    return result;
  }

  async close(): Promise<void> {
    if (this.isClosed) return;
    const isOpen = this.closingsBefore === this.databases.closings;
    this.isClosed = true;
    if (isOpen) await this.host.closeDatabase(await this.opened.run());
  }

  private openLater(): StartOnce<number> {
    return new StartOnce(() => this.databases.openAtHost(this.name, this.schema));
  }
}
