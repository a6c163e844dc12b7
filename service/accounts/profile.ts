/*
 * Answers the requests with which users read and change their own account, up to deleting it. The
 * handlers run behind `signedIn`, except the deletion: it must also answer when its session is
 * gone, and finds out by the token whether the work was done in the last ten minutes. Changes of
 * settings and the deletion run in transactions for the user's id.
 */
import { day, minute } from '../service_clock.ts';
import { type Call, open, type Routes, signedIn } from '../web/call.ts';
import { ExplainedRefusal, invalid, Refusal, sessionOver } from '../web/refusal.ts';
import type { AccountParts } from './account_parts.ts';
import { clearDeleted } from './deleted_rows.ts';
import { SharedMemory } from './shared_memory.ts';
import { readChangedSettings, readUserSettings } from './user_settings.ts';
import { deleteUser, describeUser, notificationTargets, type User } from './users.ts';

export function profileRoutes(parts: AccountParts): Routes {
  const { clock, database, users, sessions, proof, outgoing } = parts;
  const deleted = new SharedMemory(parts, 'deleted', 10 * minute);

  async function info({ fields, session }: Call) {
    const answer = describeUser(await users.ofSession(session), session.device.device_id);
    // A new token comes only when asked for and when the present one is at least a day old;
    // otherwise the answer has no `token`.
    const token = fields.text('refresh_token') === '1' ? await sessions.renew(session, day) : null;
    return token === null ? answer : { token, ...answer };
  }

  async function otherDevices({ session }: Call) {
    const others = await sessions.findOthers(session);
    return { devices: others.map(({ os_name, device_model }) => ({ os_name, device_model })) };
  }

  /** Whoever signs in where another account was before learns whether that one is lost, or was deleted on purpose. */
  async function former({ fields }: Call) {
    const id = fields.integer('id');
    const [user] = await database.run('SELECT id FROM users WHERE id = ?', id);
    const [gone] = await database.run('SELECT id FROM deleted_users WHERE id = ?', id);
    return { is_known: user !== undefined || gone !== undefined, is_deleted: gone !== undefined };
  }

  async function rename({ fields, session }: Call) {
    const name = fields.nickName();
    if (name === '') throw new Refusal(invalid);
    await database.run('UPDATE users SET nick_name = ? WHERE id = ?', name, session.userId);
    return {};
  }

  async function changeSettings({ fields, session }: Call) {
    const changed = readChangedSettings(fields);
    if (changed.email_notify === 1 && !outgoing.hasMail) {
      throw new ExplainedRefusal('服务器没有设置发信邮箱，暂时无法发送邮件通知');
    }
    // Alone with the user, as two devices may change different settings at the same time.
    return database.transaction(async sql => {
      const [user] = await sql.run<User>('SELECT * FROM users WHERE id = ?', session.userId);
      if (!user) throw sessionOver();
      // Stored values beat defaults, and sent ones beat both. With `email_notify` 1 stored and
      // `app_notify` 0 sent, the row keeps the 1 and gets the 0.
      const settings = { ...readUserSettings(user.settings), ...changed };
      await sql.run('UPDATE users SET settings = ? WHERE id = ?', JSON.stringify(settings), user.id);
      return { settings, notification_targets: notificationTargets(user) };
    }, session.userId);
  }

  async function remove(call: Call) {
    // The app asks again when the answer was lost. The session went with the account.
    if (await deleted.get(call.token)) return {};
    const user = await users.ofSession(call.session);
    // Ends the request before anything is deleted when the password is wrong, and also when the
    // account has none.
    await proof.require(user, call.fields.password(), call);
    // `except` reaches only `bidFarewell`: `deleteUser` deletes all sessions of the user, this one
    // included.
    const by = { now: clock.instant, except: call.session.id };
    await database.transaction(sql => deleteUser(sql, user.id, by), user.id);
    // Noted only after the commit, so a deletion that failed is not taken for done.
    await deleted.set(call.token, 1);
    // The answer does not wait for the rest to be cleared, and a failure there does not spoil it.
    void clearDeleted(database).catch(() => {});
    return {};
  }

  return {
    'GET /user/info': signedIn(info),
    'GET /user/devices': signedIn(otherDevices),
    'GET /user/former': signedIn(former),
    'POST /user/update/nickname': signedIn(rename),
    'POST /user/update/settings': signedIn(changeSettings),
    'POST /user/delete': open(remove),
  };
}
