import { DateTime } from '../../base/time/date_time.ts';
import { microsPerHour } from '../../base/time/duration.ts';
import { itemDuration, occurrenceEnd } from '../../calendar_core/recurrence/occurrence_times.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { TodoItem } from '../model/todo_item.ts';
import type { DaySpan } from '../store/day_changes.ts';
import { isBuiltinDayItem } from './builtin_day_key.ts';
import type { AgendaItem } from './item_source.ts';

/** What of an item differs from one occurrence to the next. An item that does not repeat is its own occurrence. */
export type Occurrence = Pick<AgendaItem, 'id' | 'start' | 'end' | 'specialData' | 'recurrence'>;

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

/** Those on these days. Some may lie just outside. */
export function occurrencesOf(
  item: AgendaItem,
  days: DaySpan,
  expander: RecurrenceExpander,
): readonly Occurrence[] {
  const { id, start, end, specialData, recurrence } = item;
  if (!start) return [];
  // Festivals say that they return every year, but there is an item for each year already.
  const isSeries = recurrence !== null && !item.isOccurrence() && !isBuiltinDayItem(item);
  if (!isSeries) return isExcluded(item, start) ? [] : [item];

  const showsFirst = lastsUntil(item, days) && !expander.isSkippedOccurrenceDate(item, start);
  const later = laterOccurrences(item, days, expander);
  return showsFirst ? [{ id, start, end, specialData, recurrence: null }, ...later] : later;
}

function laterOccurrences(series: AgendaItem, days: DaySpan, expander: RecurrenceExpander): Occurrence[] {
  const duration = itemDuration(series) ?? 0;
  const daysBefore = Math.ceil(Math.abs(duration) / (24 * microsPerHour)) + 1;
  const from = DateTime.ofEpochDay(days.first - daysBefore).toUtc();
  const to = DateTime.ofEpochDay(days.last + 1).toUtc();
  return expander
    .expandOccurrences(series, from, to)
    .filter(start => !isExcluded(series, start))
    .map(start => {
      const end = occurrenceEnd(series, start, duration);
      const specialData = series.specialData?.forOccurrence(start, end) ?? null;
      return { id: series.occurrenceKey(start), start, end, specialData, recurrence: null };
    });
}

/** The occurrence as an item of its own. */
export function occurrenceItem(item: AgendaItem, occurrence: Occurrence): AgendaItem {
  if (occurrence === item) return item;
  const { id, start, end, specialData } = occurrence;
  const changes = { id, start, end, specialData, recurrence: null };
  if (!(item instanceof TodoItem)) return item.copyWith(changes);
  return item.copyWith({ isCompleted: item.isCompletedFor(start), ...changes });
}

function isExcluded({ exDates }: AgendaItem, start: DateTime): boolean {
  return exDates?.some(exDate => exDate.isSameDay(start)) ?? false;
}
