import type { Changes } from '../../base/record/record_fields.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { microsPerHour } from '../../base/time/duration.ts';
import { itemDuration, occurrenceEnd } from '../../calendar_core/recurrence/occurrence_times.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { ItemFields } from '../model/calendar_item.ts';
import { TodoItem } from '../model/todo_item.ts';
import type { DaySpan } from '../store/day_changes.ts';
import { isBuiltinDayItem } from './builtin_day_key.ts';
import type { AgendaItem } from './item_source.ts';
import { type PlacedItem, placeItem } from './placed_item.ts';

/** So many days may lie between the dates of an item's own zone and those of the device. */
const zoneDays = 2;

/** A quick look that rules out most items. */
export function mayShow(item: AgendaItem, days: DaySpan): boolean {
  if (!item.start || item.start.epochDay > days.last + zoneDays) return false;
  return item.recurrence !== null || lastsUntil(item, days);
}

function lastsUntil({ start, end }: AgendaItem, { first }: DaySpan): boolean {
  const last = end ?? start;
  return last !== null && last.epochDay >= first - zoneDays;
}

/** What the calendar shows of a stored item on these days: the item itself, or occurrences of a series. */
export function shownItems(
  item: AgendaItem,
  days: DaySpan,
  expander: RecurrenceExpander,
): readonly PlacedItem[] {
  // Festivals say that they return every year, but there is an item for each year already.
  const isSeries = item.recurrence !== null && !item.isOccurrence() && !isBuiltinDayItem(item);
  const items = isSeries ? occurrencesOf(item, days, expander) : [item].filter(single => !isExcluded(single));
  return items
    .flatMap(shown => placeItem(shown) ?? [])
    .filter(placed => placed.days.first <= days.last && placed.days.last >= days.first);
}

/** Some of them lie just outside the days. */
function occurrencesOf(series: AgendaItem, days: DaySpan, expander: RecurrenceExpander): AgendaItem[] {
  const { start } = series;
  if (!start) return [];
  const duration = itemDuration(series) ?? 0;
  const daysBefore = Math.ceil(duration / (24 * microsPerHour)) + 1;
  const from = DateTime.ofEpochDay(days.first - daysBefore).toUtc();
  const to = DateTime.ofEpochDay(days.last + 1).toUtc();
  const later = expander
    .expandOccurrences(series, from, to)
    .filter(date => !isExcluded(series, date))
    .map(date => {
      const end = occurrenceEnd(series, date, duration) ?? date;
      const specialData = series.specialData?.forOccurrence(date, end) ?? null;
      return occurrenceOf(series, series.occurrenceKey(date), date, end, specialData);
    });
  const showsFirst = lastsUntil(series, days) && !expander.isSkippedOccurrenceDate(series, start);
  return showsFirst ? [occurrenceOf(series, series.id, start, series.end, series.specialData), ...later] : later;
}

function occurrenceOf(
  series: AgendaItem,
  id: string,
  start: DateTime,
  end: DateTime | null,
  specialData: SpecialDateData | null,
): AgendaItem {
  return series instanceof TodoItem
    ? series.copyWith({
        id, start, end, specialData,
        isCompleted: series.isCompletedFor(start), recurrence: null,
      })
    : series.copyWith({ id, start, end, specialData, recurrence: null });
}

function isExcluded({ exDates, start }: AgendaItem, date = start): boolean {
  return exDates?.some(exDate => date?.isSameDay(exDate)) ?? false;
}
