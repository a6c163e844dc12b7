import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel, Clock } from '../../base/time/clock.ts';

/** Holds one message for a while. A newer one takes its place at once. */
export class MessageSlot<T extends object> extends ValueNotifier<T | null> {
  /** How many messages there were: tells two equal ones apart. */
  count = 0;
  shownAt = Number.NEGATIVE_INFINITY;
  private milliseconds = 0;
  private cancelTimer: Cancel = () => {};

  constructor(private readonly clock: Clock) {
    super(null);
  }

  /** The call returned takes the message away, unless a newer one stands there. */
  show(message: T, milliseconds: number): Cancel {
    this.count += 1;
    this.shownAt = this.clock.instant;
    this.value = message;
    this.milliseconds = milliseconds;
    this.release();
    return () => {
      if (this.value === message) this.clear();
    };
  }

  clear(): void {
    this.cancelTimer();
    this.value = null;
  }

  /** Keeps the message while the pointer or the focus rests on it. */
  hold(): void {
    this.cancelTimer();
  }

  release(): void {
    this.cancelTimer();
    this.cancelTimer = this.clock.after(this.milliseconds, () => this.clear());
  }
}
