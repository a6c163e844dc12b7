/*
 * Logs users in by weixin, and binds one to an account or takes it off again. Login and binding
 * first trade the `code` field for a weixin and are refused when that gives null, before anything
 * is written. Login is open, as it is what begins a session; the other routes act on the user of
 * the session they come with.
 */
import { TakenError } from '../storage/sql.ts';
import { type Call, open, type Routes, signedIn } from '../web/call.ts';
import { Refusal } from '../web/refusal.ts';
import type { AccountParts } from './account_parts.ts';
import { beginSession } from './begin_session.ts';
import { removeWay } from './binding.ts';
import { readDevice } from './device_fields.ts';
import { requireInvited } from './signing_in.ts';
import { describeUser, notificationTargets } from './users.ts';

const unavailable = -12;
const boundElsewhere = -18;

export function weixinRoutes(parts: AccountParts): Routes {
  const { database, users, weixinUserOf } = parts;

  function userOf({ fields }: Call): string {
    const weixin = weixinUserOf(fields.text('code'));
    if (weixin === null) throw new Refusal(unavailable);
    return weixin;
  }

  async function logIn(call: Call) {
    const weixin = userOf(call);
    const device = readDevice(call.fields);
    const user = await users.find('weixin', weixin);
    // Asked only for a weixin that no user has, and before the transaction, so a refusal here
    // leaves nothing behind.
    if (!user) requireInvited(parts, '');
    return database.transaction(async sql => {
      // A new user and the first session are written in one transaction: if the session fails, no
      // user without one stays.
      const id = user?.id ?? (await users.add(sql, { weixin }));
      const answer = await beginSession(parts, sql, { id, password: user?.password ?? null }, device);
      return { ...answer, created: user === null };
    });
  }

  async function bind(call: Call) {
    const { session } = call;
    const weixin = userOf(call);
    try {
      await database.run('UPDATE users SET weixin = ? WHERE id = ?', weixin, session.userId);
    } catch (error) {
      // Only a weixin that is already taken becomes a refusal. Other failures go on as they were.
      throw error instanceof TakenError ? new Refusal(boundElsewhere) : error;
    }
    return { user_info: describeUser(await users.ofSession(session), session.device.device_id).user_info };
  }

  async function unbind({ session }: Call) {
    const user = await users.ofSession(session);
    if (user.weixin !== null) await removeWay(database, user, 'weixin');
    return {};
  }

  const targets = async ({ session }: Call) => ({
    notification_targets: notificationTargets(await users.ofSession(session)),
  });
  return {
    'POST /user/weixin/app/login': open(logIn),
    'POST /user/weixin/app/bind': signedIn(bind),
    'POST /user/weixin/unbind': signedIn(unbind),
    'POST /user/weixin/mp/check_subscribe': signedIn(targets),
  };
}
