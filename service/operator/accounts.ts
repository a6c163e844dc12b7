/*
 * Answers what an operator asks about accounts, straight from the database and not through a
 * running service. Listing works inside one read-only snapshot, so the users, their sessions and
 * their sizes belong to the same moment. Deleting opens the database for writing instead, and
 * closes it whether or not the account was found.
 */
import { clearDeleted } from '../accounts/deleted_rows.ts';
import { isOpen, oldestUse } from '../accounts/sessions.ts';
import { deleteUser, type User } from '../accounts/users.ts';
import { sizeOfAccount } from '../storage/account_size.ts';
import { openBeside, readSnapshot } from './snapshot.ts';

interface Account {
  readonly address: string;
  readonly bytes: number;
  readonly devices: number;
  /** Milliseconds since 1970. */
  readonly lastUse: number;
}

type Addresses = Pick<User, 'id' | 'email' | 'phone' | 'weixin' | 'login_time'>;

/** Lists the accounts, the largest first. */
export function listAccounts(database: string, now: number): Promise<readonly Account[]> {
  return readSnapshot(database, async sql => {
    const accounts: Account[] = [];
    const users = await sql.run<Addresses>(
      // Users without any address are being deleted.
      'SELECT id, email, phone, weixin, login_time FROM users WHERE COALESCE(email, phone, weixin) IS NOT NULL',
    );
    for (const user of users) {
      // The second value fills the placeholder that `isOpen` brings along, so the order matters. A
      // count without GROUP BY gives one row even without sessions: 0 devices and a null `last`.
      const [used] = await sql.run<{ devices: number; last: number | null }>(
        `SELECT COUNT(*) AS devices, MAX(last_use) AS last FROM sessions WHERE user_id = ? AND ${isOpen}`,
        user.id,
        oldestUse(now),
      );
      // Without an open session, `last` counts as 0 and the time of the login wins.
      accounts.push({
        address: user.email ?? user.phone ?? user.weixin ?? '',
        bytes: await sizeOfAccount(sql, user.id),
        devices: used?.devices ?? 0,
        lastUse: Math.max(user.login_time, used?.last ?? 0),
      });
    }
    return accounts.sort((a, b) => b.bytes - a.bytes);
  });
}

/** Deletes an account with all that belongs to it, also while a service runs. */
export async function deleteAccount(place: string, address: string): Promise<void> {
  const database = openBeside(place);
  try {
    const [user] = await database.run<Pick<User, 'id'>>(
      'SELECT id FROM users WHERE email = ? OR phone = ?',
      address.toLowerCase(),
      address,
    );
    if (!user) throw new Error(`没有这个账号 (no such account): ${address}`);
    await database.transaction(sql => deleteUser(sql, user.id, { now: Date.now() }), user.id);
    await clearDeleted(database);
  } finally {
    await database.close();
  }
}
