import { areLoaded, type DayStore } from '../../app_state/data_store.ts';
import {
  ChangeNotifier,
  type Listenable,
  RevisionCounter,
  ValueNotifier,
} from '../../base/change/change_notifier.ts';
import type { Cancel, Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';

/** What the cards of one kind list. It is worked out when somebody asks, and stays the same object until it changes. */
export interface SummaryPart<T> extends Listenable {
  /**
   * The content. Null at the start, when not all is loaded and there is nothing to show so far: a card then says
   * nothing, not that there is nothing.
   */
  readonly value: T | null;
}

/** Whether some part could not be worked out, and shows what it had before. */
export class SummaryFailure extends ValueNotifier<boolean> {
  readonly tries = new RevisionCounter();

  constructor() {
    super(false);
  }

  retry(): void {
    this.value = false;
    this.tries.increment();
  }
}

export interface PartNeeds<Inputs extends readonly unknown[], T> {
  readonly clock: Clock;
  /** Stores that must be loaded before the part is complete. */
  readonly stores: readonly (Pick<DayStore, 'whenLoaded'> & { readonly isLoaded: boolean })[];
  /** Notifiers after which the part may have changed. */
  readonly changes: readonly Listenable[];
  /**
   * All that the part is made of: the same objects until something changes. Called whenever somebody asks for the part,
   * so it must be quick.
   */
  readonly inputs: () => Inputs;
  readonly build: (today: DateTime, inputs: Inputs) => T;
  /** Replaces what is built by what was known, wherever both are the same. */
  readonly keep: (known: T, built: T) => T;
  /** Whether a value is worth showing before all is loaded. */
  readonly isShownEarly?: (value: T) => boolean;
  readonly failure: SummaryFailure;
}

/** The least time between two notifications, in milliseconds. The first of many changes is told at once. */
const pause = 100;

/**
 * A part that is made again only when its day or one of its inputs has changed, and somebody asks. While nobody
 * listens, nothing happens.
 */
export class KeptPart<Inputs extends readonly unknown[], T> implements SummaryPart<T> {
  private readonly changed = new ChangeNotifier();
  private ends: readonly Cancel[] = [];
  private madeOf: readonly unknown[] = [];
  private kept: T | null = null;
  private isPausing = false;
  private hasMore = false;

  constructor(private readonly needs: PartNeeds<Inputs, T>) {}

  get value(): T | null {
    const { isShownEarly } = this.needs;
    if (this.isLoaded) return this.current;
    const value = isShownEarly ? this.current : null;
    return value !== null && isShownEarly?.(value) ? value : null;
  }

  listen(listener: () => void): Cancel {
    if (!this.changed.hasListeners) this.follow();
    const end = this.changed.listen(listener);
    return () => {
      end();
      if (!this.changed.hasListeners) this.rest();
    };
  }

  private get isLoaded(): boolean {
    return this.needs.stores.every(store => store.isLoaded);
  }

  private get current(): T | null {
    const { clock, inputs, build, keep, failure } = this.needs;
    const { today } = clock;
    const current = inputs();
    const madeOf = [today.epochDay, failure.tries.value, ...current];
    if (madeOf.every((input, index) => input === this.madeOf[index])) return this.kept;
    this.madeOf = madeOf;
    try {
      const built = build(today, current);
      this.kept = this.kept === null ? built : keep(this.kept, built);
    } catch (error) {
      console.error('我的主页刷新失败:', error);
      // A page may just be drawing, and must not be changed meanwhile.
      clock.after(0, () => {
        failure.value = true;
      });
    }
    return this.kept;
  }

  private follow(): void {
    const { changes, failure, stores } = this.needs;
    this.ends = [...changes, failure.tries].map(change => change.listen(() => this.tell()));
    if (!this.isLoaded) void areLoaded(...stores).then(() => this.tell());
  }

  private rest(): void {
    for (const end of this.ends) end();
    this.ends = [];
  }

  private tell(): void {
    this.hasMore = this.isPausing;
    if (this.isPausing) return;
    this.isPausing = true;
    this.needs.clock.after(pause, () => {
      this.isPausing = false;
      if (this.hasMore) this.tell();
    });
    this.changed.notify();
  }
}
