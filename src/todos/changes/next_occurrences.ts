import type { Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { lastCalendarYear } from '../../calendar_core/days/calendar_dates.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import type { SeriesContext } from '../../events/series/series_item.ts';

/** The day of a todo that is to be done next. */
export interface NextOccurrence {
  /** Start of that day, as the clocks of the todo's zone show it. Null: no date, or every day is done. */
  readonly date: DateTime | null;
  /** Calendar days from today, negative when overdue; -1 without a date, 999999 when every day is done. */
  readonly daysUntil: number;
}

export type FindNextOccurrence = (todo: TodoItem) => NextOccurrence;

const withoutDate: NextOccurrence = { date: null, daysUntil: -1 };
const allDone: NextOccurrence = { date: null, daysUntil: 999_999 };

/** Days that the first search looks at. Most todos return within them. */
const firstSearch = 40;

/** Looks up the next days of todos. What is found counts until the day ends or the device travels. */
export class NextOccurrences {
  private found = new WeakMap<TodoItem, NextOccurrence>();
  private today = Number.NaN;
  private begins = Number.NaN;
  private ends = Number.NaN;
  private zone = deviceTimeZone();
  private workdays = 0;

  constructor(
    private readonly series: SeriesContext,
    private readonly clock: Clock,
  ) {}

  readonly of: FindNextOccurrence = todo => {
    this.validity();
    const known = this.found.get(todo);
    if (known) return known;
    const next = this.find(todo);
    this.found.set(todo, next);
    return next;
  };

  /** Gives the same object as long as nothing but a change of a todo can change what is next. */
  validity(): object {
    const { instant } = this.clock;
    const isCurrent =
      instant >= this.begins &&
      instant < this.ends &&
      this.zone === deviceTimeZone() &&
      this.workdays === this.series.statutoryDays.revision.value;
    if (!isCurrent) {
      const { today } = this.clock;
      this.today = today.epochDay;
      this.begins = today.instant;
      this.ends = today.addDays(1).instant;
      this.zone = deviceTimeZone();
      this.workdays = this.series.statutoryDays.revision.value;
      this.found = new WeakMap();
    }
    return this.found;
  }

  private find(todo: TodoItem): NextOccurrence {
    if (!todo.start) return withoutDate;
    const date = todo.recurrence ? this.nextOpenDay(todo, todo.start) : todo.start;
    const day = todo.deviceStart(date);
    return date && day ? { date, daysUntil: day.epochDay - this.today } : allDone;
  }

  private nextOpenDay(todo: TodoItem, start: DateTime): DateTime | null {
    const isOpen = (day: DateTime) =>
      !todo.isCompletedFor(day) && !this.series.expander.isSkippedOccurrenceDate(todo, day);
    if (isOpen(start)) return start;
    // The search begins at the mark: years of done days need no look.
    let from = todo.repeatOffsetDate?.isAfter(start) ? todo.repeatOffsetDate : start;
    for (let days = firstSearch; from.year <= lastCalendarYear; days *= 4) {
      const to = from.addDays(days);
      const next = this.series.expander.expandOccurrences(todo, from, to).find(isOpen);
      if (next) return next;
      from = to;
    }
    return null;
  }
}
