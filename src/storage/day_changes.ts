import { ServiceKey } from '../app_state/services.ts';
import { ChangeNotifier, type Listenable } from '../base/change/change_notifier.ts';
import type { Cancel, Clock } from '../base/time/clock.ts';
import type { DateTime } from '../base/time/date_time.ts';

/** A range of days, both ends included, as numbers of days since 1970 in the device's calendar. */
export interface DaySpan {
  readonly first: number;
  readonly last: number;
}

const allDays: DaySpan = { first: Number.NEGATIVE_INFINITY, last: Number.POSITIVE_INFINITY };

export function otherDays(days: readonly DaySpan[]): readonly DaySpan[] {
  const others: DaySpan[] = [];
  let next = allDays.first;
  for (const { first, last } of [...days].sort((a, b) => a.first - b.first)) {
    if (first > next) others.push({ first: next, last: first - 1 });
    next = Math.max(next, last + 1);
  }
  return [...others, { first: next, last: allDays.last }];
}

/**
 * Tells pages which days of the calendar have changed, by events, todos, notes or shown calendars alike. A page draws
 * again only when one of its days is among them, and once for many changes in a row.
 */
export class DayChanges {
  private readonly caches = new ChangeNotifier();
  private readonly pages = new ChangeNotifier();
  private reported: readonly DaySpan[] = [];
  private told: readonly DaySpan[] = [];
  private untold: readonly DaySpan[] = [];
  private isPausing = false;

  constructor(private readonly clock: Clock) {}

  report(days: readonly DaySpan[] = [allDays]): void {
    this.reported = days;
    this.caches.notify();
    // Without an open page nobody has to be told: a page that opens later reads everything anyway.
    if (!this.pages.hasListeners) return;
    this.untold = [...this.untold, ...days];
    if (!this.isPausing) this.tellPages();
  }

  /** Listens for caches of computed items, which must be empty before any page asks for them. */
  beforePages(listener: (days: readonly DaySpan[]) => void): Cancel {
    return this.caches.listen(() => listener(this.reported));
  }

  /** Notifies a page that shows these days. */
  ofDays(firstDay: DateTime, lastDay: DateTime): Listenable {
    const isShown = ({ first, last }: DaySpan) => first <= lastDay.epochDay && last >= firstDay.epochDay;
    return {
      listen: listener =>
        this.pages.listen(() => {
          if (this.told.some(isShown)) listener();
        }),
    };
  }

  private tellPages(): void {
    this.isPausing = true;
    this.clock.after(50, () => {
      this.isPausing = false;
      if (this.untold.length > 0) this.tellPages();
    });
    this.told = this.untold;
    this.untold = [];
    this.pages.notify();
  }
}

export const dayChangesKey = new ServiceKey<DayChanges>('dayChanges');
