import type { Session } from '../accounts/sessions.ts';
import { day } from '../service_clock.ts';
import type { Sql, SqlValue } from '../storage/sql.ts';
import { codes } from '../sync/kinds.ts';
import type { UserClocks } from '../sync/user_clocks.ts';
import { deviceOf } from './devices_in_use.ts';
import { inZone, isAhead, type ReportedReminder } from './reported_reminder.ts';

interface SourceRow {
  readonly id: number;
  readonly kind: number;
  readonly client_id: string;
  readonly update_time: number;
}

export interface StoredReminder {
  readonly device: string;
  readonly client_id: string;
  readonly trigger_time: number;
  readonly kind: number;
  readonly source: number | null;
  readonly seen: number;
  readonly content: string;
  readonly done: number;
}

/** How far a reminder has come, in `done`. unmailed: phones have heard of it, and the mail server has no time yet. */
export const states = { waiting: 0, told: 1, unmailed: 2 } as const;

/** Stands in `seen` of a reminder that was told, when its device does not stand behind it any more. */
export const withdrawn = -1;

/** How many rows a statement writes: a series has one for each day of a year. */
const storedAtOnce = 100;

/**
 * How long to go on trying to tell what is not over. What was told is known as long: elsewhere the clock may still come
 * to it.
 */
export const longestDelay = 2 * day;

export async function forgetPassed(sql: Sql, now: number): Promise<void> {
  for (const table of ['reminders', 'pushes']) {
    await sql.run(`DELETE FROM ${table} WHERE trigger_time < ?`, now - longestDelay);
  }
}

/**
 * Stores what a device reports, in place of what it has reported of the same items before. False, and nothing is
 * stored, when one of them was changed elsewhere and the device does not know it yet.
 */
export async function replaceReminders(
  sql: Sql,
  session: Session,
  clocks: UserClocks,
  { ringings, zone }: { readonly ringings: readonly ReportedReminder[]; readonly zone: string },
): Promise<boolean> {
  const sources = await findSources(sql, session.userId, ringings);
  const found = ringings.map(reminder => ({ ...reminder, row: sources(reminder) }));
  const isOld = found.some(
    ({ row, cursor }) => row && row.update_time > cursor && !clocks.hasSeen(row.kind, row.update_time),
  );
  if (isOld) return false;
  const names = [...new Set(ringings.map(({ clientId }) => clientId))];
  await removeReminders(sql, session, names);
  const placed = found
    .map(reminder => inZone(reminder, zone))
    .filter((reminder, index) => reminder === found[index] || isAhead(reminder, clocks.now));
  const rows = placed.map(({ clientId, trigger, kind, source, row, content }) => ({
    device: deviceOf(session),
    client_id: clientId,
    trigger_time: trigger,
    kind,
    source: row?.id ?? (source || null),
    seen: row?.update_time ?? 0,
    content: JSON.stringify(content),
    done: states.waiting,
  }));
  await storeReminders(sql, session.userId, rows);
  return true;
}

/** Stores reminders. One that was told is not told again. */
export async function storeReminders(
  sql: Sql,
  userId: number,
  reminders: readonly StoredReminder[],
): Promise<void> {
  for (let start = 0; start < reminders.length; start += storedAtOnce) {
    const some = reminders.slice(start, start + storedAtOnce);
    await sql.run(
      `INSERT INTO reminders (user_id, device, client_id, trigger_time, kind, source, seen, content, done)
       VALUES ${some.map(() => '(?, ?, ?, ?, ?, ?, ?, ?, ?)')}
       ON CONFLICT (user_id, device, client_id, trigger_time) DO NOTHING`,
      ...some.flatMap(({ device, client_id, trigger_time, kind, source, seen, content, done }) => [
        ...[userId, device, client_id, trigger_time, kind, source, seen, content, done],
      ]),
    );
  }
}

/** Removes what this device has reported of these items. */
export async function removeReminders(
  sql: Sql,
  session: Session,
  clientIds: readonly string[],
): Promise<void> {
  if (clientIds.length === 0) return;
  const place = `user_id = ? AND device = ? AND client_id IN (${clientIds.map(() => '?')})`;
  await remove(sql, place, [session.userId, deviceOf(session), ...clientIds]);
}

/**
 * Removes the reminders of a device that the account leaves. Those stay of which a closed phone would not hear
 * otherwise.
 */
export async function leaveReminders(sql: Sql, { userId, ...session }: Session): Promise<void> {
  const device = deviceOf(session);
  await remove(
    sql,
    `user_id = ? AND device = ? AND (source IS NULL
     OR NOT EXISTS (SELECT 1 FROM subscriptions JOIN sessions ON sessions.id = session_id WHERE sessions.user_id = ?)
     OR (source, seen) IN (SELECT source, seen FROM reminders WHERE user_id = ? AND device <> ?))`,
    [userId, device, userId, userId, device],
  );
}

/** Removes what other devices have reported of these items. They report anew once they know what has changed. */
export async function setAside(sql: Sql, session: Session, clientIds: readonly string[]): Promise<void> {
  if (clientIds.length === 0) return;
  const names = clientIds.map(() => '?');
  await remove(
    sql,
    `user_id = ? AND device <> ?
     AND (client_id IN (${names}) OR source IN (SELECT id FROM rows WHERE user_id = ? AND client_id IN (${names})))`,
    [session.userId, deviceOf(session), ...clientIds, session.userId, ...clientIds],
  );
}

/** Removes reminders. Those that were told stay known, but are not told again, even if no phone has heard them. */
async function remove(sql: Sql, place: string, values: readonly SqlValue[]): Promise<void> {
  await sql.run(`DELETE FROM reminders WHERE ${place} AND done <> ${states.told}`, ...values);
  await sql.run(
    `UPDATE reminders SET seen = ${withdrawn} WHERE ${place} AND seen <> ${withdrawn}`,
    ...values,
  );
}

/**
 * Follows rows that the device has just stored: its reminders of them count until it reports what they have become.
 * Those of other devices do not count any more.
 */
export async function followRows(sql: Sql, session: Session, rowIds: readonly number[]): Promise<void> {
  if (rowIds.length === 0) return;
  await sql.run(
    `UPDATE reminders SET source = rows.id, seen = rows.update_time FROM rows
     WHERE reminders.user_id = ? AND reminders.device = ? AND rows.user_id = reminders.user_id
     AND rows.kind = reminders.kind AND reminders.seen <> ${withdrawn} AND rows.id IN (${rowIds.map(() => '?')})
     AND (reminders.source = rows.id OR (reminders.source IS NULL AND reminders.client_id = rows.client_id))`,
    session.userId,
    deviceOf(session),
    ...rowIds,
  );
}

/** Finds the rows that reminders are about: by name where the device does not know the id of a new item yet. */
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
