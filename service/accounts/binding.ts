import { type Sql, TakenError } from '../storage/sql.ts';
import { type Call, type Routes, signedIn } from '../web/call.ts';
import type { Channel } from '../web/fields.ts';
import { invalid, Refusal } from '../web/refusal.ts';
import type { AccountParts } from './account_parts.ts';
import { purposes } from './codes.ts';
import { passwordNeeded } from './password_proof.ts';
import { hashPassword } from './passwords.ts';
import { placeOf } from './place_of.ts';
import { taken } from './signing_in.ts';
import { type SignInWay, signInWays, type User } from './users.ts';

const lastWay = -28;

export function bindingRoutes({ database, users, sessions, codes }: AccountParts): Routes {
  async function bind({ fields, session, origin: place }: Call, channel: Channel) {
    const [address, code] = [fields.address(channel), fields.code()];
    const password = fields.has('password') ? fields.password() : null;
    const user = await users.ofSession(session);
    // The app asks again when the answer was lost.
    if (user[channel] === address) return {};
    if (user.password === null && password === null) throw new Refusal(passwordNeeded);
    const use = { purpose: purposes.bind, channel, address, place };
    await codes.check(use, code);
    const hash = user.password ?? (await hashPassword(password ?? ''));
    try {
      await database.transaction(async sql => {
        // An address that the user already has is not replaced. It can only be removed, with a code of its own.
        const bound = await sql.run(
          `UPDATE users SET ${channel} = ?, password = COALESCE(password, ?)
           WHERE id = ? AND ${channel} IS NULL RETURNING id`,
          address,
          hash,
          user.id,
        );
        if (bound.length === 0) throw new Refusal(invalid);
        await codes.use(sql, use, code);
      });
    } catch (error) {
      throw error instanceof TakenError ? new Refusal(taken[channel]) : error;
    }
    return {};
  }

  async function unbind(call: Call, channel: Channel) {
    const code = call.fields.code();
    const user = await users.ofSession(call.session);
    const address = user[channel];
    if (address === null) return {};
    const { name: place } = await placeOf(call, user, sessions);
    const use = { purpose: purposes.bind, channel, address, place };
    await codes.check(use, code);
    await database.transaction(async sql => {
      await removeWay(sql, user, channel);
      await codes.use(sql, use, code);
    });
    return {};
  }

  return {
    'POST /user/bind/email': signedIn(call => bind(call, 'email')),
    'POST /user/bind/phone': signedIn(call => bind(call, 'phone')),
    'POST /user/unbind/email': signedIn(call => unbind(call, 'email')),
    'POST /user/unbind/phone': signedIn(call => unbind(call, 'phone')),
  };
}

/** Removes a way to sign in. One is always left, also when another device removes another one at the same time. */
export async function removeWay(sql: Sql, user: User, way: SignInWay): Promise<void> {
  const others = signInWays.filter(other => other !== way).map(other => `${other} IS NOT NULL`);
  const removed = await sql.run(
    `UPDATE users SET ${way} = NULL WHERE id = ? AND ${way} = ? AND (${others.join(' OR ')}) RETURNING id`,
    user.id,
    user[way],
  );
  if (removed.length === 0) throw new Refusal(lastWay);
}
