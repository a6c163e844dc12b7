import type { DateTime } from '../../base/time/date_time.ts';
import type { DaySpan } from '../../storage/day_changes.ts';
import type { AgendaList } from './agenda_list.ts';
import type { AgendaItem } from './item_source.ts';
import type { PlacedItem } from './placed_item.ts';

/** What has been worked out for some days in a row. */
interface KnownRange {
  readonly days: DaySpan;
  /** What is shown of each stored item, so that the change of one leaves what is known of the others. */
  placed: ReadonlyMap<AgendaItem, readonly PlacedItem[]>;
  /** The lists, by their filter. */
  readonly lists: Map<string, AgendaList>;
}

/** So many days are kept, some three years. Longer ranges are not: only searches ask for them. */
const mostDays = 1_200;

/** The ranges that were asked for last. */
export class KnownRanges {
  private readonly ranges = new Map<string, KnownRange>();

  /** What is known of these days. A search passes through: it must not take the place of the pages that are open. */
  between(firstDay: DateTime, lastDay: DateTime, { isSearch = false } = {}): KnownRange {
    const days = { first: firstDay.epochDay, last: lastDay.epochDay };
    const key = `${days.first} ${days.last}`;
    const known = this.ranges.get(key);
    const range = known ?? { days, placed: new Map(), lists: new Map() };
    if (isSearch) return range;
    this.ranges.delete(key);
    this.ranges.set(key, range);
    if (!known) this.dropOldest();
    return range;
  }

  /** Marks the lists that show one of the changed days. The next question tells whether the change concerns them. */
  checkLists(changed: readonly DaySpan[]): void {
    for (const { days, lists } of this.ranges.values()) {
      if (!changed.some(({ first, last }) => first <= days.last && last >= days.first)) continue;
      for (const list of lists.values()) list.isOld = true;
    }
  }

  forgetAll(): void {
    this.ranges.clear();
  }

  private dropOldest(): void {
    let kept = 0;
    for (const [key, { days }] of [...this.ranges].reverse()) {
      const length = days.last - days.first + 1;
      if (kept + length > mostDays) this.ranges.delete(key);
      else kept += length;
    }
  }
}
