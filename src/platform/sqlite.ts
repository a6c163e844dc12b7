import type { Listenable } from '../base/change/change_notifier.ts';
import type { UnreadData } from './unread_data.ts';

export type SqlValue = null | number | string | Uint8Array;
export type SqlRow = Readonly<Record<string, SqlValue>>;

export interface Statement {
  readonly sql: string;
  /** Bound to the question marks in their order. */
  readonly values?: readonly SqlValue[];
}

export interface StatementResult {
  readonly rows: readonly SqlRow[];
  readonly changedRows: number;
  /** The id of the inserted row; 0 when nothing was inserted. */
  readonly newRowId: number;
}

export interface SqlRunner {
  query(sql: string, values?: readonly SqlValue[]): Promise<readonly SqlRow[]>;
  execute(sql: string, values?: readonly SqlValue[]): Promise<StatementResult>;
  /** Runs all statements in one message and one transaction. When one fails, nothing is stored. */
  batch(statements: readonly Statement[]): Promise<readonly StatementResult[]>;
}

export interface Database extends SqlRunner {
  /** Runs work that must read before it writes. Other calls on this database wait until it ends. */
  transaction<T>(work: (runner: SqlRunner) => Promise<T>): Promise<T>;
  close(): Promise<void>;
}

export interface DatabaseSchema {
  readonly version: number;
  /** Upgrades the file, in one transaction with its new version number; `from` is 0 for a new file. */
  upgrade(runner: SqlRunner, from: number): Promise<void>;
}

/** A damaged file was replaced by a new one with all that could still be read. */
export interface DatabaseRepair {
  readonly name: string;
  /** Null where nothing was damaged: the user has replaced the file, for example by a backup. */
  readonly savedRows: number | null;
  /**
   * The name under which the damaged file stays beside the new one. After a backup was put back, that of the last
   * changes to the file before.
   */
  readonly keptAs: string;
}

export interface Databases {
  /** All repairs since the app was started, for the user to hear of. */
  readonly repairs: Listenable & { readonly value: readonly DatabaseRepair[] };
  /** Rows that their owners could not read. */
  readonly unread: UnreadData;
  /** Opens a file with a plain name such as "events.db". A file of a newer version is refused, not changed. */
  open(name: string, schema: DatabaseSchema): Promise<Database>;
  /**
   * Gives a database at once and opens it with the first call. When that fails the call fails, and the next one tries
   * again.
   */
  openWhenUsed(name: string, schema: DatabaseSchema): Database;
  /** Removes a database with all of its files. */
  remove(name: string): Promise<void>;
  exists(name: string): Promise<boolean>;
  /** Shrinks the open files by what was deleted from them, and leaves nothing of it legible on the disk. */
  vacuum(): Promise<void>;
}

export type SqlErrorKind =
  | 'constraint'
  | 'damaged'
  | 'newer'
  | 'closed'
  /** The disk is full. */
  | 'full'
  /** Another program holds the file locked, and did not release it in time. */
  | 'busy'
  /** The file or its folder may not be written. */
  | 'readonly'
  /** The data folder was removed or replaced while the app ran: nothing can be saved until it starts again. */
  | 'missing'
  | 'other';

/**
 * An error of a database. Preferences, files and secrets fail with it too when the disk is the reason, so that one
 * place can tell the user why.
 */
export class SqlError extends Error {
  override readonly name = 'SqlError';

  constructor(
    readonly kind: SqlErrorKind,
    message: string,
  ) {
    super(message);
  }
}
