import { parseInteger } from '../../base/text/stored_values.ts';
import { TodoItem } from '../model/todo_item.ts';
import type { AgendaItem } from './item_source.ts';
import { occurrenceItem } from './occurrences.ts';
import type { PlacedItem } from './placed_item.ts';
import { compareIds, type ViewEntry } from './view_entry.ts';

/** Age of items that the cloud has not numbered yet: nothing is newer. */
const newest = Number.MAX_SAFE_INTEGER;

/** What tells which of two items is the newer one. */
interface ItemAge {
  readonly remoteNumber: number;
  readonly createdAt: number;
}

function ageOf(placed: PlacedItem): ItemAge {
  const known = ages.get(placed);
  if (known) return known;
  const { remoteId, createdAt } = placed.item;
  const age = { remoteNumber: parseInteger(remoteId) ?? newest, createdAt: createdAt?.instant ?? newest };
  ages.set(placed, age);
  return age;
}

/** Ages that are known already. Few items have to be told apart by them. */
const ages = new WeakMap<PlacedItem, ItemAge>();
const shownItems = new WeakMap<PlacedItem, AgendaItem>();

/** What a range shows, in both orders that views ask for. */
export class AgendaList {
  /** Whether something on these days has changed since. It need not concern this list. */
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
    this.entryOrder = new KnownOrder(placed, compareAsEntries, earlier?.entryOrder);
  }

  get items(): readonly AgendaItem[] {
    this.knownItems ??= this.itemOrder.sort().map(shownItemOf);
    return this.knownItems;
  }

  get entries(): readonly ViewEntry[] {
    this.knownEntries ??= this.placedEntries.map(({ entry }) => entry);
    return this.knownEntries;
  }

  /** The items in the order of the entries. No entry is worked out for it. */
  get placedEntries(): readonly PlacedItem[] {
    return this.entryOrder.sort();
  }

  holds(placed: readonly PlacedItem[]): boolean {
    return placed.length === this.placed.length && placed.every((item, index) => item === this.placed[index]);
  }
}

/** Sorts items. A list that is mostly in order already takes a fraction of the time. */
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
    this.sorted = this.mostlySorted().sort(this.compare);
    this.earlier = [];
    return this.sorted;
  }

  private mostlySorted(): PlacedItem[] {
    // A month that is seen for the first time.
    if (this.earlier.length === 0) return [...this.placed];
    const added = new Set(this.placed);
    const kept = this.earlier.filter(item => added.delete(item));
    return [...kept, ...added];
  }
}

/** The item as it is shown; the same object as long as nothing about it changes. */
function shownItemOf(placed: PlacedItem): AgendaItem {
  const shown = shownItems.get(placed) ?? occurrenceItem(placed.item, placed.occurrence);
  shownItems.set(placed, shown);
  return shown;
}

function compareAsEntries(a: PlacedItem, b: PlacedItem): number {
  return a.rank - b.rank || compareIds(a.item, b.item);
}

/** All-day items first, the longest before the others, then the rest by time. Of equals the newest leads. */
function comparePlacedItems(a: PlacedItem, b: PlacedItem): number {
  return (
    Number(b.allDay) - Number(a.allDay) ||
    (a.allDay ? compareAllDay(a, b) : a.first - b.first || a.timeOfDay - b.timeOfDay) ||
    compareAges(a, b) ||
    compareIds(a.item, b.item)
  );
}

function compareAllDay(a: PlacedItem, b: PlacedItem): number {
  return Number(isTodo(a)) - Number(isTodo(b)) || b.last - b.first - (a.last - a.first);
}

function compareAges(a: PlacedItem, b: PlacedItem): number {
  const [ageA, ageB] = [ageOf(a), ageOf(b)];
  return ageB.remoteNumber - ageA.remoteNumber || ageB.createdAt - ageA.createdAt;
}

function isTodo({ item }: PlacedItem): boolean {
  return item instanceof TodoItem;
}
