import { parseInteger } from '../../../base/text/stored_values.ts';
import { runWithReopen } from '../../../platform/run_with_reopen.ts';
import type { Database, SqlRow, Statement } from '../../../platform/sqlite.ts';

const ownerKey = 'retained_local_account_v1';
const leavingKey = 'logout_cleanup_pending_v1';
const deletedKey = 'logout_gives_changes_up_v1';
/** A mark of earlier versions, which left in the stores what an account had not sent. */
const formerKey = 'retained_account_addresses_v1';

export interface StoredMarks {
  /** The account whose data is here, as far as the cloud knows or shall know of that. */
  readonly ownerId: number | null;
  /** Whether the account is on its way out, or in, and has not come to the end. */
  readonly isLeaving: boolean;
  /** Whether the account was deleted: nothing of it stays. */
  readonly isDeleted: boolean;
}

const writeMark = 'REPLACE INTO sync_meta (key, value) VALUES (?, ?)';
const removeMarks = 'DELETE FROM sync_meta WHERE key IN (SELECT value FROM json_each(?))';
/**
 * SQL for how far the cloud was seen for an account. The next list comes from its beginning: of what was here, only a
 * part may come back.
 */
const positions = `SELECT key, value FROM sync_meta
  WHERE key = 'cloud_device' OR (key GLOB 'cloud_download_*:' || ? || ':*' AND key NOT GLOB 'cloud_download_page:*')
  UNION SELECT replace(key, '_cursor:', '_whole:'), '1' FROM sync_meta
  WHERE key GLOB 'cloud_download_cursor:' || ? || ':*'`;

/** What sync_queue.db says of the account whose data is here, whatever becomes of the app. */
export class AccountMarks {
  constructor(private readonly database: Database) {}

  async read(): Promise<StoredMarks> {
    const rows = await runWithReopen(() => this.database.query('SELECT key, value FROM sync_meta'));
    const numberOf = (name: string) => parseInteger(rows.find(({ key }) => key === name)?.value) ?? 0;
    return {
      ownerId: numberOf(ownerKey) || null,
      isLeaving: numberOf(leavingKey) > 0 || rows.some(({ key }) => key === formerKey),
      isDeleted: numberOf(deletedKey) > 0,
    };
  }

  /**
   * Notes that an account begins to leave or to return. Whatever becomes of the app, the next start ends that as a
   * sign-out: all of the account is on one side then.
   */
  begin(ownerId: number | null, now: number, isDeleted = false): Promise<void> {
    return this.write([
      ownerId === null ? remove(ownerKey) : mark(ownerKey, ownerId),
      mark(leavingKey, now),
      ...(isDeleted ? [mark(deletedKey, now)] : []),
    ]);
  }

  /** Forgets how far the cloud was read, and what has come and was not applied. */
  forgetCloud(): Promise<void> {
    const marks = [ownerKey, leavingKey, deletedKey];
    return this.write([
      {
        sql: 'DELETE FROM sync_meta WHERE key NOT IN (SELECT value FROM json_each(?))',
        values: [JSON.stringify(marks)],
      },
      { sql: 'DELETE FROM cloud_pull_recovery' },
    ]);
  }

  /**
   * Notes that nothing of the account is here any more, and removes what was written meanwhile by work that was still
   * under way.
   */
  async end(): Promise<void> {
    await this.forgetCloud();
    await this.write([remove(ownerKey, leavingKey, deletedKey)]);
  }

  /** Notes that this account is here, and stays. */
  keep(ownerId: number): Promise<void> {
    return this.write([mark(ownerKey, ownerId), remove(leavingKey, deletedKey, formerKey)]);
  }

  /** How far the cloud was seen for this account. */
  readPositions(userId: number): Promise<readonly SqlRow[]> {
    return runWithReopen(() => this.database.query(positions, [`${userId}`, `${userId}`]));
  }

  async writePositions(rows: readonly SqlRow[]): Promise<void> {
    if (rows.length > 0) await this.write(rows.map(({ key, value }) => mark(`${key}`, `${value}`)));
  }

  private async write(statements: readonly Statement[]): Promise<void> {
    await runWithReopen(() => this.database.batch(statements));
  }
}

function mark(key: string, value: number | string): Statement {
  return { sql: writeMark, values: [key, `${value}`] };
}

function remove(...keys: readonly string[]): Statement {
  return { sql: removeMarks, values: [JSON.stringify(keys)] };
}
