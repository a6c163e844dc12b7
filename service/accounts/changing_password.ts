import { type Call, open, type Routes } from '../web/call.ts';
import type { Channel } from '../web/fields.ts';
import { invalid, Refusal } from '../web/refusal.ts';
import type { AccountParts } from './account_parts.ts';
import { beginSession } from './begin_session.ts';
import { purposes } from './codes.ts';
import { readDevice } from './device_fields.ts';
import { tooMany } from './limit.ts';
import { wrongPassword } from './password_proof.ts';
import { hashPassword, isPasswordOf } from './passwords.ts';
import { unknownAccount } from './signing_in.ts';

/** A new password ends all sessions but that of whoever set it. */
export function passwordRoutes(parts: AccountParts): Routes {
  const { database, users, sessions, codes, proof, strangers } = parts;

  async function reset({ fields }: Call, channel: Channel) {
    const [address, code, password] = [fields.address(channel, 'account'), fields.code(), fields.password()];
    const device = readDevice(fields);
    const user = await users.find(channel, address);
    if (!user) throw new Refusal(unknownAccount);
    try {
      codes.check(purposes.reset, channel, address, code);
    } catch (refusal) {
      // The answer may have been lost: then this is the password already.
      if (user.password === null || !(await proof.isRight(user, password))) throw refusal;
      const { token } = await database.transaction(sql => beginSession(parts, sql, user, device));
      return { token };
    }
    const hash = await hashPassword(password);
    return database.transaction(async sql => {
      await sql.run('UPDATE users SET password = ? WHERE id = ?', hash, user.id);
      await sessions.endAll(sql, user.id);
      const { token } = await beginSession(parts, sql, { id: user.id, password: hash }, device);
      codes.use(purposes.reset, channel, address, code);
      return { token };
    });
  }

  async function change({ fields, session }: Call) {
    const [old, password] = [fields.password('old_password'), fields.password()];
    const user = await users.ofSession(session);
    if (old === password) {
      // The app only asks whether it is right.
      await proof.require(user, old);
      return { token: session.token };
    }
    const isProved = await proof.isRight(user, old);
    // After a lost answer the app asks again, and the new one is there already.
    if (!isProved && !(await isPasswordOf(password, user.password ?? ''))) throw new Refusal(wrongPassword);
    const hash = await hashPassword(password);
    return database.transaction(async sql => {
      const changed = await sql.run(
        'UPDATE users SET password = ? WHERE id = ? AND password = ? RETURNING id',
        hash,
        user.id,
        user.password,
      );
      if (changed.length === 0) throw new Refusal(wrongPassword);
      await sessions.endAll(sql, user.id);
      return { token: await sessions.begin(sql, user.id, session.device, session.token) };
    });
  }

  const update = (call: Call) => {
    const type = call.fields.text('type');
    if (type === 'password') return change(call);
    if (type !== 'email' && type !== 'phone') throw new Refusal(invalid);
    return strangers.guard(call.origin, tooMany, () => reset(call, type));
  };
  return { 'POST /user/update/password': open(update) };
}
