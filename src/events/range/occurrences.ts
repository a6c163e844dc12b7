import { DateTime } from '../../base/time/date_time.ts';
import { type Duration, microsPerHour } from '../../base/time/duration.ts';
import { itemDuration, occurrenceEnd } from '../../calendar_core/recurrence/occurrence_times.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { DaySpan } from '../../storage/day_changes.ts';
import { TodoItem } from '../model/todo_item.ts';
import { isBuiltinDayItem } from './builtin_day_key.ts';
import type { AgendaItem } from './item_source.ts';

/** What of an item differs from one occurrence to the next. An item that does not repeat is its own occurrence. */
export type Occurrence = Pick<AgendaItem, 'id' | 'start' | 'end' | 'specialData' | 'recurrence'>;

/** So many days may lie between the dates of an item's own zone and those of the device. */
const zoneDays = 2;

/** Whether an item may show on these days: a quick look that rules out most items. */
export function mayShow(item: AgendaItem, days: DaySpan): boolean {
  if (!item.start || item.start.epochDay > days.last + zoneDays) return false;
  return item.recurrence !== null || lastsUntil(item, days);
}

function lastsUntil({ start, end }: AgendaItem, { first }: DaySpan): boolean {
  const last = end ?? start;
  return last !== null && last.epochDay >= first - zoneDays;
}

/** The occurrences on these days. Some may lie just outside. */
export function occurrencesOf(
  item: AgendaItem,
  days: DaySpan,
  expander: RecurrenceExpander,
): readonly Occurrence[] {
  const duration = itemDuration(item);
  return daysAfterStart(item, days, expander).map(count => occurrenceAfter(item, count, duration));
}

/** The occurrences as numbers of days from the start of the item to theirs. An item that does not repeat has 0. */
export function daysAfterStart(
  item: AgendaItem,
  days: DaySpan,
  expander: RecurrenceExpander,
): readonly number[] {
  const { start } = item;
  if (!start) return [];
  if (!isSeries(item)) return isExcluded(item, start) ? [] : [0];
  const showsFirst = lastsUntil(item, days) && !expander.isSkippedOccurrenceDate(item, start);
  const later = laterDays(item, days, expander).map(day => day - start.epochDay);
  return showsFirst ? [0, ...later] : later;
}

/** The occurrence that begins so many days after the item does. */
export function occurrenceAfter(
  item: AgendaItem,
  count: number,
  duration: Duration | null = itemDuration(item),
): Occurrence {
  const { id, specialData } = item;
  if (!item.start || !isSeries(item)) return item;
  if (count === 0) return { id, start: item.start, end: item.end, specialData, recurrence: null };
  const start = item.start.addDays(count);
  const end = occurrenceEnd(item, start, duration ?? 0);
  return {
    id: item.occurrenceKey(start),
    start,
    end,
    specialData: specialData?.forOccurrence(start, end) ?? null,
    recurrence: null,
  };
}

/**
 * Whether the item stands for several occurrences. Festivals say that they return every year, but there is an item for
 * each year already.
 */
function isSeries(item: AgendaItem): boolean {
  return item.recurrence !== null && !item.isOccurrence() && !isBuiltinDayItem(item);
}

function laterDays(series: AgendaItem, days: DaySpan, expander: RecurrenceExpander): readonly number[] {
  const { start, end, exDates, startTimezone, endTimezone } = series;
  // The clocks tell how long it takes, except between two zones.
  const isBetweenZones = endTimezone !== null && endTimezone !== startTimezone;
  const duration = isBetweenZones ? itemDuration(series) : start && end?.since(start);
  // In its own zone an occurrence may have another date than here. To drop what then lies outside costs less than to
  // convert all bounds.
  const isElsewhere = startTimezone !== null || endTimezone !== null;
  const daysBefore = Math.ceil(Math.abs(duration ?? 0) / (24 * microsPerHour)) + (isElsewhere ? zoneDays : 1);
  const from = DateTime.ofEpochDay(days.first - daysBefore);
  const to = DateTime.ofEpochDay(days.last + 1 + (isElsewhere ? zoneDays : 0));
  const found = expander.expandDays(series, from, to);
  return exDates ? found.filter(day => !exDates.some(({ epochDay }) => epochDay === day)) : found;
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
