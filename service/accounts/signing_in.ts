/*
 * Tells whether an address is taken, makes accounts and signs users in. Sign-up and login pass
 * through `attempt`, which limits failed work from unknown places, and end in `beginSession`
 * within a transaction. A sign-up that meets an existing account goes on in `signUpAgain`, where
 * the password decides instead of the code, so a request sent twice still gets its answer.
 */
import { hour } from '../service_clock.ts';
import { TakenError } from '../storage/sql.ts';
import { type Call, open, type Routes } from '../web/call.ts';
import type { Channel } from '../web/fields.ts';
import { ExplainedRefusal, Refusal } from '../web/refusal.ts';
import type { AccountParts } from './account_parts.ts';
import { beginSession } from './begin_session.ts';
import { purposes } from './codes.ts';
import { readDevice } from './device_fields.ts';
import { tooMany } from './limit.ts';
import { hashPassword } from './passwords.ts';
import { guard } from './place_of.ts';
import { SharedLimit } from './shared_limit.ts';

export const unknownAccount = -2;
export const tooManySignUps = -7;
export const taken: Readonly<Record<Channel, number>> = { email: -8, phone: -9 };

/** Fails for whoever is not invited, where only some people may get an account. */
export function requireInvited({ invited }: AccountParts, address: string): void {
  if (invited && !invited.includes(address))
    throw new ExplainedRefusal('这个云服务只接受受邀的账号，请联系它的管理者');
}

/** Requests that find out whether there is an account, make one, and sign in. */
export function signInRoutes(parts: AccountParts): Routes {
  const { database, users, codes, proof } = parts;
  const checks = new SharedLimit(parts, 'checks', 30, hour);

  async function check({ fields, origin }: Call, channel: Channel) {
    const address = fields.address(channel);
    // Counts each question, whatever the answer, and gives none back: after 30 in an hour an
    // origin learns nothing more.
    await checks.count(origin);
    if (await users.find(channel, address)) throw new Refusal(taken[channel]);
    return {};
  }

  async function signUp(call: Call, channel: Channel) {
    const { fields, origin: place } = call;
    const [address, code, password] = [fields.address(channel), fields.code(), fields.password()];
    const use = { purpose: purposes.signUp, channel, address, place };
    const [nickName, device] = [fields.nickName(), readDevice(fields)];
    if (await users.find(channel, address)) return signUpAgain(call, channel);
    requireInvited(parts, address);
    try {
      // Only checks the code. `codes.use` below gets the transaction's `sql`, so the code is used
      // together with the new account and session, or not at all.
      await codes.check(use, code);
    } catch (refusal) {
      // The same request may have come twice, and the other one has used the code since.
      if (await users.find(channel, address)) return signUpAgain(call, channel);
      throw refusal;
    }
    // Hashing is slow on purpose and stays outside the transaction, which would otherwise be held
    // open meanwhile.
    const hash = await hashPassword(password);
    try {
      return await database.transaction(async sql => {
        const id = await users.add(sql, { [channel]: address, password: hash, nick_name: nickName });
        const answer = await beginSession(parts, sql, { id, password: hash }, device);
        await codes.use(sql, use, code);
        return answer;
      });
    } catch (error) {
      // The address was free at the `find` above, but another request may have taken it since;
      // only the insert decides.
      if (error instanceof TakenError) return signUpAgain(call, channel);
      throw error;
    }
  }

  /** The first answer may have been lost: whoever knows the password is let in. */
  async function signUpAgain(call: Call, channel: Channel) {
    const { fields } = call;
    const user = await users.find(channel, fields.address(channel));
    // Uses `isRight` and not `require`: a wrong password gets the same `taken` as an address
    // without a user.
    if (!user || !(await proof.isRight(user, fields.password(), call))) throw new Refusal(taken[channel]);
    return database.transaction(sql => beginSession(parts, sql, user, readDevice(fields)));
  }

  async function logIn(call: Call, channel: Channel) {
    const { fields } = call;
    const [address, password, device] = [fields.address(channel), fields.password(), readDevice(fields)];
    const user = await users.find(channel, address);
    if (!user) throw new Refusal(unknownAccount);
    await proof.require(user, password, call);
    return database.transaction(sql => beginSession(parts, sql, user, device));
  }

  // The user is looked up first because `guard` has to know whether the call comes from one of
  // their devices. From there the work runs uncounted; from elsewhere the try counts for the
  // origin and is given back on success. `refusal` is the answer when that count is full.
  const attempt = (work: typeof logIn, channel: Channel, refusal: number) =>
    open(async call => {
      const user = await users.find(channel, call.fields.address(channel));
      return guard(parts, call, user, refusal, () => work(call, channel));
    });

  return {
    'GET /user/check/email': open(call => check(call, 'email')),
    'GET /user/check/phone': open(call => check(call, 'phone')),
    'POST /user/signup/email': attempt(signUp, 'email', tooManySignUps),
    'POST /user/signup/phone': attempt(signUp, 'phone', tooManySignUps),
    'POST /user/login/email': attempt(logIn, 'email', tooMany),
    'POST /user/login/phone': attempt(logIn, 'phone', tooMany),
  };
}
