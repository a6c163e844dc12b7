import { ChangeNotifier, type Listenable, type ValueNotifier } from '../change/change_notifier.ts';
import type { Cancel, Clock } from './clock.ts';
import type { DateTime } from './date_time.ts';

const minuteMs = 60_000;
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
  private told: DateTime;
  private cancelTimer: Cancel | null = null;

  constructor(
    private readonly clock: Clock,
    private readonly isVisible: ValueNotifier<boolean>,
  ) {
    this.told = clock.now;
    isVisible.listen(() => this.look());
  }

  private get hasListeners(): boolean {
    return this.minuteChanges.hasListeners || this.dayChanges.hasListeners;
  }

  private listenTo(changes: ChangeNotifier, listener: () => void): Cancel {
    if (!this.hasListeners) this.told = this.clock.now;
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
    const { told } = this;
    const { now } = this.clock;
    this.told = now;
    const intoMinute = now.timeOfDay % minuteMs;
    this.cancelTimer = this.clock.after(Math.min(minuteMs - intoMinute, longestWait), () => this.look());
    if (!now.isSameDay(told)) this.dayChanges.notify();
    if (now.reading - intoMinute !== told.reading - (told.timeOfDay % minuteMs)) this.minuteChanges.notify();
  }

  private rest(): void {
    this.cancelTimer?.();
    this.cancelTimer = null;
  }
}
