import { ChangeNotifier, type Listenable, type ValueNotifier } from '../change/change_notifier.ts';
import type { Cancel, Clock } from './clock.ts';

const minuteMs = 60_000;
const minutesPerDay = 24 * 60;
/** Timers stand still while the machine sleeps, so a look now and then finds a clock that has jumped. */
const longestWait = 10_000;

/**
 * Wakes whatever shows the time, when the device's clock shows another minute or another day: by itself, after
 * the machine slept, or because somebody set it. Rests while nobody listens or the window is hidden.
 */
export class Ticker {
  readonly minutes: Listenable = { listen: listener => this.listenTo(this.minuteChanges, listener) };
  readonly days: Listenable = { listen: listener => this.listenTo(this.dayChanges, listener) };

  private readonly minuteChanges = new ChangeNotifier();
  private readonly dayChanges = new ChangeNotifier();
  /** Counted on the device's clock. */
  private toldMinute = 0;
  private cancelTimer: Cancel | null = null;

  constructor(
    private readonly clock: Clock,
    private readonly isVisible: ValueNotifier<boolean>,
  ) {
    isVisible.listen(() => this.look());
  }

  private get hasListeners(): boolean {
    return this.minuteChanges.hasListeners || this.dayChanges.hasListeners;
  }

  private listenTo(changes: ChangeNotifier, listener: () => void): Cancel {
    if (!this.hasListeners) this.toldMinute = Math.floor(this.clock.now.reading / minuteMs);
    const cancel = changes.listen(listener);
    if (!this.cancelTimer) this.look();
    return () => {
      cancel();
      if (!this.hasListeners) this.rest();
    };
  }

  private look(): void {
    this.rest();
    if (!this.isVisible.value || !this.hasListeners) return;
    const { reading } = this.clock.now;
    const minute = Math.floor(reading / minuteMs);
    const told = this.toldMinute;
    this.toldMinute = minute;
    const untilNext = (minute + 1) * minuteMs - reading;
    this.cancelTimer = this.clock.after(Math.min(untilNext, longestWait), () => this.look());
    if (Math.floor(minute / minutesPerDay) !== Math.floor(told / minutesPerDay)) this.dayChanges.notify();
    if (minute !== told) this.minuteChanges.notify();
  }

  private rest(): void {
    this.cancelTimer?.();
    this.cancelTimer = null;
  }
}
