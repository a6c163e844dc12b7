import { type Session, sessionLifetime } from '../accounts/sessions.ts';
import { day } from '../service_clock.ts';
import type { Sql } from '../storage/sql.ts';
import { codes } from '../sync/kinds.ts';
import type { UserClocks } from '../sync/user_clocks.ts';
import type { ReportedReminder } from './reported_reminder.ts';

interface SourceRow {
  readonly id: number;
  readonly kind: number;
  readonly client_id: string;
  readonly update_time: number;
}

/** How far a reminder has come, in `done`. unmailed: phones have heard of it, and the mail server has no time yet. */
export const states = { waiting: 0, told: 1, unmailed: 2 } as const;

/** A series has one for each day of a year. */
const storedAtOnce = 100;

/** For so long it is tried to tell what is not over. What was told is known as long: elsewhere the clock may still come to it. */
export const longestDelay = 2 * day;

export async function forgetPassed(sql: Sql, now: number): Promise<void> {
  for (const table of ['reminders', 'pushes']) {
    await sql.run(`DELETE FROM ${table} WHERE trigger_time < ?`, now - longestDelay);
  }
}

/** The sessions of a device have one list. */
export function deviceOf({ id, device }: Pick<Session, 'id' | 'device'>): string {
  return device.device_id || id;
}

/**
 * In place of what this device has reported of the same items. False, and nothing is stored, when one of them was changed
 * elsewhere and the device does not know it yet.
 */
export async function replaceReminders(
  sql: Sql,
  session: Session,
  clocks: UserClocks,
  reminders: readonly ReportedReminder[],
): Promise<boolean> {
  const sources = await findSources(sql, session.userId, reminders);
  const found = reminders.map(reminder => ({ ...reminder, row: sources(reminder) }));
  const isOld = found.some(
    ({ row, cursor }) => row && row.update_time > cursor && !clocks.hasSeen(row.kind, row.update_time),
  );
  if (isOld) return false;
  const names = [...new Set(reminders.map(({ clientId }) => clientId))];
  await removeReminders(sql, session, names);
  for (let start = 0; start < found.length; start += storedAtOnce) {
    const some = found.slice(start, start + storedAtOnce);
    // What was told is not told again.
    await sql.run(
      `INSERT INTO reminders (user_id, device, client_id, trigger_time, kind, source, seen, content)
       VALUES ${some.map(() => '(?, ?, ?, ?, ?, ?, ?, ?)')}
       ON CONFLICT (user_id, device, client_id, trigger_time) DO NOTHING`,
      ...some.flatMap(({ clientId, trigger, kind, source, row, content }) => [
        session.userId,
        deviceOf(session),
        clientId,
        trigger,
        kind,
        row?.id ?? (source || null),
        row?.update_time ?? 0,
        JSON.stringify(content),
      ]),
    );
  }
  return true;
}

/** The service hears of it from whoever looks at the app; what else it asks for, it asks for by itself. */
export async function noteUse(
  sql: Sql,
  session: Session,
  use: { readonly used: number; readonly isSilent: boolean },
): Promise<void> {
  const device = JSON.stringify({ ...session.device, ...use });
  await sql.run('UPDATE sessions SET device = ? WHERE id = ?', device, session.id);
}

/** When somebody has last looked at the app on each device. */
export async function findUses(sql: Sql, userId: number): Promise<ReadonlyMap<string, number>> {
  const sessions = await sql.run<Omit<OtherSession, 'since'>>(
    'SELECT id, device, last_use FROM sessions WHERE user_id = ?',
    userId,
  );
  const uses = new Map<string, number>();
  for (const { id, device: fields, last_use } of sessions) {
    const device = JSON.parse(fields);
    const name = deviceOf({ id, device });
    uses.set(name, Math.max(uses.get(name) ?? 0, device.used ?? last_use));
  }
  return uses;
}

interface OtherSession {
  readonly id: string;
  readonly device: string;
  readonly last_use: number;
  /** Pushes have reached it since then. */
  readonly since: number | null;
}

/** Up to when another device of the user has told all that was due since `from`; 0 where there is none. */
export async function findToldUntil(
  sql: Sql,
  session: Session,
  { from, now }: { readonly from: number; readonly now: number },
): Promise<number> {
  const sessions = await sql.run<OtherSession>(
    `SELECT id, device, last_use, since FROM sessions LEFT JOIN subscriptions ON session_id = sessions.id
     WHERE user_id = ? AND last_use > ?`,
    session.userId,
    now - sessionLifetime,
  );
  const own = deviceOf(session);
  const others = sessions.filter(({ id, device: fields }) => {
    const device = JSON.parse(fields);
    return deviceOf({ id, device }) !== own && !device.isSilent;
  });
  return Math.max(
    0,
    ...others.map(({ last_use, since }) => (since !== null && since <= from ? now : last_use)),
  );
}

/** Those that this device has reported; of all items without names. */
export async function removeReminders(
  sql: Sql,
  session: Session,
  clientIds: readonly string[] | null,
): Promise<void> {
  if (clientIds?.length === 0) return;
  await sql.run(
    `DELETE FROM reminders WHERE user_id = ? AND device = ? AND done <> ${states.told}
     ${clientIds ? `AND client_id IN (${clientIds.map(() => '?')})` : ''}`,
    session.userId,
    deviceOf(session),
    ...(clientIds ?? []),
  );
}

/** Those that other devices have reported. They do so again once they know what has changed. */
export async function setAside(sql: Sql, session: Session, clientIds: readonly string[]): Promise<void> {
  if (clientIds.length === 0) return;
  const names = clientIds.map(() => '?');
  await sql.run(
    `DELETE FROM reminders WHERE user_id = ? AND device <> ? AND done <> ${states.told}
     AND (client_id IN (${names}) OR source IN (SELECT id FROM rows WHERE user_id = ? AND client_id IN (${names})))`,
    session.userId,
    deviceOf(session),
    ...clientIds,
    session.userId,
    ...clientIds,
  );
}

/**
 * The device has stored these rows, and reports what that changes. Until then its reminders of them count; those of other
 * devices do not any more.
 */
export async function followRows(sql: Sql, session: Session, rowIds: readonly number[]): Promise<void> {
  if (rowIds.length === 0) return;
  await sql.run(
    `UPDATE reminders SET source = rows.id, seen = rows.update_time FROM rows
     WHERE reminders.user_id = ? AND reminders.device = ? AND rows.user_id = reminders.user_id
     AND rows.kind = reminders.kind AND rows.id IN (${rowIds.map(() => '?')})
     AND (reminders.source = rows.id OR (reminders.source IS NULL AND reminders.client_id = rows.client_id))`,
    session.userId,
    deviceOf(session),
    ...rowIds,
  );
}

/** Of a new item the device may not know the id yet. */
async function findSources(sql: Sql, userId: number, reminders: readonly ReportedReminder[]) {
  const items = reminders.filter(({ kind }) => kind === codes.event || kind === codes.todo);
  const ids = [...new Set(items.flatMap(({ source }) => source || []))];
  const names = [...new Set(items.flatMap(({ source, clientId }) => (source ? [] : clientId)))];
  const find = (column: string, values: readonly (string | number)[]) =>
    values.length === 0
      ? []
      : sql.run<SourceRow>(
          `SELECT id, kind, client_id, update_time FROM rows
           WHERE user_id = ? AND kind IN (${codes.event}, ${codes.todo}) AND ${column} IN (${values.map(() => '?')})`,
          userId,
          ...values,
        );
  const byId = new Map((await find('id', ids)).map(row => [row.id, row]));
  const byName = new Map((await find('client_id', names)).map(row => [`${row.kind} ${row.client_id}`, row]));
  return ({ source, kind, clientId }: ReportedReminder): SourceRow | null =>
    (source ? byId.get(source) : byName.get(`${kind} ${clientId}`)) ?? null;
}
