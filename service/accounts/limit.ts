import type { ServiceClock } from '../service_clock.ts';
import { Refusal } from '../web/refusal.ts';
import { ShortMemory } from './short_memory.ts';

export const tooMany = -26;

/** Allows so many tries in so much time, for each key. */
export class Limit {
  private readonly tries: ShortMemory<{ count: number }>;

  constructor(
    clock: ServiceClock,
    private readonly most: number,
    milliseconds: number,
  ) {
    this.tries = new ShortMemory(clock, milliseconds);
  }

  /**
   * Fails when there were too many tries. Counts this one before its outcome is known, or many at once would all pass.
   */
  count(key: string, code = tooMany, status?: number, retryAfterSeconds?: number): void {
    const tries = this.tries.get(key) ?? { count: 0 };
    if (tries.count >= this.most) throw new Refusal(code, status, retryAfterSeconds);
    if (tries.count === 0) this.tries.set(key, tries);
    tries.count++;
  }

  /** Takes back a try that does not count. */
  giveBack(key: string): void {
    const tries = this.tries.get(key);
    if (tries && tries.count > 0) tries.count--;
  }

  /** Does the work, which counts as a try only when it fails. */
  async guard<T>(key: string, code: number, work: () => Promise<T>): Promise<T> {
    this.count(key, code);
    const result = await work();
    this.giveBack(key);
    return result;
  }
}
