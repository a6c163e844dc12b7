/** Jobs that share a key run one after the other, others side by side. */
export class KeyedTaskLock {
  private readonly tails = new Map<string, Promise<void>>();

  runWithKey<T>(key: string, job: () => T | Promise<T>): Promise<T> {
    const result = Promise.resolve(this.tails.get(key)).then(job);
    const end = () => {
      if (this.tails.get(key) === tail) this.tails.delete(key);
    };
    const tail: Promise<void> = result.then(end, end);
    this.tails.set(key, tail);
    return result;
  }
}
