import { parseInteger } from '../../../base/text/stored_values.ts';
import { runWithReopen } from '../../../platform/run_with_reopen.ts';
import type { Database, Statement } from '../../../platform/sqlite.ts';

const ownerKey = 'retained_local_account_v1';
const addressesKey = 'retained_account_addresses_v1';
const leavingKey = 'logout_cleanup_pending_v1';
const givenUpKey = 'logout_gives_changes_up_v1';

export interface StoredMarks {
  /** Whose data is here, as far as the cloud knows or shall know of it. */
  readonly ownerId: number | null;
  /** Of an owner who has signed out: what `addressMarks` made of the addresses. */
  readonly addresses: readonly string[];
  /** A sign-out has begun and has not come to its end. */
  readonly isLeaving: boolean;
  /** What is unsent goes with it. */
  readonly givesUp: boolean;
}

const writeMark = 'REPLACE INTO sync_meta (key, value) VALUES (?, ?)';
const removeMarks = 'DELETE FROM sync_meta WHERE key IN (SELECT value FROM json_each(?))';
/** How far the cloud was read, and what has come and was not applied. */
const forgetCloud: readonly Statement[] = [
  {
    sql: 'DELETE FROM sync_meta WHERE key NOT IN (?, ?, ?, ?)',
    values: [ownerKey, addressesKey, leavingKey, givenUpKey],
  },
  { sql: 'DELETE FROM cloud_pull_recovery' },
];

/** What sync_queue.db says of the account whose data is here, whatever becomes of the app. */
export class AccountMarks {
  constructor(private readonly database: Database) {}

  async read(): Promise<StoredMarks> {
    const rows = await runWithReopen(() => this.database.query('SELECT key, value FROM sync_meta'));
    const numberOf = (name: string) => parseInteger(rows.find(({ key }) => key === name)?.value) ?? 0;
    const addresses = rows.find(({ key }) => key === addressesKey)?.value;
    return {
      addresses: addresses ? String(addresses).split(' ') : [],
      ownerId: numberOf(ownerKey) || null,
      isLeaving: numberOf(leavingKey) > 0,
      givesUp: numberOf(givenUpKey) > 0,
    };
  }

  /** Whoever goes on after a failure fetches everything anew, and so gets back what is gone by then. */
  begin(ownerId: number | null, addresses: readonly string[], now: number): Promise<void> {
    const owner = ownerId === null ? remove(ownerKey) : { sql: writeMark, values: [ownerKey, `${ownerId}`] };
    const known =
      addresses.length > 0 ? [{ sql: writeMark, values: [addressesKey, addresses.join(' ')] }] : [];
    const leaving = { sql: writeMark, values: [leavingKey, `${now}`] };
    return this.write([owner, ...known, leaving, ...forgetCloud]);
  }

  /** As `begin`, for an account whose unsent changes nobody wants any more. */
  async giveUp(now: number): Promise<void> {
    const marks = [leavingKey, givenUpKey].map(key => ({ sql: writeMark, values: [key, `${now}`] }));
    await this.write([remove(ownerKey, addressesKey), ...marks, ...forgetCloud]);
  }

  /** Nothing is left that only the account may have. */
  release(): Promise<void> {
    return this.write([remove(ownerKey, addressesKey)]);
  }

  /** Also what was written meanwhile by work that was still under way. */
  end(): Promise<void> {
    return this.write([...forgetCloud, remove(leavingKey, givenUpKey)]);
  }

  /** This account is here, and stays. */
  keep(ownerId: number): Promise<void> {
    const owner = { sql: writeMark, values: [ownerKey, `${ownerId}`] };
    return this.write([owner, remove(addressesKey, leavingKey, givenUpKey)]);
  }

  private async write(statements: readonly Statement[]): Promise<void> {
    await runWithReopen(() => this.database.batch(statements));
  }
}

function remove(...keys: readonly string[]): Statement {
  return { sql: removeMarks, values: [JSON.stringify(keys)] };
}
