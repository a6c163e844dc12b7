import type { DaySpan } from '../../storage/day_changes.ts';
import { isBuiltinDayItem } from './builtin_day_key.ts';
import type { AgendaItem } from './item_source.ts';

/** What a day without room for its items says of them. */
export type DayMark = 'item' | 'specialDay';

/** The marks by `epochDay`. Days without anything are missing. */
export type MarkedDays = ReadonlyMap<number, DayMark>;

/**
 * Marks the days on which something is. `spansOf` works out on which days an item is, which costs most: of many items
 * only some are asked.
 */
export function markDays(
  items: readonly AgendaItem[],
  shown: DaySpan,
  spansOf: (item: AgendaItem) => readonly DaySpan[],
): MarkedDays {
  const marks = new Map<number, DayMark>();
  const ownItems = items.filter(item => !isBuiltinDayItem(item));
  // Series last: as a rule each day has its mark by then.
  for (const item of ownItems.toSorted((a, b) => costOf(a) - costOf(b))) {
    const mark = isSpecialDay(item) ? 'specialDay' : 'item';
    if (mark === 'item' && marks.size > shown.last - shown.first) break;
    for (const { first, last } of spansOf(item)) {
      for (let day = Math.max(first, shown.first); day <= Math.min(last, shown.last); day++) {
        if (!marks.has(day)) marks.set(day, mark);
      }
    }
  }
  return marks;
}

function costOf(item: AgendaItem): number {
  if (isSpecialDay(item)) return 0;
  return item.recurrence ? 2 : 1;
}

/** Whether the item is a birthday, an anniversary or the end of a countdown. */
function isSpecialDay({ specialData }: AgendaItem): boolean {
  return specialData !== null && specialData.type !== 'none';
}
