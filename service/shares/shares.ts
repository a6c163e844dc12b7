import { maskedAccountName } from '../../src/cloud/session/sign_out/account_name.ts';
import { hashOf, newToken } from '../accounts/sessions.ts';
import { day, minute, type ServiceClock } from '../service_clock.ts';
import type { Database } from '../storage/sql.ts';
import type { SharedItems } from './shared_items.ts';

export interface Share {
  /** Names the share, but does not open it as the token does. */
  readonly id: string;
  readonly shared: SharedItems;
  /** Milliseconds since 1970; 0 for one without an end. */
  readonly ends: number;
  readonly isOver: boolean;
  readonly owner: string;
  readonly ownerId: number;
}

interface ShareRow {
  readonly token: string;
  readonly body: string;
  readonly ends: number;
  readonly nick_name: string;
  readonly phone: string | null;
  readonly email: string | null;
  readonly user_id: number;
}

/** How long an app may need to find that an answer was lost, and to ask again. */
const retryTime = 10 * minute;
/** How long friends hear that a share is over. */
const memory = 90 * day;

export class Shares {
  constructor(
    private readonly database: Database,
    private readonly clock: ServiceClock,
  ) {}

  /** Adds a share and gives its token, which nobody learns a second time. */
  add(userId: number, shared: SharedItems, ends: number): Promise<string> {
    const token = newToken();
    const body = JSON.stringify(shared);
    const now = this.clock.instant;
    return this.database.transaction(async sql => {
      await sql.run('DELETE FROM shares WHERE ends > 0 AND ends <= ?', now - memory);
      // The same share once more, while nobody has ever opened the first one: its token was lost on the way.
      await sql.run(
        'DELETE FROM shares WHERE user_id = ? AND is_known = 0 AND created > ? AND body = ?',
        userId,
        now - retryTime,
        body,
      );
      await sql.run(
        'INSERT INTO shares (token, user_id, body, created, ends) VALUES (?, ?, ?, ?, ?)',
        hashOf(token),
        userId,
        body,
        now,
        ends,
      );
      return token;
    });
  }

  async find(token: string): Promise<Share | null> {
    const id = hashOf(token);
    await this.database.run('UPDATE shares SET is_known = 1 WHERE token = ? AND is_known = 0', id);
    const [share] = await this.select('shares.token = ?', id);
    return share ?? null;
  }

  /** The shares of a user that friends can open, the newest first. */
  async ofUser(userId: number): Promise<readonly Share[]> {
    const shares = await this.select('user_id = ?', userId);
    return shares.filter(({ isOver }) => !isOver);
  }

  async end(userId: number, id: string): Promise<void> {
    await this.database.run('DELETE FROM shares WHERE user_id = ? AND token = ?', userId, id);
  }

  private async select(condition: string, value: string | number): Promise<readonly Share[]> {
    const rows = await this.database.run<ShareRow>(
      `SELECT token, body, ends, nick_name, phone, email, user_id FROM shares JOIN users ON users.id = user_id
       WHERE ${condition} ORDER BY shares.created DESC`,
      value,
    );
    return rows.map(({ token, body, ends, nick_name, phone, email, user_id }) => ({
      id: token,
      shared: JSON.parse(body),
      ends,
      isOver: ends > 0 && ends <= this.clock.instant,
      // Friends know who it is by this, and strangers get no address.
      owner: nick_name.trim() || maskedAccountName({ phone: phone ?? '', email: email ?? '', nickname: '' }),
      ownerId: Number(user_id),
    }));
  }
}
