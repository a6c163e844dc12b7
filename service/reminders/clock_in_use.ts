import type { Session } from '../accounts/sessions.ts';
import { noteHeard, type PushKey, takeBackUnheard } from '../push/heard_pushes.ts';
import type { Sql } from '../storage/sql.ts';
import { rulesOf } from '../zone_time.ts';
import { type DeviceUse, findDevice, findZoneInUse, noteDevice } from './devices_in_use.ts';
import { type StoredReminder, states, storeReminders, withdrawn } from './reminder_list.ts';
import { inZone, isAhead, type TimedContent } from './reported_reminder.ts';

/**
 * Notes what a device says of itself. Reminders that go by the clock go by that of the device used last, whichever
 * device has reported them. Gives the zone that counts from now on; null where no device has named one.
 */
export async function followDevice(
  sql: Sql,
  session: Session,
  said: DeviceUse,
  now: number,
): Promise<string | null> {
  const before = await findZoneInUse(sql, session.userId);
  await noteDevice(sql, session, said);
  const zone = await findZoneInUse(sql, session.userId);
  if (zone !== null && zone !== before) await moveToZone(sql, session.userId, zone, now);
  return zone;
}

/**
 * Notes that a phone shows a push. Where its clock goes by another zone than before, somebody has carried it there, and
 * lives by it. Gives whether the push comes again, as that clock is yet to come to its time.
 */
export async function noteShown(
  sql: Sql,
  session: Session,
  shown: PushKey,
  { zone, now }: { readonly zone: string; readonly now: number },
): Promise<boolean> {
  const { zone: former = zone } = await findDevice(sql, session);
  const isCarried = rulesOf(former).offsetAt(now) !== rulesOf(zone).offsetAt(now);
  await followDevice(sql, session, { zone, ...(isCarried && { used: now }) }, now);
  return noteHeard(sql, session, shown);
}

async function moveToZone(sql: Sql, userId: number, zone: string, now: number): Promise<void> {
  const unheard = await takeBackUnheard(sql, userId, zone, now);
  const reminders = await sql.run<StoredReminder>(
    `SELECT device, client_id, trigger_time, kind, source, seen, content, done FROM reminders
     WHERE user_id = ? ORDER BY done DESC`,
    userId,
  );
  const moved = reminders.flatMap(row => {
    const reminder: TimedContent = { trigger: row.trigger_time, content: JSON.parse(row.content) };
    const { trigger, content } = inZone(reminder, zone);
    if (content === reminder.content) return row;
    const isUnheard = unheard.has(`${row.source ?? row.client_id} ${row.trigger_time}`);
    const done = isUnheard ? states.waiting : row.done;
    const isOver = row.seen === withdrawn || !isAhead({ trigger, content }, now);
    if (done === states.waiting && isOver) return [];
    return { ...row, trigger_time: trigger, content: JSON.stringify(content), done };
  });
  await sql.run('DELETE FROM reminders WHERE user_id = ?', userId);
  await storeReminders(sql, userId, moved);
}
