import { deviceTimeZone } from '../../base/time/device_zone.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { endTimezoneOf } from '../../calendar_core/recurrence/repeating_item.ts';
import { resolveTimeZone } from '../../calendar_core/time/resolve_time_zone.ts';
import type { DaySpan } from '../../storage/day_changes.ts';
import { TodoItem } from '../model/todo_item.ts';
import { type Place, placeOf, rankOf, type ShownSpan } from './item_days.ts';
import type { AgendaItem } from './item_source.ts';
import { daysAfterStart, type Occurrence, occurrenceAfter } from './occurrences.ts';
import { type EntryNeeds, toViewEntry, type ViewEntry } from './view_entry.ts';

/** What a grid needs of an item before it has room for it. */
export interface PlacedEntry extends Place {
  readonly entry: ViewEntry;
  readonly isCompleted: boolean;
  /** Whether it comes every day, or nearly: where there is little room, other things are more worth knowing. */
  readonly isRoutine: boolean;
}

export interface PlacingNeeds extends EntryNeeds {
  readonly expander: RecurrenceExpander;
}

/** Calendars of what comes nearly every day: lessons and records. */
export const routineCategories: ReadonlySet<string> = new Set([
  'default_category_course',
  'default_category_record',
]);

export function placeEntry(entry: ViewEntry): PlacedEntry {
  return { entry, ...placeOf(entry), isCompleted: entry.completed, isRoutine: false };
}

/**
 * An occurrence on its days. Its entry is worked out only when somebody looks at it: of a full day only a few items are
 * seen.
 */
export class PlacedItem implements PlacedEntry {
  readonly first: number;
  readonly last: number;
  readonly lastInMonth: number;
  readonly allDay: boolean;
  readonly timeOfDay: number;
  readonly rank: number;
  private knownEntry: ViewEntry | null = null;

  constructor(
    /** The item as it is stored. */
    readonly item: AgendaItem,
    place: Place,
    private readonly needs: EntryNeeds,
    /** Days from the start of the item to that of the occurrence. */
    readonly daysAfter: number,
    /** Days from `place` to the place of the occurrence. */
    daysMoved = 0,
    /** Another occurrence of the series, at the same time of its day: its entry can be copied. */
    private readonly model: PlacedItem | null = null,
  ) {
    this.first = place.first + daysMoved;
    this.last = place.last + daysMoved;
    this.lastInMonth = place.lastInMonth + daysMoved;
    this.allDay = place.allDay;
    this.timeOfDay = place.timeOfDay;
    // Todos stand after the events of their time.
    this.rank = rankOf(this) + (item instanceof TodoItem ? 0.5 : 0);
  }

  get occurrence(): Occurrence {
    return occurrenceAfter(this.item, this.daysAfter);
  }

  /** Whether the todo is done on this day. Events never are. */
  get isCompleted(): boolean {
    return this.item instanceof TodoItem && this.item.isCompletedFor(this.occurrence.start);
  }

  get isRoutine(): boolean {
    const { categoryId, recurrence } = this.item;
    if (routineCategories.has(categoryId)) return true;
    if (!recurrence || recurrence.interval > 1) return false;
    const { frequency, byWeekdays } = recurrence;
    return frequency === 'daily' || (frequency === 'weekly' && (byWeekdays?.length ?? 0) >= 5);
  }

  get entry(): ViewEntry {
    const { item, needs, model } = this;
    // Special days have another title each time.
    this.knownEntry ??=
      model && !item.specialData ? this.entryLike(model) : toViewEntry(item, needs, this.occurrence);
    return this.knownEntry;
  }

  /** The entry of another occurrence, with new dates: nothing else has to be worked out. */
  private entryLike(model: PlacedItem): ViewEntry {
    const { item, daysAfter } = this;
    const { entry } = model;
    const start = item.start?.addDays(daysAfter);
    const daysMoved = daysAfter - model.daysAfter;
    return {
      ...entry,
      id: start ? item.occurrenceKey(start) : item.id,
      start: entry.start.addDays(daysMoved),
      end: entry.end?.addDays(daysMoved) ?? null,
      completed: item instanceof TodoItem && item.isCompletedFor(start),
    };
  }
}

/** Places all occurrences on these days. */
export function placeItem(item: AgendaItem, shown: DaySpan, needs: PlacingNeeds): readonly PlacedItem[] {
  const counts = daysAfterStart(item, shown, needs.expander);
  if (counts.length === 0) return [];
  const steadyPlace = keepsTime(item) ? placeOf(spanOf(item, item)) : null;
  const isInSight = ({ first, last }: DaySpan, daysMoved = 0) =>
    first + daysMoved <= shown.last && last + daysMoved >= shown.first;
  let model: PlacedItem | null = null;
  const placed = steadyPlace
    ? counts
        .filter(count => isInSight(steadyPlace, count))
        .map(count => {
          const place = new PlacedItem(item, steadyPlace, needs, count, count, model);
          model ??= place;
          return place;
        })
    : counts
        .map(count => new PlacedItem(item, placeOf(spanOf(item, occurrenceAfter(item, count))), needs, count))
        .filter(place => isInSight(place));
  // An odd item must fail here, where it costs only itself, and not on a page.
  if (item.specialData) for (const { entry } of placed) void entry;
  return placed;
}

function spanOf(item: AgendaItem, { start, end }: Occurrence): ShownSpan {
  const shownStart = item.deviceStart(start);
  if (!shownStart) throw new RangeError(`An item without a start is on no day: ${item.id}`);
  return { start: shownStart, end: item.deviceEnd(end), allDay: item.allDay };
}

/**
 * Whether all occurrences stand at the same time of the device's clock, as nearly all do: none of the zones has changed
 * its clocks since the first one.
 */
function keepsTime(item: AgendaItem): boolean {
  const { start, allDay, recurrence, startTimezone, endTimezone } = item;
  if (allDay || !recurrence || !(startTimezone || endTimezone)) return true;
  if (!start || item.startTimezoneDefinition || item.endTimezoneDefinition) return false;
  const zones = [resolveTimeZone(startTimezone), resolveTimeZone(endTimezoneOf(item)), deviceTimeZone()];
  // Clocks are never more than a day apart.
  const before = start.addDays(-2).reading;
  return zones.every(zone => zone && (zone.transitions.at(-1) ?? 0) < before);
}
