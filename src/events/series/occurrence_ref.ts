import { DateTime } from '../../base/time/date_time.ts';
import type { CalendarItem } from '../model/calendar_item.ts';

export interface OccurrenceRef<Item> {
  readonly seriesId: string;
  /** Null for an id without a readable date and for a todo without one. */
  readonly occurrenceDate: DateTime | null;
  readonly isOccurrence: boolean;
  /** The stored item, which need not repeat. */
  readonly series: Item | null;
}

/** Traces an item that a view shows back to what is stored: "ID__2026-03-01" is a day of the series "ID". */
export function occurrenceStartOf<Item extends CalendarItem>(
  item: Item,
  find: (id: string) => Item | null | undefined,
): OccurrenceRef<Item> {
  const [seriesId = '', day] = item.id.split('__');
  const ownDate = item.allDay ? item.start?.date : item.start;
  return {
    seriesId,
    occurrenceDate: (day === undefined ? ownDate : DateTime.parse(day)) ?? null,
    isOccurrence: item.isOccurrence(),
    series: find(seriesId) ?? null,
  };
}
