import { day, hour } from '../service_clock.ts';
import { type Call, open, type Routes } from '../web/call.ts';
import type { Channel } from '../web/fields.ts';
import { invalid, Refusal } from '../web/refusal.ts';
import type { AccountParts } from './account_parts.ts';
import { type Purpose, purposes } from './codes.ts';
import { Limit, tooMany } from './limit.ts';
import { taken, tooManySignUps, unknownAccount } from './signing_in.ts';

const notSent: Readonly<Record<Channel, number>> = { email: -23, phone: -6 };

export function codeRoutes({ clock, users, codes, outgoing }: AccountParts): Routes {
  const ofOrigin = new Limit(clock, 20, hour);
  const ofAddress = new Limit(clock, 10, day);

  async function send({ fields, origin }: Call, channel: Channel) {
    const address = fields.address(channel);
    const purpose = readPurpose(fields.text('from'));
    const refusal = purpose === purposes.signUp ? tooManySignUps : tooMany;
    ofOrigin.count(origin, refusal);
    const isNew = !(await users.find(channel, address));
    if (purpose === purposes.signUp && !isNew) throw new Refusal(taken[channel]);
    if (purpose === purposes.reset && isNew) throw new Refusal(unknownAccount);

    const secondsLeft = codes.secondsLeft(purpose, address);
    if (secondsLeft > 0) throw new Refusal(refusal, 200, secondsLeft);
    ofAddress.count(address, refusal);
    try {
      await outgoing.sendCode(channel, address, codes.make(purpose, address));
    } catch {
      codes.forget(purpose, address);
      ofAddress.giveBack(address);
      throw new Refusal(notSent[channel]);
    }
    return {};
  }

  return {
    'POST /user/email_code': open(call => send(call, 'email')),
    'POST /user/sms_code': open(call => send(call, 'phone')),
  };
}

function readPurpose(text: string): Purpose {
  const purpose = Object.values(purposes).find(known => known === text);
  if (!purpose) throw new Refusal(invalid);
  return purpose;
}
