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
import { guard, placeOf } from './place_of.ts';
import { unknownAccount } from './signing_in.ts';
import type { User } from './users.ts';

/** A new password ends all sessions but that of whoever set it. */
export function passwordRoutes(parts: AccountParts): Routes {
  const { database, users, sessions, codes, proof } = parts;

  async function reset(call: Call, channel: Channel) {
    const address = call.fields.address(channel, 'account');
    const user = await users.find(channel, address);
    return guard(parts, call, user, tooMany, () => resetFor(user, call, channel, address));
  }

  async function resetFor(user: User | null, call: Call, channel: Channel, address: string) {
    const { fields } = call;
    const [code, password] = [fields.code(), fields.password()];
    const device = readDevice(fields);
    if (!user) throw new Refusal(unknownAccount);
    const { name: place } = await placeOf(call, user, sessions);
    const use = { purpose: purposes.reset, channel, address, place };
    try {
      await codes.check(use, code);
    } catch (refusal) {
      // The app asks again when the answer was lost: then the user has this password already.
      if (user.password === null || !(await proof.isRight(user, password, call))) throw refusal;
      const { token } = await database.transaction(sql => beginSession(parts, sql, user, device));
      return { token };
    }
    const hash = await hashPassword(password);
    return database.transaction(async sql => {
      await sql.run('UPDATE users SET password = ? WHERE id = ?', hash, user.id);
      await sessions.endAll(sql, user.id);
      const { token } = await beginSession(parts, sql, { id: user.id, password: hash }, device);
      await codes.use(sql, use, code);
      return { token };
    });
  }

  async function change(call: Call) {
    const { fields, session } = call;
    const [old, password] = [fields.password('old_password'), fields.password()];
    const user = await users.ofSession(session);
    if (old === password) {
      // The app only asks whether the password is right.
      await proof.require(user, old, call);
      return { token: session.token };
    }
    const isProved = await proof.isRight(user, old, call);
    // After a lost answer the app asks again, and the new password is there already.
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
      return { token: await sessions.endOthers(sql, session) };
    });
  }

  const update = (call: Call) => {
    const type = call.fields.text('type');
    if (type === 'password') return change(call);
    if (type !== 'email' && type !== 'phone') throw new Refusal(invalid);
    return reset(call, type);
  };
  return { 'POST /user/update/password': open(update) };
}
