import type { SeriesItem } from '../series/series_item.ts';

/** A birthday or anniversary of one year as a plain item: else it would be listed beside the series that it left. */
export function asOrdinaryDay<Item extends SeriesItem<Item>>(item: Item, { start: date }: Item): Item {
  const { specialData, start, end } = item;
  if (!start || !date || (specialData?.type !== 'birthday' && specialData?.type !== 'anniversary'))
    return item;
  const plain = { type: 'none', originYear: 0, coverPresetKey: null, anniversary: null } as const;
  return item.copyWith({
    // The title that was shown until now. It is worked out no more.
    title: item.displayTitle(date.year, date),
    // Not null: in the calendars of special days, an event without any data counts as one of these.
    specialData: specialData.copyWith(plain).forOccurrence(start, end),
  });
}
