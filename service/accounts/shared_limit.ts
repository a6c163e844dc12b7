import { Refusal } from '../web/refusal.ts';
import { tooMany } from './limit.ts';
import { SharedMemory } from './shared_memory.ts';

/** So many tries in so much time, for each key, whichever process they reach. */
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

  /** Counts before the outcome is known, or many tries at once would all pass. */
  async count(key: string, code = tooMany): Promise<void> {
    if (!(await this.tries.countUp(key, this.most))) throw new Refusal(code);
  }

  /** It was no try that counts. */
  giveBack(key: string): Promise<void> {
    return this.tries.countDown(key);
  }

  /** Only work that fails is a try. */
  async guard<T>(key: string, code: number, work: () => Promise<T>): Promise<T> {
    await this.count(key, code);
    const result = await work();
    await this.giveBack(key);
    return result;
  }
}
