import { minute, type ServiceClock } from '../service_clock.ts';
import { Refusal } from '../web/refusal.ts';
import { Limit } from './limit.ts';
import { isPasswordOf } from './passwords.ts';
import type { User } from './users.ts';

export const wrongPassword = -3;
export const passwordNeeded = -29;

/** Whether somebody knows the password of a user, and not by trying many. */
export class PasswordProof {
  private readonly tries: Limit;

  constructor(clock: ServiceClock) {
    this.tries = new Limit(clock, 10, 15 * minute);
  }

  async isRight({ id, password: stored }: User, password: string): Promise<boolean> {
    if (stored === null) throw new Refusal(passwordNeeded);
    this.tries.count(String(id));
    const isRight = await isPasswordOf(password, stored);
    if (isRight) this.tries.giveBack(String(id));
    return isRight;
  }

  async require(user: User, password: string): Promise<void> {
    if (!(await this.isRight(user, password))) throw new Refusal(wrongPassword);
  }
}
