import type { Session } from '../accounts/sessions.ts';
import { inZone } from '../reminders/reported_reminder.ts';
import type { Sql } from '../storage/sql.ts';
import type { StoredPush, WaitingPush } from './pushes.ts';

export type PushKey = Pick<StoredPush, 'client_id' | 'trigger_time'>;

const columns = 'session_id, item, trigger_time, message';

/** The phone shows it. Gives whether it comes again, as that was too early. */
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
 * The user lives by another clock. Gives what phones have not shown, as they were in the air, and that clock has yet to come to:
 * then it is told again, to those phones alone.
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
    // The phone may still get it, by its former time.
    await replace(
      sql,
      push,
      isEarly ? { ...stored, state: 'early' } : { ...stored, content, trigger_time: trigger },
    );
  }
  return unheard;
}

/** It has left already, or is not to leave any more. */
async function replace(sql: Sql, { session_id, item, trigger_time }: WaitingPush, message: StoredPush) {
  const place = 'session_id = ? AND item = ? AND trigger_time = ?';
  const time = message.trigger_time;
  // What was early there, where the user has come back to.
  if (time !== trigger_time) await sql.run(`DELETE FROM pushes WHERE ${place}`, session_id, item, time);
  await sql.run(
    `UPDATE pushes SET trigger_time = ?, message = ?, next_try = NULL WHERE ${place}`,
    ...[time, JSON.stringify(message), session_id, item, trigger_time],
  );
}
