import type { Session } from '../accounts/sessions.ts';
import { SharedMemory } from '../accounts/shared_memory.ts';
import { minute, type ServiceClock } from '../service_clock.ts';
import type { Sql } from '../storage/sql.ts';

/** What a device has said of itself since it was signed in. It is stored beside what it said then. */
export interface DeviceUse {
  /** When somebody has last looked at the app there. */
  readonly used?: number;
  /** Whether its user has switched off notifications there. */
  readonly isSilent?: boolean;
  /** The time zone of its clock. */
  readonly zone?: string;
  /** The model of a phone, read from its browser's requests: the app there does not know it. */
  readonly device_model?: string;
}

interface DeviceSession {
  readonly id: string;
  readonly device: string;
  readonly last_use: number;
  /** Since when pushes reach it; null when none do. */
  readonly since: number | null;
}

/** A device whose last use is no older than this may just have woken up: it has told nothing in between. */
const wakingUp = minute;

/** Names the device of a session. All sessions of a device have one list of reminders. */
export function deviceOf({ id, device }: Pick<Session, 'id' | 'device'>): string {
  return device.device_id || id;
}

export async function findDevice(sql: Sql, { id }: Session): Promise<DeviceUse> {
  const [session] = await sql.run<DeviceSession>('SELECT device FROM sessions WHERE id = ?', id);
  return JSON.parse(session?.device ?? '{}');
}

export async function noteDevice(sql: Sql, session: Session, said: DeviceUse): Promise<void> {
  const device = JSON.stringify({ ...(await findDevice(sql, session)), ...said });
  await sql.run('UPDATE sessions SET device = ? WHERE id = ? AND device <> ?', device, session.id, device);
}

/**
 * The time zone by which the user lives: that of the device which somebody has looked at last. Null when no device has
 * named one.
 */
export async function findZoneInUse(sql: Sql, userId: number): Promise<string | null> {
  const uses = (await findSessions(sql, userId)).flatMap(({ device, last_use }) => {
    const { zone, used = last_use }: DeviceUse = JSON.parse(device);
    return zone === undefined ? [] : { zone, used };
  });
  return uses.toSorted((a, b) => b.used - a.used)[0]?.zone ?? null;
}

/**
 * Up to when another device of the user has told all that was due since `from`; 0 where there is none. When several
 * wake up at once, the first one to ask tells what was missed.
 */
export async function findToldUntil(
  sql: Sql,
  session: Session,
  { from, clock }: { readonly from: number; readonly clock: ServiceClock },
): Promise<number> {
  const now = clock.instant;
  const telling = new SharedMemory({ database: sql, clock }, 'missed reminders', wakingUp);
  const own = deviceOf(session);
  let until = 0;
  for (const { id, device: fields, last_use, since } of await findSessions(sql, session.userId)) {
    const device = JSON.parse(fields);
    if (deviceOf({ id, device }) === own || device.isSilent) continue;
    const isReached = since !== null && since <= from;
    const countsLastUse = last_use <= now - wakingUp;
    until = Math.max(until, isReached ? now : countsLastUse ? last_use : ((await telling.get(id)) ?? 0));
  }
  await telling.set(session.id, now);
  return until;
}

function findSessions(sql: Sql, userId: number): Promise<readonly DeviceSession[]> {
  return sql.run<DeviceSession>(
    `SELECT id, device, last_use, since FROM sessions LEFT JOIN subscriptions ON session_id = sessions.id
     WHERE user_id = ? ORDER BY last_use DESC, id`,
    userId,
  );
}
