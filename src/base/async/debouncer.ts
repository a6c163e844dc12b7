import type { Cancel, Clock } from '../time/clock.ts';

/** Makes one call for many requests, once there was none for so many milliseconds. */
export class Debouncer {
  private cancelTimer: Cancel | null = null;
  private running: Promise<void> | null = null;

  constructor(
    private readonly clock: Clock,
    private readonly milliseconds: number,
    private readonly call: () => void | Promise<void>,
  ) {}

  get isWaiting(): boolean {
    return this.cancelTimer !== null;
  }

  schedule(): void {
    this.cancel();
    this.cancelTimer = this.clock.after(this.milliseconds, () => {
      this.cancelTimer = null;
      this.start().catch(error => console.error('[Debouncer]', error));
    });
  }

  /** Makes a waiting call at once. Resolves or fails with it, or with a call that is still running. */
  async flush(): Promise<void> {
    if (!this.isWaiting) return this.running ?? undefined;
    this.cancel();
    return this.start();
  }

  cancel(): void {
    this.cancelTimer?.();
    this.cancelTimer = null;
  }

  private start(): Promise<void> {
    const outcome = (async () => this.call())().finally(() => {
      if (this.running === outcome) this.running = null;
    });
    this.running = outcome;
    return outcome;
  }
}
