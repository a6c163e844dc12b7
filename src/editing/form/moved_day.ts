import { DateTime } from '../../base/time/date_time.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { sameDayIn } from '../../events/series/reschedule_series.ts';
import { originOf } from '../../events/series/series_family.ts';
import type { SeriesItem } from '../../events/series/series_item.ts';

/**
 * The id that a day of a series has now, where it was moved since `then`: alone, with all later ones, or with the whole
 * series. The same id where it is still there, or was deleted.
 */
export function idOfMovedDay<Item extends SeriesItem<Item>>(
  expander: RecurrenceExpander,
  id: string,
  then: readonly Item[],
  now: readonly Item[],
): string {
  const [seriesId, date] = id.split('__');
  const [former, series] = [then, now].map(items => items.find(item => item.id === seriesId));
  const day = date === undefined ? former?.start : DateTime.parse(date);
  if (!former?.recurrence || !day || series === former) return id;
  const origin = originOf(former, day);
  const known = new Set(then.map(item => item.id));
  const alone = now.find(item => item.id.startsWith(origin) && !known.has(item.id));
  if (alone) return alone.id;
  const moved = date !== undefined && series?.recurrence && sameDayIn(expander, series, former, day);
  return moved ? series.occurrenceKey(moved) : id;
}
