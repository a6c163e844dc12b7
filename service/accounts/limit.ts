import type { ServiceClock } from '../service_clock.ts';
import { Refusal } from '../web/refusal.ts';
import { ShortMemory } from './short_memory.ts';

export const tooMany = -26;

/** So many tries in so much time, for each key. */
export class Limit {
  private readonly tries: ShortMemory<{ count: number }>;

  constructor(
    clock: ServiceClock,
    private readonly most: number,
    milliseconds: number,
  ) {
    this.tries = new ShortMemory(clock, milliseconds);
  }

  /** Counts before the outcome is known, or many tries at once would all pass. */
  count(key: string, code = tooMany, status?: number, retryAfterSeconds?: number): void {
    const tries = this.tries.get(key) ?? { count: 0 };
    if (tries.count >= this.most) throw new Refusal(code, status, retryAfterSeconds);
    if (tries.count === 0) this.tries.set(key, tries);
    tries.count++;
  }

  /** It was no try that counts. */
  giveBack(key: string): void {
    const tries = this.tries.get(key);
    if (tries && tries.count > 0) tries.count--;
  }

  /** Only work that fails is a try. */
  async guard<T>(key: string, code: number, work: () => Promise<T>): Promise<T> {
    this.count(key, code);
    const result = await work();
    this.giveBack(key);
    return result;
  }
}
