import { parseInteger } from '../../base/text/stored_values.ts';
import { TodoItem } from '../model/todo_item.ts';
import type { DaySpan } from '../store/day_changes.ts';
import { daysOfSpan } from './item_days.ts';
import type { AgendaItem } from './item_source.ts';

/** An item on its days, with what sorting looks at again and again. */
export interface PlacedItem {
  readonly item: AgendaItem;
  readonly days: DaySpan;
  readonly isTodo: boolean;
  readonly startedAt: number;
  readonly remoteNumber: number;
  readonly createdAt: number;
}

/** Of items that the cloud or the clock has not seen yet: they are the newest. */
const newest = Number.MAX_SAFE_INTEGER;

export function placeItem(item: AgendaItem): PlacedItem | null {
  const start = item.deviceStart();
  if (!start) return null;
  return {
    item,
    days: daysOfSpan({ start, end: item.deviceEnd(), allDay: item.allDay }),
    isTodo: item instanceof TodoItem,
    startedAt: start.instant,
    remoteNumber: parseInteger(item.remoteId) ?? newest,
    createdAt: item.createdAt?.instant ?? newest,
  };
}

/** What lasts all day comes first, the longest before the others, then the rest by time. Of equals the newest leads. */
export function comparePlacedItems(a: PlacedItem, b: PlacedItem): number {
  const { allDay } = a.item;
  return (
    Number(b.item.allDay) - Number(allDay) ||
    (allDay ? Number(a.isTodo) - Number(b.isTodo) || lengthOf(b) - lengthOf(a) : a.startedAt - b.startedAt) ||
    b.remoteNumber - a.remoteNumber ||
    b.createdAt - a.createdAt ||
    Number(a.item.id > b.item.id) - Number(a.item.id < b.item.id)
  );
}

function lengthOf({ days }: PlacedItem): number {
  return days.last - days.first;
}
