import { randomInt } from 'node:crypto';
import { basename } from 'node:path';
import Sqlite from 'better-sqlite3';
import type { SqliteConnection } from '../../device/databases/shared_file.ts';
import { SqlError, type SqlErrorKind, type SqlValue, type Statement } from '../../src/platform/sqlite.ts';
import type { SqlTable } from '../../src/platform/sqlite_rows.ts';
import { claimFile, closeToOthers } from './disk.ts';
import { type FileNeeds, HeldDatabase } from './held_file.ts';
import { SqliteHead } from './sqlite_head.ts';
import { isLogUnderWay, markLog, readSalts, removeMark, setStrangeLogAside } from './sqlite_log.ts';

type Prepared = Sqlite.Statement<unknown[], SqlValue[]>;
type Change = Pick<SqlTable, 'changedRows' | 'newRowId'>;

export interface ConnectionOptions extends FileNeeds {
  /** Whether other programs are kept from the file meanwhile. */
  readonly isAlone?: boolean;
}

const changesTables = /^\s*(CREATE|ALTER|DROP|VACUUM)\b/i;
const setsOptions = /^\s*PRAGMA\b/i;

/** Far more statements than the app has. Lists of question marks of every length must not pile up. */
const mostPrepared = 500;

/** A file on the disk, opened through better-sqlite3. */
export class FileConnection implements SqliteConnection {
  isDamaged = false;
  hasNewTables = false;
  readonly head: SqliteHead;
  private readonly sqlite: Sqlite.Database;
  private readonly file: HeldDatabase;
  /** Whether the file has a number of its own, by which a backup that is copied over it is noticed. */
  private isNumbered = false;
  private readonly prepared = new Map<string, Prepared>();

  constructor(
    private readonly path: string,
    private readonly options: ConnectionOptions = {},
  ) {
    [this.head, this.sqlite] = this.withSqlErrors(() => {
      options.folder?.check();
      claimFile(path);
      this.setStrangeLogAside();
      for (const ending of ['-wal', '-shm']) closeToOthers(path + ending);
      // SQLite itself would wait for another program's lock with all that this process does.
      return [new SqliteHead(path), new Sqlite(path, { timeout: 0 })];
    });
    this.file = new HeldDatabase(path);
  }

  get isInTransaction(): boolean {
    return this.sqlite.inTransaction;
  }

  /** Gives the version of the schema, and changes nothing in the file. To be called before anything else. */
  readVersion(): number {
    if (this.options.isAlone) this.run('PRAGMA locking_mode = EXCLUSIVE');
    // What was confirmed is on the disk, not only on its way there; macOS has a word of its own for that.
    this.run('PRAGMA synchronous = FULL');
    this.run('PRAGMA fullfsync = ON');
    // The log goes into the file only together with a new number.
    this.run('PRAGMA wal_autocheckpoint = 0');
    this.run('PRAGMA foreign_keys = ON');
    // Else what was deleted stays legible in the file.
    this.run('PRAGMA secure_delete = ON');
    // The schema is read too: damage may have taken it.
    const [row] = this.run(
      'SELECT user_version, (SELECT COUNT(sql) FROM sqlite_master) FROM pragma_user_version',
    ).values;
    return Number(row?.[0]);
  }

  run(sql: string, values: readonly SqlValue[] = []): SqlTable {
    return this.withSqlErrors(() => {
      if (!this.sqlite.open) throw new SqlError('closed', 'The database is closed');
      if (this.file.isOverwritten) this.file.check();
      const prepared = this.prepare(sql);
      const bound = values.map(toBound);
      if (!prepared.readonly) this.checkPlace();
      if (!prepared.readonly && !setsOptions.test(sql)) this.numberFile();
      const table = prepared.reader ? this.rowsOf(prepared, bound) : countsOf(prepared.run(bound));
      if (!prepared.readonly && !this.isInTransaction) this.checkPlace();
      if (changesTables.test(sql)) this.hasNewTables = true;
      return table;
    });
  }

  runTogether(statements: readonly Statement[]): SqlTable[] {
    const runAll = this.sqlite.transaction(() => statements.map(({ sql, values }) => this.run(sql, values)));
    return this.withSqlErrors(() => {
      this.checkPlace();
      this.numberFile();
      const tables = runAll.immediate();
      if (!this.isInTransaction) this.checkPlace();
      return tables;
    });
  }

  commit(): void {
    this.run('COMMIT');
    this.checkPlace();
  }

  close(): void {
    this.hasNewTables = false;
    // A frozen file is closed by the end of the process.
    if (!this.sqlite.open || this.file.isFrozen) return;
    // SQLite would now write its log into a copy that lies over the file, but not while somebody is reading that.
    const reader = this.file.isOverwritten ? openReader(this.path) : null;
    if (!this.file.isLost) this.emptyLog();
    this.sqlite.close();
    reader?.close();
    this.file.close();
  }

  /** Fails when the file is gone, as what went into it is lost. Asked before a change and before it is confirmed. */
  private checkPlace(): void {
    this.options.folder?.check();
    this.file.check();
  }

  private setStrangeLogAside(): void {
    const keptAs = setStrangeLogAside(this.path);
    if (!keptAs) return;
    const name = basename(this.path);
    console.error(
      `${name} 已换成另一个文件，原来的日志保留为 ${basename(keptAs)}。 (It was replaced; the log of the file before it is kept.)`,
    );
    this.options.repaired?.({ name, savedRows: null, keptAs: basename(keptAs) });
  }

  /**
   * Gives the file a new number before a change that begins a new log. Where another program is reading, the next
   * change tries it again.
   */
  private numberFile(): void {
    if (this.isInTransaction || (this.isNumbered && isLogUnderWay(this.path))) return;
    const number = this.writeLog();
    this.isNumbered = number !== null;
    if (number === null) return;
    // Something has to be in the log before it can be told from others.
    this.sqlite.pragma(`application_id = ${number}`);
    markLog(this.path, number);
  }

  /** Writes the log into the file, and gives the file's new number. Null where not all of it could be written. */
  private writeLog(): number | null {
    removeMark(this.path);
    const number = randomInt(1, 2 ** 31);
    this.file.expectNumber(number);
    this.sqlite.pragma(`application_id = ${number}`);
    return this.sqlite.pragma('wal_checkpoint(TRUNCATE)', { simple: true }) ? null : number;
  }

  private emptyLog(): void {
    try {
      if (this.isInTransaction) this.sqlite.exec('ROLLBACK');
      if (this.isNumbered || readSalts(this.path)) this.writeLog();
    } catch (error) {
      // The next start reads the log.
      console.error('[FileConnection]', error);
    }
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

  private rowsOf(prepared: Prepared, bound: unknown[]): SqlTable {
    const values = prepared.all(bound);
    const columns = prepared.columns().map(column => column.name);
    return { columns, values, ...(prepared.readonly ? changeOf(0, 0) : this.lastChange()) };
  }

  /** What a change has done that gives rows back: better-sqlite3 does not count that. */
  private lastChange(): Change {
    const [counts] = this.prepare('SELECT changes(), last_insert_rowid()').all();
    return changeOf(Number(counts?.[0]), Number(counts?.[1]));
  }

  private withSqlErrors<T>(work: () => T): T {
    try {
      return work();
    } catch (error) {
      const failure = error instanceof Error ? sqlErrorOf(error) : error;
      if (failure instanceof SqlError && failure.kind === 'damaged') this.isDamaged = true;
      throw failure;
    }
  }
}

function openReader(path: string): Sqlite.Database {
  const reader = new Sqlite(path, { readonly: true });
  try {
    reader.exec('BEGIN; SELECT 1 FROM sqlite_master');
  } catch {
    // The reader has the file open all the same.
  }
  return reader;
}

function countsOf({ changes, lastInsertRowid }: Sqlite.RunResult): SqlTable {
  return { columns: [], values: [], ...changeOf(changes, lastInsertRowid) };
}

/** SQLite keeps the row id of an older insert, which says nothing about a statement that changed nothing. */
function changeOf(changedRows: number, lastRowId: number | bigint): Change {
  return { changedRows, newRowId: changedRows > 0 ? Number(lastRowId) : 0 };
}

/** better-sqlite3 binds every number as a real one, which a text column would keep as "5.0". */
function toBound(value: SqlValue): SqlValue | bigint {
  return typeof value === 'number' && Number.isSafeInteger(value) ? BigInt(value) : value;
}

/** Kinds of errors by the family of their code, such as "CONSTRAINT" in "SQLITE_CONSTRAINT_UNIQUE". */
const kinds: Readonly<Record<string, SqlErrorKind>> = {
  CONSTRAINT: 'constraint',
  CORRUPT: 'damaged',
  NOTADB: 'damaged',
  FULL: 'full',
  BUSY: 'busy',
  READONLY: 'readonly',
};

export function sqlErrorOf(error: Error): SqlError {
  if (error instanceof SqlError) return error;
  if (!(error instanceof Sqlite.SqliteError)) return new SqlError('other', error.message);
  // There was no room for the memory that programs share.
  if (error.code === 'SQLITE_IOERR_SHMSIZE') return new SqlError('full', error.message);
  // The log knows of pages that the file has not.
  if (error.code === 'SQLITE_IOERR_SHORT_READ') return new SqlError('damaged', error.message);
  return new SqlError(kinds[error.code.split('_')[1] ?? ''] ?? 'other', error.message);
}
