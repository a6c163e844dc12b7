/**
 * Jobs that share a key run one after the other, others side by side. An exclusive job waits for all of them and
 * takes the place of the keyed jobs that had not started yet.
 */
export class KeyedTaskLock {
  private readonly tails = new Map<string, Promise<void>>();
  private globalTail: Promise<void> = Promise.resolve();
  private epoch = 0;

  runWithKey<T>(key: string, job: () => T | Promise<T>): Promise<T | undefined> {
    return this.runLocked([key], job);
  }

  /** Gives undefined without running the job when an exclusive job was queued before it could start. */
  runLocked<T>(keys: Iterable<string>, job: () => T | Promise<T>): Promise<T | undefined> {
    const { epoch } = this;
    const ownKeys = new Set(keys);
    const before = [...ownKeys].map(key => this.tails.get(key));
    const result = Promise.all([this.globalTail, ...before]).then(() =>
      this.epoch === epoch ? job() : undefined,
    );
    const tail: Promise<void> = endOf(result).then(() => {
      for (const key of ownKeys) if (this.tails.get(key) === tail) this.tails.delete(key);
    });
    for (const key of ownKeys) this.tails.set(key, tail);
    return result;
  }

  runExclusive<T>(job: () => T | Promise<T>): Promise<T> {
    this.epoch++;
    const result = Promise.all([this.globalTail, ...this.tails.values()]).then(() => job());
    this.globalTail = endOf(result);
    return result;
  }
}

function endOf(job: Promise<unknown>): Promise<void> {
  return job.then(
    () => {},
    () => {},
  );
}
