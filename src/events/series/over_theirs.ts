import type { DateTime } from '../../base/time/date_time.ts';
import { microsPerMillisecond } from '../../base/time/duration.ts';
import { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import { itemDuration, occurrenceEnd } from '../../calendar_core/recurrence/occurrence_times.ts';
import { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { endTimezoneOf } from '../../calendar_core/recurrence/repeating_item.ts';
import { mergeItem } from '../cloud/merge_item.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { changeOccurrence, seriesFrom } from './change_occurrence.ts';
import { outsideLink } from './detached_exceptions.ts';
import { exclusionDateFor } from './exclusion_dates.ts';
import { sameDayIn } from './reschedule_series.ts';
import type { SeriesItem } from './series_item.ts';

// In a linked calendar, colleagues change the same events. What is sent is what the server has at that moment, with what
// the user has changed laid over it, whatever was true here.

/** What the user has made of an event. */
export interface UserChange<Item = CalendarEvent> {
  /**
   * The event as its server had it before; for what has left a series, the part of that which it was. Null when nobody
   * knows.
   */
  readonly previous: Item | null;
  readonly record: Item;
}

/** No other program knows the statutory days. */
const statutoryDays = new StatutoryDayTable();
const expander = new RecurrenceExpander(statutoryDays);

/** An item as others have it by now, with what the user has changed. */
export function overTheirs<Item extends SeriesItem<Item>>(
  { previous, record }: UserChange<Item>,
  theirs: Item,
): Item {
  const mine = previous ? withTheirTimes(previous, record, theirs) : record;
  const merged = mergeItem(expander, { mine, theirs, previous: previous ?? theirs });
  const { start, recurrence } = merged;
  // One side may have put the series off beyond the end that it has got on the other.
  const isEmpty = start && recurrence?.until && recurrence.until.epochDay < start.epochDay;
  return isEmpty ? merged.copyWith({ recurrence: recurrence.copyWith({ until: start.date }) }) : merged;
}

/**
 * On which day, at what time and for how long are three things: what the user has left as it was is as others have it. Only
 * where a clock or whole days come in, they belong together.
 */
function withTheirTimes<Item extends SeriesItem<Item>>(previous: Item, record: Item, theirs: Item): Item {
  const clockOf = (item: Item) =>
    JSON.stringify([item.allDay, item.startTimezone || '', endTimezoneOf(item) || '']);
  const isOnOneClock = [record, theirs].every(event => clockOf(event) === clockOf(previous));
  if (!isOnOneClock || !previous.start || !record.start || !theirs.start) return record;
  const rhythmOf = ({ recurrence }: Item) =>
    JSON.stringify(recurrence?.copyWith({ until: null, count: null }) ?? null);
  const hasOtherDay = !record.start.isSameDay(previous.start) || rhythmOf(record) !== rhythmOf(previous);
  const hasOtherTime = record.start.timeOfDay !== previous.start.timeOfDay;
  const hasOtherLength = itemDuration(record) !== itemDuration(previous);
  if (!hasOtherDay && !hasOtherTime && !hasOtherLength) return record;
  const time = (hasOtherTime ? record : theirs).start ?? record.start;
  const start =
    (hasOtherDay ? record : theirs).start?.date.add(time.timeOfDay * microsPerMillisecond) ?? record.start;
  const end = occurrenceEnd(hasOtherLength ? record : theirs, start);
  if (hasOtherDay) return record.copyWith({ start, end });
  const { until = null, count = null } = record.recurrence ?? {};
  const { until: lastDay = null, count: number = null } = previous.recurrence ?? {};
  const hasOtherEnd = until?.epochDay !== lastDay?.epochDay || count !== number;
  const ended = hasOtherEnd && { until: until?.addDays(start.daysSince(record.start)), count };
  const moved = record.copyWith({
    start,
    end,
    recurrence: theirs.recurrence?.copyWith({ ...ended }) ?? null,
  });
  // Excluded days go where the series has them now. Those that it does not have any more need not be left out.
  if (start.isSameDay(record.start) && rhythmOf(theirs) === rhythmOf(record)) return moved;
  return moved.copyWith({
    exDates: record.exDates?.flatMap(date => sameDayIn(expander, moved, record, date) ?? []) ?? null,
  });
}

/** A day of a series that nobody has changed alone. */
export function usualDay(series: CalendarEvent, date: DateTime): CalendarEvent {
  const start = exclusionDateFor(series, date);
  const end = occurrenceEnd(series, start);
  return series.copyWith({ start, end, recurrence: null, exDates: null, ...outsideLink(series, date) });
}

/** What a series would be if it began on this day. It still has the names of the whole one. */
export function laterPart(series: CalendarEvent, date: DateTime): CalendarEvent {
  const { id, remoteId, icsUid } = series;
  return seriesFrom({ expander, statutoryDays }, series, date).copyWith({ id, remoteId, icsUid });
}

/** The day that a series has there by now in place of this one: somebody may have moved it. Null: it has none. */
export function dayThere(theirs: CalendarEvent, series: CalendarEvent, date: DateTime): DateTime | null {
  return sameDayIn(expander, theirs, series, date);
}

/**
 * A series that ends before one of its days, and what goes on from there as that day has it. Null where nothing would be left
 * before it.
 */
export function cutSeries(
  series: CalendarEvent,
  date: DateTime,
  first: CalendarEvent,
): { readonly earlier: CalendarEvent; readonly part: CalendarEvent } | null {
  const { title, description, location, reminders, allDay, start, end } = first;
  const { startTimezone, startTimezoneDefinition, endTimezone, endTimezoneDefinition } = first;
  const texts = { title, description, location, reminders };
  const clocks = { startTimezone, startTimezoneDefinition, endTimezone, endTimezoneDefinition };
  const edit = (day: CalendarEvent) => day.copyWith({ ...texts, ...clocks, allDay, start, end });
  const context = { expander, statutoryDays };
  const { series: earlier, added: part } = changeOccurrence(context, { series, date, scope: 'future', edit });
  return part && { earlier, part };
}
