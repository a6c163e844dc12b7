import { ServiceKey } from '../../app_state/services.ts';
import type { Cancel } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';

interface ShownCalendar {
  /** The chosen day. */
  readonly date: DateTime;
  showDate(date: DateTime): void;
  returnToday(): void;
}

/** The calendar pages in sight, for what acts on the calendar from outside. */
export class CalendarPages {
  /** Leads from anywhere to a day of the calendar. The home page does it: without one there is none. */
  openCalendarAtDate: ((date: DateTime) => void) | null = null;
  private pages: readonly ShownCalendar[] = [];

  /** The one that was opened last. */
  get top(): ShownCalendar | null {
    return this.pages.at(-1) ?? null;
  }

  add(page: ShownCalendar): Cancel {
    this.pages = [...this.pages, page];
    return () => {
      this.pages = this.pages.filter(other => other !== page);
    };
  }
}

export const calendarPagesKey = new ServiceKey<CalendarPages>('calendarPages');
