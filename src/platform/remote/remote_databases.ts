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
import { UnreadData } from '../unread_data.ts';
import type { HostCalls } from './host_calls.ts';
import type { HostConnection } from './host_connection.ts';

/** A file that the host has open for this window, or is opening; calls for it wait at the host. */
interface FileAtHost {
  readonly number: number;
  readonly opened: Promise<void>;
}

interface Opening {
  readonly schema: DatabaseSchema;
  /** The number of the transaction in which an older file is upgraded. */
  readonly transaction: number;
}

export class RemoteDatabases implements Databases {
  readonly repairs = new ValueNotifier<readonly DatabaseRepair[]>([]);
  readonly unread = new UnreadData();
  readonly host: HostCalls;
  /** Rises whenever the host has closed all files of this window. */
  closings = 0;
  private readonly opening = new Map<number, Opening>();
  private numbers = 0;

  constructor(connection: HostConnection, roleChanges: Listenable) {
    this.host = connection.calls(() => new SqlError('closed', 'The connection to the database broke off'));
    for (const source of [connection.breaks, roleChanges]) source.listen(() => this.closings++);
  }

  async open(name: string, schema: DatabaseSchema): Promise<Database> {
    const database = new RemoteDatabase(this, name, schema);
    await database.fileAtHost().opened;
    return database;
  }

  openWhenUsed(name: string, schema: DatabaseSchema): Database {
    return new RemoteDatabase(this, name, schema);
  }

  remove(name: string): Promise<void> {
    return this.host.removeDatabase(name);
  }

  exists(name: string): Promise<boolean> {
    return this.host.databaseExists(name);
  }

  vacuum(): Promise<void> {
    return this.host.vacuumDatabases();
  }

  newNumber(): number {
    return ++this.numbers;
  }

  openAtHost(name: string, schema: DatabaseSchema): FileAtHost {
    const [number, transaction] = [this.newNumber(), this.newNumber()];
    this.opening.set(number, { schema, transaction });
    const opened = this.host
      .openDatabase(number, name, schema.version, transaction)
      .finally(() => this.opening.delete(number));
    return { number, opened };
  }

  /** Upgrades a file of an older version. The host calls it while it opens the file. */
  async upgrade(number: number, from: number): Promise<void> {
    const opening = this.opening.get(number);
    if (!opening) throw new SqlError('closed', 'The database is not being opened');
    await opening.schema.upgrade(new RemoteTransaction(this.host, opening.transaction), from);
  }
}

abstract class RemoteRunner extends TableRunner {
  constructor(protected readonly host: HostCalls) {
    super();
  }

  /** The number by which the host knows this database or transaction. */
  abstract number(): number;

  async runTable(sql: string, values?: readonly SqlValue[]): Promise<SqlTable> {
    return this.host.runStatement(this.number(), sql, values);
  }

  async runTables(statements: readonly Statement[]): Promise<readonly SqlTable[]> {
    return this.host.runStatements(this.number(), statements);
  }
}

class RemoteTransaction extends RemoteRunner {
  constructor(
    host: HostCalls,
    private readonly given: number,
  ) {
    super(host);
  }

  number(): number {
    return this.given;
  }
}

class RemoteDatabase extends RemoteRunner implements Database {
  private file: FileAtHost | null = null;
  private closingsBefore = 0;
  private isClosed = false;

  constructor(
    private readonly databases: RemoteDatabases,
    private readonly name: string,
    private readonly schema: DatabaseSchema,
  ) {
    super(databases.host);
  }

  /** The file at the host. When the host has closed it, or could not open it, it is opened again. */
  fileAtHost(): FileAtHost {
    if (this.isClosed) throw new SqlError('closed', 'The database is closed');
    if (this.file && this.closingsBefore === this.databases.closings) return this.file;
    const file = this.databases.openAtHost(this.name, this.schema);
    file.opened.catch(() => {
      if (this.file === file) this.file = null;
    });
    this.closingsBefore = this.databases.closings;
    this.file = file;
    return file;
  }

  number(): number {
    return this.fileAtHost().number;
  }

  async transaction<T>(work: (runner: SqlRunner) => Promise<T>): Promise<T> {
    const transaction = this.databases.newNumber();
    await this.host.beginTransaction(this.number(), transaction);
    let result: T;
    try {
      result = await work(new RemoteTransaction(this.host, transaction));
    } catch (error) {
      // A failure needs no care: a transaction ends with its connection.
      await this.host.endTransaction(transaction, false).catch(() => {});
      throw error;
    }
    await this.host.endTransaction(transaction, true);
    return result;
  }

  async close(): Promise<void> {
    if (this.isClosed) return;
    this.isClosed = true;
    if (this.file && this.closingsBefore === this.databases.closings) {
      await this.host.closeDatabase(this.file.number);
    }
  }
}
