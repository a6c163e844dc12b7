import { Refusal } from '../web/refusal.ts';
import { tooMany } from './limit.ts';
import { SharedMemory } from './shared_memory.ts';

/** Allows so many tries in so much time, for each key, whichever process they reach. */
export class SharedLimit {
  private readonly tries: SharedMemory;

  constructor(
    parts: ConstructorParameters<typeof SharedMemory>[0],
    subject: string,
    private readonly most: number,
    milliseconds: number,
  ) {
    this.tries = new SharedMemory(parts, subject, milliseconds);
  }

  /**
   * Fails when there were too many tries. Counts this one before its outcome is known, or many at once would all pass.
   */
  async count(key: string, code = tooMany): Promise<void> {
    if (!(await this.tries.countUp(key, this.most))) throw new Refusal(code);
  }

  /** Takes back a try that does not count. */
  giveBack(key: string): Promise<void> {
    return this.tries.countDown(key);
  }

  /** Does the work, which counts as a try only when it fails. */
  async guard<T>(key: string, code: number, work: () => Promise<T>): Promise<T> {
    await this.count(key, code);
    const result = await work();
    await this.giveBack(key);
    return result;
  }
}
