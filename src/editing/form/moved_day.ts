import { DateTime } from '../../base/time/date_time.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { sameDayIn } from '../../events/series/reschedule_series.ts';
import { daysOfSeries } from '../../events/series/series_days.ts';
import { originIn, originOf } from '../../events/series/series_family.ts';
import type { SeriesItem } from '../../events/series/series_item.ts';

interface FormerDay<Item> {
  readonly id: string;
  /** As it was when the day had this id. */
  readonly series: Item;
}

/**
 * The id that a day of a series has by now, where it was moved since: alone, with all later ones, or with the whole series.
 * Null where it is still there, or was deleted.
 */
export function idOfMovedDay<Item extends SeriesItem<Item>>(
  expander: RecurrenceExpander,
  former: FormerDay<Item>,
  items: readonly Item[],
): string | null {
  const [seriesId, date] = former.id.split('__');
  const day = date === undefined ? former.series.start : DateTime.parse(date);
  if (!day) return null;
  const origin = originOf(former.series, day);
  const alone = items.find(({ id }) => id.startsWith(origin) && originIn(id) === origin);
  if (alone) return alone.id;
  const series = items.find(({ id }) => id === seriesId);
  if (!series?.recurrence || series === former.series) return null;
  const moved = sameDayIn(expander, series, former.series, day);
  const isThere = moved && !moved.isSameDay(day) && daysOfSeries(expander, series, moved, moved).length > 0;
  if (!isThere) return null;
  return series.start?.isSameDay(moved) ? series.id : series.occurrenceKey(moved);
}
