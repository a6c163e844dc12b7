import type { Listenable } from '../base/change/change_notifier.ts';
import type { UnreadData } from './unread_data.ts';

export type SqlValue = null | number | string | Uint8Array;
export type SqlRow = Readonly<Record<string, SqlValue>>;

export interface Statement {
  readonly sql: string;
  /** Bound by position, in the order of the question marks. */
  readonly values?: readonly SqlValue[];
}

export interface StatementResult {
  readonly rows: readonly SqlRow[];
  readonly changedRows: number;
  /** 0 when nothing was changed. */
  readonly newRowId: number;
}

export interface SqlRunner {
  query(sql: string, values?: readonly SqlValue[]): Promise<readonly SqlRow[]>;
  execute(sql: string, values?: readonly SqlValue[]): Promise<StatementResult>;
  /** One message and one transaction: all of it is stored, or nothing and the call fails. */
  batch(statements: readonly Statement[]): Promise<readonly StatementResult[]>;
}

export interface Database extends SqlRunner {
  /** For work that must read before it writes. Other calls on this database wait until it ends. */
  transaction<T>(work: (runner: SqlRunner) => Promise<T>): Promise<T>;
  close(): Promise<void>;
}

export interface DatabaseSchema {
  readonly version: number;
  /** Runs in one transaction with the new version number; `from` is 0 for a new file. */
  upgrade(runner: SqlRunner, from: number): Promise<void>;
}

/** A damaged file was replaced by a new one with all that could still be read. */
export interface DatabaseRepair {
  readonly name: string;
  /** Null where nothing was damaged: the user has replaced the file, as by a backup. */
  readonly savedRows: number | null;
  /** The name of the damaged file, which stays beside the new one; or of the last changes to the one before. */
  readonly keptAs: string;
}

export interface Databases {
  /** All since the app was started, for the user to hear of. */
  readonly repairs: Listenable & { readonly value: readonly DatabaseRepair[] };
  /** Rows that whoever owns them could not read. */
  readonly unread: UnreadData;
  /** The name is a plain file name such as "events.db". A file of a newer version is refused, not changed. */
  open(name: string, schema: DatabaseSchema): Promise<Database>;
  /** Opens it with the first call, which need not wait for that. A call fails with the opening; the next tries again. */
  openWhenUsed(name: string, schema: DatabaseSchema): Database;
  /** Removes the file with all that belongs to it. */
  remove(name: string): Promise<void>;
  exists(name: string): Promise<boolean>;
  /** Gives back the room of what was deleted from open files, and leaves nothing of it legible there. */
  vacuum(): Promise<void>;
}

export type SqlErrorKind =
  | 'constraint'
  | 'damaged'
  | 'newer'
  | 'closed'
  /** The disk is full. */
  | 'full'
  /** Another program holds the file locked, and did not let go in time. */
  | 'busy'
  /** The file or its folder may not be written. */
  | 'readonly'
  /** The data folder was removed or replaced while the app ran: nothing can be saved until it starts again. */
  | 'missing'
  | 'other';

/** Preferences, files and secrets fail with it too when the disk is the reason, so that one place can say why. */
export class SqlError extends Error {
  override readonly name = 'SqlError';

  constructor(
    readonly kind: SqlErrorKind,
    message: string,
  ) {
    super(message);
  }
}
