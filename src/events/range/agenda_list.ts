import { parseInteger } from '../../base/text/stored_values.ts';
import type { DaySpan } from '../store/day_changes.ts';
import type { AgendaItem } from './item_source.ts';
import { type Occurrence, occurrenceItem } from './occurrences.ts';
import { compareViewEntries, type ViewEntry } from './view_entry.ts';

/** An occurrence on its days. */
export interface PlacedItem {
  /** As it is stored. */
  readonly item: AgendaItem;
  readonly occurrence: Occurrence;
  readonly entry: ViewEntry;
  readonly days: DaySpan;
  readonly age: ItemAge;
}

/** Of items that the cloud has not numbered yet: nothing is newer. */
const newest = Number.MAX_SAFE_INTEGER;

/** Which of two items is the newer one. */
interface ItemAge {
  readonly remoteNumber: number;
  readonly createdAt: number;
}

export function ageOf({ remoteId, createdAt }: AgendaItem): ItemAge {
  return { remoteNumber: parseInteger(remoteId) ?? newest, createdAt: createdAt?.instant ?? newest };
}

/** What a range shows, in both orders that views ask for. */
export class AgendaList {
  private knownItems: readonly AgendaItem[] | null = null;
  private knownEntries: readonly ViewEntry[] | null = null;

  constructor(private readonly placed: readonly PlacedItem[]) {}

  get items(): readonly AgendaItem[] {
    this.knownItems ??= [...this.placed]
      .sort(comparePlacedItems)
      .map(({ item, occurrence }) => occurrenceItem(item, occurrence));
    return this.knownItems;
  }

  get entries(): readonly ViewEntry[] {
    this.knownEntries ??= this.placed.map(({ entry }) => entry).sort(compareViewEntries);
    return this.knownEntries;
  }
}

/** All-day items first, the longest before the others, then the rest by time. Of equals the newest leads. */
function comparePlacedItems(a: PlacedItem, b: PlacedItem): number {
  const isAllDay = a.entry.allDay;
  return (
    Number(b.entry.allDay) - Number(isAllDay) ||
    (isAllDay ? compareAllDay(a, b) : a.entry.start.compareTo(b.entry.start)) ||
    b.age.remoteNumber - a.age.remoteNumber ||
    b.age.createdAt - a.age.createdAt ||
    Number(a.entry.id > b.entry.id) - Number(a.entry.id < b.entry.id)
  );
}

function compareAllDay(a: PlacedItem, b: PlacedItem): number {
  return (
    Number(a.entry.kind === 'todo') - Number(b.entry.kind === 'todo') ||
    b.days.last - b.days.first - (a.days.last - a.days.first)
  );
}
