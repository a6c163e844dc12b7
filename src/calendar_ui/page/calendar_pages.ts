import { ServiceKey } from '../../app_state/services.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { CalendarInSight } from '../../events/operations/calendar_in_sight.ts';

interface ShownCalendar {
  /** The chosen day. */
  readonly date: DateTime;
  /** The day for new items. Undefined where no day is seen to be chosen. */
  readonly newItemDay?: DateTime | undefined;
  showDate(date: DateTime): void;
  returnToday(): void;
  /** Whether a day is in sight. Missing where only the chosen day is. */
  showsDay?(day: DateTime): boolean;
  /** The calendars to which the user has narrowed it. */
  readonly singledOut?: ReadonlySet<string> | undefined;
}

const none: ReadonlySet<string> = new Set();

/** The calendar pages in sight, for what acts on the calendar from outside. */
export class CalendarPages implements CalendarInSight {
  /** Leads from anywhere to a day of the calendar. Set by the home page; null without one. */
  openCalendarAtDate: ((date: DateTime) => void) | null = null;
  /** Whether the user is picking what to share. The list then offers that, and nothing new is made there. */
  readonly isPicking = new ValueNotifier(false);
  private pages: readonly ShownCalendar[] = [];

  /** The calendar that was opened last. */
  get top(): ShownCalendar | null {
    return this.pages.at(-1) ?? null;
  }

  get isOpen(): boolean {
    return this.top !== null;
  }

  get singledOut(): ReadonlySet<string> {
    return this.top?.singledOut ?? none;
  }

  showsDay(day: DateTime): boolean {
    const { top } = this;
    return top !== null && (top.showsDay?.(day) ?? top.date.isSameDay(day));
  }

  openDay(day: DateTime): void {
    if (this.top) this.top.showDate(day);
    else this.openCalendarAtDate?.(day);
  }

  add(page: ShownCalendar): Cancel {
    this.pages = [...this.pages, page];
    return () => {
      this.pages = this.pages.filter(other => other !== page);
    };
  }
}

export const calendarPagesKey = new ServiceKey<CalendarPages>('calendarPages');
