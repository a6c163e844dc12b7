interface Run<T> {
  readonly isFull: boolean;
  readonly ended: Promise<T>;
}

/**
 * Lets one run take place for each key at a time. Whoever asks meanwhile shares it; only a full one is more, and so
 * comes after it.
 */
export class SharedRuns<T> {
  private readonly runs = new Map<string, Run<T>>();

  run(key: string, isFull: boolean, work: () => Promise<T>): Promise<T> {
    const running = this.runs.get(key);
    if (running && (running.isFull || !isFull)) return running.ended;
    const ended = (async () => {
      await running?.ended.catch(() => {});
      return work();
    })().finally(() => {
      if (this.runs.get(key) === run) this.runs.delete(key);
    });
    const run = { isFull, ended };
    this.runs.set(key, run);
    return ended;
  }
}
