import { createHash, randomBytes, randomUUID } from 'node:crypto';
import { bidFarewell } from '../push/farewells.ts';
import { day, hour, minute, type ServiceClock } from '../service_clock.ts';
import type { Database, Sql } from '../storage/sql.ts';
import { sessionOver } from '../web/refusal.ts';
import type { DeviceFields } from './device_fields.ts';

/** One sign-in of a user on a device. */
export interface Session {
  readonly id: string;
  readonly userId: number;
  readonly device: DeviceFields;
  /** The token that came with the request, which may be the former one. */
  readonly token: string;
}

interface SessionRow {
  readonly id: string;
  readonly user_id: number;
  readonly token: string;
  readonly former_token: string | null;
  readonly former_end: number | null;
  readonly device: string;
  readonly last_use: number;
}

/** A session that nobody has used for so long is over. */
const lifetime = 90 * day;
/**
 * SQL for sessions of phones that get pushes. No time ends them: whoever reads the notices may open nothing for months.
 */
const hasPhone = 'EXISTS (SELECT 1 FROM subscriptions WHERE session_id = sessions.id)';
/** SQL for sessions that are not over. Its value is `oldestUse`. */
export const isOpen = `(last_use > ? OR ${hasPhone})`;

export function oldestUse(now: number): number {
  return now - lifetime;
}

const overlap = 10 * minute;

export class Sessions {
  constructor(
    private readonly database: Database,
    private readonly clock: ServiceClock,
  ) {}

  async find(token: string): Promise<Session | null> {
    const hash = hashOf(token);
    const [row] = await this.database.run<SessionRow>(
      `SELECT id, user_id, token, former_token, former_end, device, last_use FROM sessions
       WHERE (token = ? OR former_token = ?) AND ${isOpen}`,
      hash,
      hash,
      oldestUse(this.clock.instant),
    );
    const isFormer = row?.token !== hash;
    if (!row || (isFormer && row.former_end !== null && row.former_end <= this.clock.instant)) return null;
    await this.noteUse(row, isFormer);
    return { id: row.id, userId: row.user_id, device: JSON.parse(row.device), token };
  }

  /** Whether the session is still open, whatever its token is by now. */
  async isOpen({ id }: Session): Promise<boolean> {
    const rows = await this.database.run(
      `SELECT id FROM sessions WHERE id = ? AND ${isOpen}`,
      id,
      oldestUse(this.clock.instant),
    );
    return rows.length > 0;
  }

  /** Whether the user has signed in on this device, and has not ended that by a new password. */
  async hasDevice(userId: number, device: string): Promise<boolean> {
    if (device === '') return false;
    const rows = await this.database.run<Pick<SessionRow, 'device'>>(
      `SELECT device FROM sessions WHERE user_id = ? AND ${isOpen}`,
      userId,
      oldestUse(this.clock.instant),
    );
    return rows.some(row => (JSON.parse(row.device) as DeviceFields).device_id === device);
  }

  /** The other devices of the user, which a new password would sign out. The last used comes first. */
  async findOthers({ id, userId, device }: Session): Promise<readonly DeviceFields[]> {
    const rows = await this.database.run<Pick<SessionRow, 'id' | 'device'>>(
      `SELECT id, device FROM sessions WHERE user_id = ? AND id <> ? AND ${isOpen} ORDER BY last_use DESC`,
      userId,
      id,
      oldestUse(this.clock.instant),
    );
    const others = new Map<string, DeviceFields>();
    for (const row of rows) {
      const other: DeviceFields = JSON.parse(row.device);
      const name = other.device_id || row.id;
      if (name !== device.device_id && !others.has(name)) others.set(name, other);
    }
    return [...others.values()];
  }

  /** Begins a session and gives its token. */
  async begin(sql: Sql, userId: number, device: DeviceFields): Promise<string> {
    const now = this.clock.instant;
    const token = newToken();
    await sql.run(`DELETE FROM sessions WHERE last_use <= ? AND NOT ${hasPhone}`, oldestUse(now));
    await sql.run(
      `INSERT INTO sessions (id, user_id, token, token_time, device, last_use)
       VALUES (?, ?, ?, ?, ?, ?)`,
      randomUUID(),
      userId,
      hashOf(token),
      now,
      JSON.stringify(device),
      now,
    );
    return token;
  }

  /**
   * Gives a new token when the present one is older than `age`. The present one stays good until the new one has
   * arrived: this answer, too, may get lost.
   */
  async renew(session: Session, age: number): Promise<string | null> {
    const token = newToken();
    const former = hashOf(session.token);
    const renewed = await this.database.run(
      `UPDATE sessions SET token = ?, token_time = ?, former_token = ?, former_end = NULL
       WHERE id = ? AND token_time <= ? AND (token = ? OR former_end IS NULL) RETURNING id`,
      hashOf(token),
      this.clock.instant,
      former,
      session.id,
      this.clock.instant - age,
      former,
    );
    return renewed.length > 0 ? token : null;
  }

  /** Ends the sessions of a user after a new password. */
  async endAll(sql: Sql, userId: number, except = ''): Promise<void> {
    await bidFarewell(sql, userId, 'password', { now: this.clock.instant, except });
    await sql.run('DELETE FROM sessions WHERE user_id = ? AND id <> ?', userId, except);
  }

  /**
   * Ends the other sessions of the user and gives this one a new token. The present token stays good for a moment, as
   * the answer may get lost.
   */
  async endOthers(sql: Sql, { id, userId, token: former }: Session): Promise<string> {
    await this.endAll(sql, userId, id);
    const now = this.clock.instant;
    const token = newToken();
    const kept = await sql.run(
      'UPDATE sessions SET token = ?, token_time = ?, former_token = ?, former_end = ? WHERE id = ? RETURNING id',
      ...[hashOf(token), now, hashOf(former), now + overlap, id],
    );
    if (kept.length === 0) throw sessionOver();
    return token;
  }

  private async noteUse(row: SessionRow, isFormer: boolean): Promise<void> {
    const now = this.clock.instant;
    if (!isFormer && row.former_token !== null && row.former_end === null) {
      await this.database.run(
        'UPDATE sessions SET former_end = ? WHERE id = ? AND token = ?',
        now + overlap,
        row.id,
        row.token,
      );
    }
    // Once an hour is enough.
    if (now - row.last_use > hour) {
      await this.database.run('UPDATE sessions SET last_use = ? WHERE id = ?', now, row.id);
    }
  }
}

export function newToken(): string {
  return randomBytes(32).toString('base64url');
}

export function hashOf(token: string): string {
  return createHash('sha256').update(token).digest('hex');
}
