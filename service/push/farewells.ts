import { appNotice, type PushedReminder } from '../../src/platform/pushed_reminder.ts';
import { day, minute } from '../service_clock.ts';
import type { Sql } from '../storage/sql.ts';

export interface SessionsEnd {
  readonly now: number;
  /** The session in which the user does it, which goes on. */
  readonly except?: string;
}

/** Why the reminders of a phone end. */
type Farewell = 'password' | 'deletion';

const texts: Readonly<Record<Farewell, string>> = {
  password: '账号的密码改过了，这台手机已退出登录。打开Corvel日历重新登录，提醒才会继续',
  deletion: '账号已经删除，这台手机上的提醒停止了',
};
/** Time before the farewell. Whoever changes the password with a phone in hand is signed in there again by then. */
const grace = minute;
/** No push service keeps anything for longer. */
const lifetime = 28 * day;

/** Lets the phones of sessions that are about to end hear a last time, and that it is the last time. */
export async function bidFarewell(
  sql: Sql,
  userId: number,
  reason: Farewell,
  { now, except = '' }: SessionsEnd,
): Promise<void> {
  const message: PushedReminder = {
    user_id: userId,
    client_id: appNotice,
    trigger_time: now,
    title: '这台手机收不到提醒了',
    body: texts[reason],
  };
  await sql.run(
    `INSERT INTO farewells (endpoint, subscription, is_silent, message, next_try, ends)
     SELECT endpoint, subscription, is_silent, CAST(? AS TEXT), CAST(? AS BIGINT), CAST(? AS BIGINT) FROM subscriptions
     WHERE session_id IN (SELECT id FROM sessions WHERE user_id = ? AND id <> ?)
     ON CONFLICT (endpoint) DO UPDATE SET message = excluded.message, next_try = excluded.next_try, ends = excluded.ends`,
    JSON.stringify(message),
    now + grace,
    now + lifetime,
    userId,
    except,
  );
}
