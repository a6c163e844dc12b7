import type { Clock } from '../../base/time/clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { DaySpan } from '../../storage/day_changes.ts';
import type { AgendaFilter } from './agenda_filter.ts';
import type { AgendaItems } from './agenda_items.ts';
import type { PlacedEntry } from './placed_item.ts';
import type { ViewEntry } from './view_entry.ts';

interface AgendaQuestion {
  readonly firstDay: DateTime;
  readonly lastDay: DateTime;
  readonly filter: AgendaFilter;
  /** So many entries are kept; the others are only counted. */
  readonly mostEntries: number;
}

interface AgendaAnswer {
  readonly entries: readonly ViewEntry[];
  /** The number of all entries, also of those that are not kept. */
  readonly count: number;
}

/** So many entries are found within a frame. */
const entriesPerSlice = 1000;
const mostDaysPerSlice = 1500;
/** The days of the first slice: enough to fill the window with a common word, and searched at once. */
const firstDays = 8;

/**
 * Searches all years of the calendar, of which one daily item alone fills tens of thousands of days: a slice at a time, so
 * that the window answers in between.
 */
export class AgendaSearch {
  private current: AgendaQuestion | null = null;

  constructor(
    private readonly agenda: Pick<AgendaItems, 'placedEntriesOfRange'>,
    private readonly clock: Clock,
  ) {}

  /**
   * Searches from today on, then back into the past. Shows the kept entries as they are found, the first of them at
   * once. Null when a newer question or `stop` has ended the search: then it shows nothing more.
   */
  async run(
    question: AgendaQuestion,
    show: (entries: readonly ViewEntry[]) => void,
  ): Promise<AgendaAnswer | null> {
    this.current = question;
    let entries: readonly ViewEntry[] = [];
    let count = 0;
    for (const found of this.slicesOf(question)) {
      const kept = found.slice(0, question.mostEntries - entries.length);
      count += found.length;
      if (kept.length > 0) {
        entries = [...entries, ...kept.map(({ entry }) => entry)];
        show(entries);
      }
      await new Promise<void>(resolve => this.clock.after(0, resolve));
      if (this.current !== question) return null;
    }
    return { entries, count };
  }

  stop(): void {
    this.current = null;
  }

  private *slicesOf({ firstDay, lastDay, filter }: AgendaQuestion): Generator<readonly PlacedEntry[]> {
    const today = this.clock.today.epochDay;
    const [first, last] = [firstDay.epochDay, lastDay.epochDay];
    const entriesOn = (days: DaySpan) =>
      this.agenda.placedEntriesOfRange(
        DateTime.ofEpochDay(days.first),
        DateTime.ofEpochDay(days.last),
        filter,
      );
    // An entry that lasts for days counts on its first one.
    const begunBefore = () => entriesOn({ first, last: first }).filter(entry => entry.first < first);
    if (first > today) yield begunBefore().filter(entry => entry.first >= today);

    let length = firstDays;
    const entriesFrom = (days: DaySpan) => {
      const found = entriesOn(days).filter(entry => entry.first >= days.first);
      const fitting = Math.floor((length * entriesPerSlice) / Math.max(found.length, 1));
      length = Math.max(Math.min(fitting, length * 4, mostDaysPerSlice), 1);
      return found;
    };
    for (let day = Math.max(first, today); day <= last; ) {
      const days = { first: day, last: Math.min(day + length - 1, last) };
      day = days.last + 1;
      yield entriesFrom(days);
    }
    for (let day = Math.min(last, today - 1); day >= first; ) {
      const days = { first: Math.max(day - length + 1, first), last: day };
      day = days.first - 1;
      yield entriesFrom(days).reverse();
    }
    yield begunBefore()
      .filter(entry => entry.first < today)
      .reverse();
  }
}
