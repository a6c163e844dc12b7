import type { Call } from '../web/call.ts';
import type { Sessions } from './sessions.ts';
import type { SharedLimit } from './shared_limit.ts';
import type { User } from './users.ts';

/** Where somebody is who asks about a user, for what is counted by place. */
export interface Place {
  readonly name: string;
  /** It is a device of the user, of which nobody else knows the name. Else it is a network, with strangers in it. */
  readonly isKnown: boolean;
}

export async function placeOf(
  call: Call,
  user: Pick<User, 'id'> | null,
  sessions: Pick<Sessions, 'hasDevice'>,
): Promise<Place> {
  const isSignedIn = user !== null && call.sessionId !== null && call.session.userId === user.id;
  const device = isSignedIn ? call.session.device.device_id || call.session.id : call.deviceId;
  const isKnown = isSignedIn || (user !== null && (await sessions.hasDevice(user.id, device)));
  return { name: isKnown ? device : call.origin, isKnown };
}

/** Of strangers, who may be many in one network, only so much work may fail. It counts for nobody on a device of their own. */
export async function guard<T>(
  {
    sessions,
    strangers,
  }: { readonly sessions: Pick<Sessions, 'hasDevice'>; readonly strangers: SharedLimit },
  call: Call,
  user: Pick<User, 'id'> | null,
  refusal: number,
  work: () => Promise<T>,
): Promise<T> {
  const { isKnown } = await placeOf(call, user, sessions);
  return isKnown ? work() : strangers.guard(call.origin, refusal, work);
}
