/*
 * Picks the events of an export and sorts them. An event is taken when one of its occurrences
 * overlaps the days asked for, and it goes out whole, not cut to those days. Days that were
 * changed alone follow their series, even if they themselves lie outside the range.
 */
import { compareTexts } from '../../base/text/compare_texts.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { itemOverlapsRange } from '../../events/range/item_days.ts';
import { daysAfterStart, occurrenceAfter } from '../../events/range/occurrences.ts';
import { seriesUidOf } from '../../events/series/detached_exceptions.ts';
import type { DaySpan } from '../../storage/day_changes.ts';

/**
 * The events that take place on these days, in the order of their starts. A series is among them once, with those of
 * its days that were changed alone.
 */
export function collectCalendarExportEvents(
  events: readonly CalendarEvent[],
  days: DaySpan,
  expander: RecurrenceExpander,
): readonly CalendarEvent[] {
  const taken = new Set(events.filter(event => takesPlace(event, days, expander)));
  // Events without a recurrence add no uid here, so only a series that was taken draws its changed
  // days along.
  const seriesUids = new Set([...taken].map(({ icsUid, recurrence }) => recurrence && icsUid));
  const isChangedDay = (event: CalendarEvent) =>
    event.start !== null && !event.recurrence && event.icsUid !== '' && seriesUids.has(seriesUidOf(event));
  // At the same start, all-day events come first, then those that end sooner, then the order of
  // titles decides.
  return events
    .filter(event => taken.has(event) || isChangedDay(event))
    .map(event => ({ event, start: event.deviceStart()?.reading ?? 0, end: event.deviceEnd()?.reading ?? 0 }))
    .sort(
      (a, b) =>
        a.start - b.start ||
        Number(b.event.allDay) - Number(a.event.allDay) ||
        a.end - b.end ||
        compareTexts(a.event.title, b.event.title),
    )
    .map(({ event }) => event);
}

function takesPlace(event: CalendarEvent, days: DaySpan, expander: RecurrenceExpander): boolean {
  const first = DateTime.ofEpochDay(days.first);
  // The last microsecond of the last day: days.last is included, but a start at the following
  // midnight must not count.
  const last = DateTime.ofEpochDay(days.last + 1).add(-1);
  return daysAfterStart(event, days, expander).some(count => {
    const occurrence = occurrenceAfter(event, count);
    const start = event.deviceStart(occurrence.start);
    const span = start && { start, end: event.deviceEnd(occurrence.end), allDay: event.allDay };
    return span !== null && itemOverlapsRange(span, first, last);
  });
}
