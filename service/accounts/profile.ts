import { forgetReports } from '../reports/report_routes.ts';
import { day, minute } from '../service_clock.ts';
import { type Call, open, type Routes, signedIn } from '../web/call.ts';
import { ExplainedRefusal, invalid, Refusal, sessionOver } from '../web/refusal.ts';
import type { AccountParts } from './account_parts.ts';
import { ShortMemory } from './short_memory.ts';
import { readChangedSettings, readSettings } from './user_settings.ts';
import { describeUser, notificationTargets, type User } from './users.ts';

export function profileRoutes({ clock, database, users, sessions, proof, outgoing }: AccountParts): Routes {
  const deleted = new ShortMemory<true>(clock, 10 * minute);

  async function info({ fields, session }: Call) {
    const answer = describeUser(await users.ofSession(session), session.device.device_id);
    const token = fields.text('refresh_token') === '1' ? await sessions.renew(session, day) : null;
    return token === null ? answer : { token, ...answer };
  }

  /** Whoever signs in where another account was learns whether that one is lost. */
  async function former({ fields }: Call) {
    const [user] = await database.run('SELECT id FROM users WHERE id = ?', fields.integer('id'));
    return { is_known: user !== undefined };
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
    return database.transaction(async sql => {
      // A change of nothing, so that other devices wait: each may change another setting.
      const [user] = await sql.run<User>('UPDATE users SET id = id WHERE id = ? RETURNING *', session.userId);
      if (!user) throw sessionOver();
      const settings = { ...readSettings(user.settings), ...changed };
      await sql.run('UPDATE users SET settings = ? WHERE id = ?', JSON.stringify(settings), user.id);
      return { settings, notification_targets: notificationTargets(user) };
    });
  }

  async function remove(call: Call) {
    // The answer may have been lost, and the session went with the account.
    if (deleted.get(call.token)) return {};
    const user = await users.ofSession(call.session);
    await proof.require(user, call.fields.password());
    await database.transaction(async sql => {
      await forgetReports(sql, user.id);
      await sql.run('DELETE FROM users WHERE id = ?', user.id);
    });
    deleted.set(call.token, true);
    return {};
  }

  return {
    'GET /user/info': signedIn(info),
    'GET /user/former': signedIn(former),
    'POST /user/update/nickname': signedIn(rename),
    'POST /user/update/settings': signedIn(changeSettings),
    'POST /user/delete': open(remove),
  };
}
