import { ServiceKey } from '../app_state/services.ts';
import { ChangeNotifier, type Listenable } from '../base/change/change_notifier.ts';
import type { Cancel, Clock } from '../base/time/clock.ts';
import type { DateTime } from '../base/time/date_time.ts';

/** Days of the device's calendar by their number since 1970, both included. */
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
 * Says which days of the calendar have changed, whatever it was: events, todos, notes, the calendars that are shown.
 * So a page draws again only when it shows them, and once for many changes in a row.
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
    // A page that comes later begins with all of this: at the start of the app there are many changes and no page yet.
    if (!this.pages.hasListeners) return;
    this.untold = [...this.untold, ...days];
    if (!this.isPausing) this.tellPages();
  }

  /** For whatever keeps computed items: told at once, before any page asks for them. */
  beforePages(listener: (days: readonly DaySpan[]) => void): Cancel {
    return this.caches.listen(() => listener(this.reported));
  }

  /** For a page that shows these days. */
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
