import { ChangeNotifier, type Listenable, type ValueNotifier } from '../change/change_notifier.ts';
import type { Cancel, Clock } from './clock.ts';

const secondMs = 1_000;
const minuteMs = 60 * secondMs;
const dayMs = 24 * 60 * minuteMs;
/**
 * The longest time between two looks at the clock. Timers stand still while the machine sleeps, so a regular look finds
 * a clock that has jumped.
 */
const longestWait = 10_000;
/** A busy browser calls a timer up to this much too late. */
const usualDelay = 2_000;

/**
 * Notifies whatever shows the time when the device's clock shows another second, minute or day: as time passes, after
 * the machine slept, or because somebody set the clock. It rests while nobody listens or the window is hidden.
 */
export class Ticker {
  readonly seconds: Listenable = { listen: listener => this.listenTo(this.secondChanges, listener) };
  readonly minutes: Listenable = { listen: listener => this.listenTo(this.minuteChanges, listener) };
  readonly days: Listenable = { listen: listener => this.listenTo(this.dayChanges, listener) };

  /** Whether the latest change was noticed late, because the window was hidden or the machine slept. */
  isLate = false;

  private readonly secondChanges = new ChangeNotifier();
  private readonly minuteChanges = new ChangeNotifier();
  private readonly dayChanges = new ChangeNotifier();
  /** What the device's clock showed at the last look. */
  private toldReading = 0;
  /** When the next look was to be. After a sleep it comes later. */
  private dueAt = Infinity;
  private cancelTimer: Cancel | null = null;

  constructor(
    private readonly clock: Clock,
    private readonly isVisible: ValueNotifier<boolean>,
  ) {
    isVisible.listen(() => this.look());
  }

  private get hasListeners(): boolean {
    return this.secondChanges.hasListeners || this.minuteChanges.hasListeners || this.dayChanges.hasListeners;
  }

  private listenTo(changes: ChangeNotifier, listener: () => void): Cancel {
    if (!this.hasListeners) this.toldReading = this.clock.now.reading;
    const isFirst = !changes.hasListeners;
    const cancel = changes.listen(listener);
    // The timer may be waiting for the next minute, while this listener wants seconds.
    if (isFirst) this.look();
    return () => {
      cancel();
      if (!this.hasListeners) this.rest();
    };
  }

  private look(): void {
    this.rest();
    if (!this.isVisible.value || !this.hasListeners) return;
    const { instant, now } = this.clock;
    const { reading } = now;
    const told = this.toldReading;
    this.toldReading = reading;
    const unit = this.secondChanges.hasListeners ? secondMs : minuteMs;
    const untilNext = (Math.floor(reading / unit) + 1) * unit - reading;
    const wait = Math.min(untilNext, longestWait);
    this.isLate = instant > this.dueAt + usualDelay;
    this.dueAt = instant + wait;
    this.cancelTimer = this.clock.after(wait, () => this.look());
    const isAnother = (length: number) => Math.floor(reading / length) !== Math.floor(told / length);
    if (isAnother(dayMs)) this.dayChanges.notify();
    if (isAnother(minuteMs)) this.minuteChanges.notify();
    if (isAnother(secondMs)) this.secondChanges.notify();
  }

  private rest(): void {
    this.cancelTimer?.();
    this.cancelTimer = null;
  }
}
