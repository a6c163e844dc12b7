import type { SeriesItem } from '../series/series_item.ts';

/** An item as its form shows it: a day of a series comes with the rule of the series. Null when it is gone. */
export function openedItem<Item extends SeriesItem<Item>>(
  id: string,
  find: (id: string) => Item | null,
): Item | null {
  const item = find(id);
  if (!item?.isOccurrence()) return item;
  return item.copyWith({ recurrence: find(id.split('__')[0] ?? '')?.recurrence });
}
