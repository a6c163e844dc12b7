import type { Session } from '../accounts/sessions.ts';
import { inZone } from '../reminders/reported_reminder.ts';
import type { Sql } from '../storage/sql.ts';
import type { StoredPush, WaitingPush } from './pushes.ts';

export type PushKey = Pick<StoredPush, 'client_id' | 'trigger_time'>;

const columns = 'session_id, item, trigger_time, message';

/** Notes that a phone shows a push. Gives whether it comes again, as that was too early. */
export async function noteHeard(
  sql: Sql,
  { id }: Session,
  { client_id, trigger_time }: PushKey,
): Promise<boolean> {
  const pushes = await sql.run<WaitingPush>(
    `SELECT ${columns} FROM pushes WHERE session_id = ? AND trigger_time = ?`,
    id,
    trigger_time,
  );
  for (const push of pushes) {
    const stored: StoredPush = JSON.parse(push.message);
    if (stored.client_id !== client_id) continue;
    if (stored.state === 'early') return true;
    await replace(sql, push, { ...stored, state: 'heard' });
  }
  return false;
}

/**
 * Lets pushes follow a user who lives by another clock. Gives those that a phone has not shown, as it was in the air,
 * and that the new clock has yet to come to: they are told again, to those phones alone.
 */
export async function takeBackUnheard(
  sql: Sql,
  userId: number,
  zone: string,
  now: number,
): Promise<ReadonlySet<string>> {
  const pushes = await sql.run<WaitingPush>(
    `SELECT ${columns} FROM pushes WHERE session_id IN (SELECT id FROM sessions WHERE user_id = ?)`,
    userId,
  );
  const unheard = new Set<string>();
  for (const push of pushes) {
    const stored: StoredPush = JSON.parse(push.message);
    if (!stored.content || stored.state === 'early') continue;
    const { trigger, content } = inZone({ trigger: push.trigger_time, content: stored.content }, zone);
    if (content === stored.content) continue;
    const isEarly = !stored.state && trigger > now;
    if (isEarly) unheard.add(`${push.item} ${push.trigger_time}`);
    // An early push keeps its former time: the phone may still get it, and names it by that.
    await replace(
      sql,
      push,
      isEarly ? { ...stored, state: 'early' } : { ...stored, content, trigger_time: trigger },
    );
  }
  return unheard;
}

/** Changes a push, and lets it rest: it has left already, or is not to leave at all. */
async function replace(sql: Sql, { session_id, item, trigger_time }: WaitingPush, message: StoredPush) {
  const place = 'session_id = ? AND item = ? AND trigger_time = ?';
  const time = message.trigger_time;
  // Removes a push that was early at that time: the user has come back to its clock.
  if (time !== trigger_time) await sql.run(`DELETE FROM pushes WHERE ${place}`, session_id, item, time);
  await sql.run(
    `UPDATE pushes SET trigger_time = ?, message = ?, next_try = NULL WHERE ${place}`,
    ...[time, JSON.stringify(message), session_id, item, trigger_time],
  );
}
