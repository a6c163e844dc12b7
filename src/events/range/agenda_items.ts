import { ServiceKey } from '../../app_state/services.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { Listenable } from '../../base/change/change_notifier.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { DayChanges, DaySpan } from '../../storage/day_changes.ts';
import { TodoItem } from '../model/todo_item.ts';
import { type AgendaFilter, filterTest, type ItemCalendars, isWholeView } from './agenda_filter.ts';
import { AgendaList } from './agenda_list.ts';
import { monthDaysOfSpan } from './item_days.ts';
import type { AgendaItem, ItemSource, OtherItem } from './item_source.ts';
import { KnownRanges } from './known_ranges.ts';
import { type MarkedDays, markDays } from './marked_days.ts';
import { mayShow, occurrencesOf } from './occurrences.ts';
import { type PlacedEntry, type PlacedItem, placeItem } from './placed_item.ts';
import { toViewEntry, type ViewEntry } from './view_entry.ts';

export const agendaItemsKey = new ServiceKey<AgendaItems>('agendaItems');

interface AgendaNeeds {
  /** Where the sources report what has changed. */
  readonly changes: DayChanges;
  /** What concerns all days: calendars, festivals, statutory days, the device's zone, midnight. */
  readonly otherChanges: readonly Listenable[];
  readonly calendars: ItemCalendars;
  readonly settings: Pick<AppSettings, 'showCompletedTodosInCalendar'>;
  readonly expander: RecurrenceExpander;
  readonly clock: Clock;
}

/**
 * All that the calendar shows, whatever kind it is. Lists are kept until something changes, and the entries of what has
 * not changed are the same objects in the next one, so that their rows need not be drawn again.
 */
export class AgendaItems {
  /** The days that are complete while there is still much to read at the start. Null once all days are. */
  daysAhead: DaySpan | null = null;
  private readonly sources: ItemSource[] = [];
  private readonly ranges = new KnownRanges();

  constructor(private readonly needs: AgendaNeeds) {
    const { changes, otherChanges } = needs;
    changes.beforePages(days => this.ranges.checkLists(days));
    for (const other of otherChanges) {
      other.listen(() => {
        this.ranges.forgetAll();
        changes.report();
      });
    }
  }

  /** Called when everything is read: pages look anew. */
  endReadingAhead(): void {
    this.daysAhead = null;
    this.needs.changes.report();
  }

  addSource(source: ItemSource): void {
    this.sources.push(source);
    this.needs.changes.report();
  }

  /**
   * Waits until everything is read, for whoever says that there is nothing. False when something cannot be read; the
   * start has told the user of that.
   */
  async whenLoaded(): Promise<boolean> {
    const outcomes = await Promise.allSettled(this.sources.map(source => source.whenLoaded?.()));
    return outcomes.every(({ status }) => status === 'fulfilled');
  }

  /** The items on these days, both included. */
  buildAgendaItems(firstDay: DateTime, lastDay: DateTime, filter?: AgendaFilter): readonly AgendaItem[] {
    return this.listOf(firstDay, lastDay, filter).items;
  }

  /** The same items in the natural order of view entries. */
  viewEntriesOfRange(firstDay: DateTime, lastDay: DateTime, filter?: AgendaFilter): readonly ViewEntry[] {
    return this.listOf(firstDay, lastDay, filter).entries;
  }

  /** The same for a grid that has room for a few of them: only their entries are worked out. */
  placedEntriesOfRange(firstDay: DateTime, lastDay: DateTime, filter?: AgendaFilter): readonly PlacedEntry[] {
    return this.listOf(firstDay, lastDay, filter).placedEntries;
  }

  /** Which days have anything of the user's on them: for a year far quicker than all that is on it. */
  markedDays(firstDay: DateTime, lastDay: DateTime, filter: AgendaFilter = {}): MarkedDays {
    const days = { first: firstDay.epochDay, last: lastDay.epochDay };
    // A year shows nothing that is only for the eyes of whoever looks at the days.
    const items = this.itemsBetween(firstDay, lastDay, { ...filter, isView: false });
    return markDays(items, days, item => guarded(item.id, () => this.daysOf(item, days)));
  }

  /**
   * What can be done with an item that is neither an event nor a todo. Null for these, which have stores of their own.
   */
  otherItem(id: string): OtherItem | null {
    for (const source of this.sources) {
      const found = source.otherItem?.(id);
      if (found) return found;
    }
    return null;
  }

  toViewEntry(item: AgendaItem): ViewEntry {
    const { calendars, clock } = this.needs;
    return toViewEntry(item, { calendars, currentYear: clock.today.year });
  }

  private listOf(firstDay: DateTime, lastDay: DateTime, filter: AgendaFilter = {}): AgendaList {
    const isSearch = Boolean(filter.query?.trim());
    const range = this.ranges.between(firstDay, lastDay, { isSearch });
    const key = this.listKey(filter);
    const known = range.lists.get(key);
    if (known && !known.isOld) return known;

    const placed = new Map<AgendaItem, readonly PlacedItem[]>();
    const { calendars, expander, clock, settings } = this.needs;
    const needs = { calendars, expander, currentYear: clock.today.year };
    for (const item of this.itemsBetween(firstDay, lastDay, filter)) {
      const place = () => placeItem(item, range.days, needs);
      placed.set(item, range.placed.get(item) ?? guarded(item.id, place));
    }
    const showsCompleted = settings.showCompletedTodosInCalendar;
    const shown: PlacedItem[] = [];
    for (const places of placed.values()) {
      for (const place of places) if (showsCompleted || !place.isCompleted) shown.push(place);
    }
    const list = known?.holds(shown) ? known : new AgendaList(shown, known);
    list.isOld = false;
    // Each letter of a search gives another list, and nobody asks for it twice.
    if (!isSearch) {
      range.placed = placed;
      range.lists.set(key, list);
    }
    return list;
  }

  private listKey({ query, showHidden, isView, ...filter }: AgendaFilter): string {
    const { showCompletedTodosInCalendar } = this.needs.settings;
    const ids = [filter.categoryIds, filter.withoutCategoryIds].map(ids => [...(ids ?? [])].sort());
    return JSON.stringify([query, ids, showHidden, isView, showCompletedTodosInCalendar]);
  }

  /** The items that pass the filter and may show on these days, as they are stored. */
  private itemsBetween(firstDay: DateTime, lastDay: DateTime, filter: AgendaFilter): readonly AgendaItem[] {
    const days = { first: firstDay.epochDay, last: lastDay.epochDay };
    const passes = filterTest(filter, this.needs.calendars, this.needs.clock.today.year);
    const items: AgendaItem[] = [];
    const isWhole = isWholeView(filter);
    for (const source of this.sources) {
      const { isOnlyForViews = false } = source;
      if (isOnlyForViews && !isWhole) continue;
      for (const item of guarded('a source', () => source.itemsBetween(firstDay.date, lastDay.date))) {
        if (mayShow(item, days) && (isOnlyForViews || passes(item))) items.push(item);
      }
    }
    return items;
  }

  /** The days of an item and its occurrences, as month grids show them. */
  private daysOf(item: AgendaItem, shown: DaySpan): readonly DaySpan[] {
    const { expander, settings } = this.needs;
    const spans: DaySpan[] = [];
    for (const occurrence of occurrencesOf(item, shown, expander)) {
      const isDone = item instanceof TodoItem && item.isCompletedFor(occurrence.start);
      const start = item.deviceStart(occurrence.start);
      if (!start || (isDone && !settings.showCompletedTodosInCalendar)) continue;
      const end = item.deviceEnd(occurrence.end);
      spans.push(monthDaysOfSpan({ start, end, allDay: item.allDay }));
    }
    return spans;
  }
}

/** One odd item, or one source that fails, must not cost all others. */
function guarded<T>(name: string, work: () => readonly T[]): readonly T[] {
  try {
    return work();
  } catch (error) {
    console.error(`[AgendaItems] ${name} is left out`, error);
    return [];
  }
}
