/*
 * Makes a code for an address and sends it by mail or text message. `send` first applies the limit
 * of the place and the rules of the purpose, then the waiting time and the limits of the address,
 * and only then lets `codes` make the code. When sending fails, the code and the later counts are
 * taken back.
 */
import { day, hour } from '../service_clock.ts';
import { type Call, open, type Routes } from '../web/call.ts';
import type { Channel } from '../web/fields.ts';
import { invalid, Refusal } from '../web/refusal.ts';
import type { AccountParts } from './account_parts.ts';
import { type CodePurpose, purposes } from './codes.ts';
import { tooMany } from './limit.ts';
import { placeOf } from './place_of.ts';
import { SharedLimit } from './shared_limit.ts';
import { requireInvited, taken, tooManySignUps, unknownAccount } from './signing_in.ts';

const notSent: Readonly<Record<Channel, number>> = { email: -23, phone: -6 };

export function codeRoutes(parts: AccountParts): Routes {
  const { users, sessions, codes, outgoing } = parts;
  const ofPlace = new SharedLimit(parts, 'codes of a place', 20, hour);
  // Whoever asks for codes for somebody else's address neither uses up those of its owner nor fills the mailbox.
  const ofBoth = new SharedLimit(parts, 'codes for a place', 10, day);
  // Only places that are not a known device count here: ten networks with 10 codes each reach the
  // 100, and an eleventh gets none until the day is over.
  const ofAddress = new SharedLimit(parts, 'codes for an address', 100, day);

  async function send(call: Call, channel: Channel) {
    const { fields } = call;
    const address = fields.address(channel);
    const purpose = readPurpose(fields.text('from'));
    const refusal = purpose === purposes.signUp ? tooManySignUps : tooMany;
    const user = await users.find(channel, address);
    // At a sign-up for a free address `user` is null, so the place is the origin of the call;
    // `signUp` checks the code with the origin, too.
    const { name: place, isKnown } = await placeOf(call, user, sessions);
    // Comes before the answers that tell whether an account exists, so asking for that is limited
    // too. This count is not given back.
    await ofPlace.count(place, refusal);
    if (purpose === purposes.signUp && user) throw new Refusal(taken[channel]);
    if (purpose === purposes.signUp) requireInvited(parts, address);
    if (purpose === purposes.reset && !user) throw new Refusal(unknownAccount);

    const use = { purpose, channel, address, place };
    const secondsLeft = await codes.secondsLeft(use);
    // Ends a request that comes too early before it costs one of the day's tries.
    if (secondsLeft > 0) throw new Refusal(refusal, 200, secondsLeft);
    const both = `${address} ${place}`;
    await ofBoth.count(both, refusal);
    if (!isKnown) await ofAddress.count(address, refusal);
    const code = await codes.make(use);
    // Another request in the same moment has got the code.
    if (code === null) throw new Refusal(refusal, 200, await codes.secondsLeft(use));
    try {
      await outgoing.sendCode(channel, address, code);
    } catch {
      await codes.forget(use);
      await ofBoth.giveBack(both);
      if (!isKnown) await ofAddress.giveBack(address);
      throw new Refusal(notSent[channel]);
    }
    return {};
  }

  return {
    'POST /user/email_code': open(call => send(call, 'email')),
    'POST /user/sms_code': open(call => send(call, 'phone')),
  };
}

function readPurpose(text: string): CodePurpose {
  const purpose = Object.values(purposes).find(known => known === text);
  if (!purpose) throw new Refusal(invalid);
  return purpose;
}
