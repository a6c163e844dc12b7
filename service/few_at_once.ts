interface Crowd {
  busy: number;
  readonly waiting: (() => void)[];
}

/** Lets only a few jobs with the same key run at a time. The others wait for them, in their order. */
export class FewAtOnce {
  private readonly crowds = new Map<unknown, Crowd>();

  constructor(
    /** How many may run at a time. It may change meanwhile. */
    public most: number,
  ) {}

  async run<T>(key: unknown, job: () => Promise<T>): Promise<T> {
    const crowd = this.crowds.get(key) ?? { busy: 0, waiting: [] };
    this.crowds.set(key, crowd);
    await new Promise<void>(resolve => {
      crowd.waiting.push(resolve);
      this.letIn(crowd);
    });
    try {
      return await job();
    } finally {
      crowd.busy--;
      this.letIn(crowd);
      if (crowd.busy === 0) this.crowds.delete(key);
    }
  }

  private letIn(crowd: Crowd): void {
    for (const enter of crowd.waiting.splice(0, Math.max(0, this.most - crowd.busy))) {
      crowd.busy++;
      enter();
    }
  }
}
