import { ServiceKey } from '../../app_state/services.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { Listenable } from '../../base/change/change_notifier.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { TodoItem } from '../model/todo_item.ts';
import type { DayChanges } from '../store/day_changes.ts';
import { type AgendaFilter, filterTest, type ItemCalendars } from './agenda_filter.ts';
import type { AgendaItem, ItemSource } from './item_source.ts';
import { KnownRanges } from './known_ranges.ts';
import { comparePlacedItems } from './placed_item.ts';
import { mayShow, shownItems } from './shown_items.ts';
import { compareViewEntries, toViewEntry, type ViewEntry } from './view_entry.ts';

/** @public */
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
 * All that the calendar shows, whatever kind it is. Lists are kept until something changes, and what has not changed is
 * the same object in the next list: never change them.
 */
export class AgendaItems {
  private readonly sources: ItemSource[] = [];
  private readonly ranges = new KnownRanges();
  private entries = new WeakMap<AgendaItem, ViewEntry>();
  private entryLists = new WeakMap<readonly AgendaItem[], readonly ViewEntry[]>();

  constructor(private readonly needs: AgendaNeeds) {
    const { changes, otherChanges } = needs;
    changes.beforePages(() => this.ranges.forgetLists());
    for (const other of otherChanges) {
      other.listen(() => {
        this.forgetAll();
        changes.report();
      });
    }
  }

  addSource(source: ItemSource): void {
    this.sources.push(source);
    this.needs.changes.report();
  }

  /** Both days are included. */
  buildAgendaItems(firstDay: DateTime, lastDay: DateTime, filter: AgendaFilter = {}): readonly AgendaItem[] {
    // Each letter of a search gives another list, and nobody asks for it twice.
    if (filter.query?.trim()) return this.buildList(firstDay, lastDay, filter);
    const { lists } = this.ranges.between(firstDay, lastDay);
    const key = this.listKey(filter);
    const list = lists.get(key) ?? this.buildList(firstDay, lastDay, filter);
    lists.set(key, list);
    return list;
  }

  /** In the natural order of view entries. */
  viewEntriesOfRange(firstDay: DateTime, lastDay: DateTime, filter?: AgendaFilter): readonly ViewEntry[] {
    const items = this.buildAgendaItems(firstDay, lastDay, filter);
    const known = this.entryLists.get(items);
    if (known) return known;
    const entries = items.map(item => this.toViewEntry(item)).sort(compareViewEntries);
    this.entryLists.set(items, entries);
    return entries;
  }

  toViewEntry(item: AgendaItem): ViewEntry {
    const known = this.entries.get(item);
    if (known) return known;
    const { calendars, clock } = this.needs;
    const entry = toViewEntry(item, calendars.findCategory(item.categoryId), clock.today.year);
    this.entries.set(item, entry);
    return entry;
  }

  private listKey({ categoryIds = new Set(), showHidden = false }: AgendaFilter): string {
    return [this.needs.settings.showCompletedTodosInCalendar, showHidden, ...[...categoryIds].sort()].join();
  }

  private forgetAll(): void {
    this.ranges.forgetAll();
    this.entries = new WeakMap();
    this.entryLists = new WeakMap();
  }

  private buildList(firstDay: DateTime, lastDay: DateTime, filter: AgendaFilter): readonly AgendaItem[] {
    const { calendars, settings, expander } = this.needs;
    const { days, placed } = this.ranges.between(firstDay, lastDay);
    const passes = filterTest(filter, calendars);
    return this.sources
      .flatMap(source => guarded('a source', () => source.itemsBetween(firstDay, lastDay)))
      .filter(item => mayShow(item, days) && passes(item))
      .flatMap(item => {
        const known = placed.get(item) ?? guarded(item.id, () => shownItems(item, days, expander));
        placed.set(item, known);
        return known;
      })
      .filter(({ item }) => settings.showCompletedTodosInCalendar || !isCompletedTodo(item))
      .sort(comparePlacedItems)
      .map(({ item }) => item);
  }
}

function isCompletedTodo(item: AgendaItem): boolean {
  return item instanceof TodoItem && item.isCompletedFor();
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
