import { withTimeLimit } from '../../base/async/time_limit.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { UserManager } from '../../cloud/session/user_manager.ts';

/** So long, notices of what was missed wait for the answer. */
const patience = 5_000;

/** Up to when other devices of the account have told what was due since `from`; 0 when nobody knows. Never fails. */
export async function findToldUntil(clock: Clock, users: UserManager, from: number): Promise<number> {
  try {
    const asked = users.getJson('reminders/told_until', { from: String(from) }, { authorised: true });
    return parseInteger((await withTimeLimit(clock, patience, asked)).data?.told_until) ?? 0;
  } catch (error) {
    console.error('[findToldUntil]', error);
    return 0;
  }
}
