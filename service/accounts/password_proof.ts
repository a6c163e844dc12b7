/*
 * Compares a password with the stored hash behind two counts kept in the database. `isRight` finds
 * out with `placeOf` where the request comes from, counts the try, compares, and takes the try
 * back when the password was right. `require` turns a wrong one into a refusal.
 */
import { minute, type ServiceClock } from '../service_clock.ts';
import type { Database } from '../storage/sql.ts';
import type { Call } from '../web/call.ts';
import { Refusal } from '../web/refusal.ts';
import { isPasswordOf } from './passwords.ts';
import { placeOf } from './place_of.ts';
import type { Sessions } from './sessions.ts';
import { SharedLimit } from './shared_limit.ts';
import type { User } from './users.ts';

export const wrongPassword = -3;
export const passwordNeeded = -29;

interface ProofParts {
  readonly clock: ServiceClock;
  readonly database: Database;
  readonly sessions: Pick<Sessions, 'hasDevice'>;
}

/**
 * Finds out whether somebody knows a user's password, and lets nobody try many. The devices of a user have tries of
 * their own: no stranger can use them up.
 */
export class PasswordProof {
  private readonly ofOne: SharedLimit;
  private readonly ofStrangers: SharedLimit;

  constructor(private readonly parts: ProofParts) {
    this.ofOne = new SharedLimit(parts, 'password', 10, 15 * minute);
    // Counts per user over all unknown networks together: three networks with 10 wrong passwords
    // each reach the 30, and a fourth is refused at its first try.
    this.ofStrangers = new SharedLimit(parts, 'passwords of strangers', 30, 15 * minute);
  }

  async isRight(user: User, password: string, call: Call): Promise<boolean> {
    const { id, password: stored } = user;
    // A user without a password is refused before anything is counted.
    if (stored === null) throw new Refusal(passwordNeeded);
    const { name, isKnown } = await placeOf(call, user, this.parts.sessions);
    const one = `${id} ${name}`;
    await this.ofOne.count(one);
    if (!isKnown) await this.ofStrangers.count(`${id}`);
    const isRight = await isPasswordOf(password, stored);
    if (isRight) await this.ofOne.giveBack(one);
    if (isRight && !isKnown) await this.ofStrangers.giveBack(`${id}`);
    return isRight;
  }

  async require(user: User, password: string, call: Call): Promise<void> {
    if (!(await this.isRight(user, password, call))) throw new Refusal(wrongPassword);
  }
}
