import type { Clock } from '../../base/time/clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { DaySpan } from '../../storage/day_changes.ts';
import type { AgendaFilter } from './agenda_filter.ts';
import type { AgendaItems } from './agenda_items.ts';
import type { ViewEntry } from './view_entry.ts';

interface AgendaQuestion {
  readonly firstDay: DateTime;
  readonly lastDay: DateTime;
  readonly filter: AgendaFilter;
  /** No more are kept; the others are only counted. */
  readonly mostEntries: number;
}

interface AgendaAnswer {
  /** From today on, then back into the past. */
  readonly entries: readonly ViewEntry[];
  /** With those that are not kept. */
  readonly count: number;
}

/** So many are found within a frame. */
const entriesPerSlice = 1000;
const mostDaysPerSlice = 1500;

/**
 * Searches all years of the calendar, of which one daily item alone fills tens of thousands of days: a slice at a time, so
 * that the window answers in between.
 */
export class AgendaSearch {
  private current: AgendaQuestion | null = null;

  constructor(
    private readonly agenda: Pick<AgendaItems, 'viewEntriesOfRange'>,
    private readonly clock: Clock,
  ) {}

  /**
   * Shows all that was found so far, the first of it at once. False when a newer question or `stop` has ended it: then
   * it shows nothing more.
   */
  async run(question: AgendaQuestion, show: (answer: AgendaAnswer) => void): Promise<boolean> {
    this.current = question;
    const entries: ViewEntry[] = [];
    let count = 0;
    for (const found of this.slicesOf(question)) {
      entries.push(...found.slice(0, question.mostEntries - entries.length));
      count += found.length;
      if (found.length > 0) show({ entries: [...entries], count });
      await new Promise<void>(resolve => this.clock.after(0, resolve));
      if (this.current !== question) return false;
    }
    return true;
  }

  stop(): void {
    this.current = null;
  }

  private *slicesOf({ firstDay, lastDay, filter }: AgendaQuestion): Generator<readonly ViewEntry[]> {
    const today = this.clock.today.epochDay;
    const [first, last] = [firstDay.epochDay, lastDay.epochDay];
    const entriesOn = (days: DaySpan) =>
      this.agenda.viewEntriesOfRange(DateTime.ofEpochDay(days.first), DateTime.ofEpochDay(days.last), filter);
    // What lasts for days counts on its first one.
    const begun = entriesOn({ first, last: first }).filter(({ start }) => start.epochDay < first);
    const coming = begun.filter(({ start }) => start.epochDay >= today);
    if (coming.length > 0) yield coming;

    let length = 31;
    const entriesFrom = (days: DaySpan) => {
      const found = entriesOn(days).filter(({ start }) => start.epochDay >= days.first);
      const fitting = Math.floor((length * entriesPerSlice) / Math.max(found.length, 1));
      length = Math.max(Math.min(fitting, length * 2, mostDaysPerSlice), 1);
      return found;
    };
    for (let day = Math.max(first, today); day <= last; ) {
      const days = { first: day, last: Math.min(day + length - 1, last) };
      day = days.last + 1;
      yield entriesFrom(days);
    }
    length = 31;
    for (let day = Math.min(last, today - 1); day >= first; ) {
      const days = { first: Math.max(day - length + 1, first), last: day };
      day = days.first - 1;
      yield entriesFrom(days).reverse();
    }
    yield begun.filter(({ start }) => start.epochDay < today).reverse();
  }
}
