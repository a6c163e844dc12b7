import { parseInteger } from '../../base/text/stored_values.ts';
import type { DaySpan } from '../store/day_changes.ts';
import { daysOfSpan } from './item_days.ts';
import type { AgendaItem } from './item_source.ts';
import { type Occurrence, occurrenceItem } from './occurrences.ts';
import { compareIds, compareInRank, rankOf, type ViewEntry } from './view_entry.ts';

/** An occurrence on its days. */
export class PlacedItem {
  readonly days: DaySpan;
  readonly rank: number;
  private knownAge: ItemAge | null = null;

  constructor(
    /** As it is stored. */
    readonly item: AgendaItem,
    readonly occurrence: Occurrence,
    readonly entry: ViewEntry,
  ) {
    this.days = daysOfSpan(entry);
    this.rank = rankOf(entry, this.days);
  }

  /** Few have to be told apart by it. */
  get age(): ItemAge {
    this.knownAge ??= ageOf(this.item);
    return this.knownAge;
  }
}

/** Of items that the cloud has not numbered yet: nothing is newer. */
const newest = Number.MAX_SAFE_INTEGER;

/** Which of two items is the newer one. */
interface ItemAge {
  readonly remoteNumber: number;
  readonly createdAt: number;
}

function ageOf({ remoteId, createdAt }: AgendaItem): ItemAge {
  return { remoteNumber: parseInteger(remoteId) ?? newest, createdAt: createdAt?.instant ?? newest };
}

const shownItems = new WeakMap<PlacedItem, AgendaItem>();

/** What a range shows, in both orders that views ask for. */
export class AgendaList {
  /** Something has changed since, perhaps elsewhere. */
  isOld = false;
  private readonly itemOrder: KnownOrder;
  private readonly entryOrder: KnownOrder;
  private knownItems: readonly AgendaItem[] | null = null;
  private knownEntries: readonly ViewEntry[] | null = null;

  constructor(
    private readonly placed: readonly PlacedItem[],
    earlier?: AgendaList,
  ) {
    this.itemOrder = new KnownOrder(placed, comparePlacedItems, earlier?.itemOrder);
    this.entryOrder = new KnownOrder(
      placed,
      (a, b) => a.rank - b.rank || compareInRank(a.entry, b.entry),
      earlier?.entryOrder,
    );
  }

  get items(): readonly AgendaItem[] {
    this.knownItems ??= this.itemOrder.sort().map(shownItemOf);
    return this.knownItems;
  }

  get entries(): readonly ViewEntry[] {
    this.knownEntries ??= this.entryOrder.sort().map(({ entry }) => entry);
    return this.knownEntries;
  }

  holds(placed: readonly PlacedItem[]): boolean {
    return placed.length === this.placed.length && placed.every((item, index) => item === this.placed[index]);
  }
}

/** Sorting a list that is mostly in order already takes a fraction of the time. */
class KnownOrder {
  private sorted: readonly PlacedItem[] | null = null;
  private earlier: readonly PlacedItem[];

  constructor(
    private readonly placed: readonly PlacedItem[],
    private readonly compare: (a: PlacedItem, b: PlacedItem) => number,
    earlier?: KnownOrder,
  ) {
    this.earlier = earlier?.sorted ?? [];
  }

  sort(): readonly PlacedItem[] {
    if (this.sorted) return this.sorted;
    const added = new Set(this.placed);
    const kept = this.earlier.filter(item => added.delete(item));
    this.earlier = [];
    this.sorted = [...kept, ...added].sort(this.compare);
    return this.sorted;
  }
}

/** The same object as long as nothing about it changes. */
function shownItemOf(placed: PlacedItem): AgendaItem {
  const shown = shownItems.get(placed) ?? occurrenceItem(placed.item, placed.occurrence);
  shownItems.set(placed, shown);
  return shown;
}

/** All-day items first, the longest before the others, then the rest by time. Of equals the newest leads. */
function comparePlacedItems(a: PlacedItem, b: PlacedItem): number {
  const isAllDay = a.entry.allDay;
  return (
    Number(b.entry.allDay) - Number(isAllDay) ||
    (isAllDay ? compareAllDay(a, b) : a.entry.start.compareTo(b.entry.start)) ||
    b.age.remoteNumber - a.age.remoteNumber ||
    b.age.createdAt - a.age.createdAt ||
    compareIds(a.entry, b.entry)
  );
}

function compareAllDay(a: PlacedItem, b: PlacedItem): number {
  return (
    Number(a.entry.kind === 'todo') - Number(b.entry.kind === 'todo') ||
    b.days.last - b.days.first - (a.days.last - a.days.first)
  );
}
