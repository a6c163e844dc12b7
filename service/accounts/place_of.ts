import type { Call } from '../web/call.ts';
import type { Sessions } from './sessions.ts';
import type { SharedLimit } from './shared_limit.ts';
import type { User } from './users.ts';

/** Where a request about a user comes from. Tries are counted by place. */
export interface Place {
  readonly name: string;
  /**
   * Whether it is a device of the user, whose name nobody else knows. Otherwise it is a network, with strangers in it.
   */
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

/**
 * Does the work. Strangers may be many in one network, and only so much of their work may fail. On a device of the
 * user, nothing is counted.
 */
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
