import { BaseClock, type Cancel } from '../../src/base/time/clock.ts';

interface Timer {
  readonly due: number;
  readonly call: () => void;
}

/** A clock that stands still until a test moves it. */
export class ManualClock extends BaseClock {
  private elapsed = 0;
  private readonly timers = new Set<Timer>();

  /** May be set, as a user sets the clock or a machine wakes up: no timer runs by that. */
  constructor(public instant: number) {
    super();
  }

  after(milliseconds: number, call: () => void): Cancel {
    const timer = { due: this.elapsed + Math.max(0, milliseconds), call };
    this.timers.add(timer);
    return () => this.timers.delete(timer);
  }

  /** Lets time pass, with each timer at its moment, also those set on the way. */
  advance(milliseconds: number): void {
    const end = this.elapsed + milliseconds;
    for (let next = this.nextTimer(); next && next.due <= end; next = this.nextTimer()) {
      this.moveTo(next.due);
      this.timers.delete(next);
      next.call();
    }
    this.moveTo(end);
  }

  private nextTimer(): Timer | undefined {
    return [...this.timers].sort((a, b) => a.due - b.due)[0];
  }

  private moveTo(elapsed: number): void {
    this.instant += elapsed - this.elapsed;
    this.elapsed = elapsed;
  }
}
