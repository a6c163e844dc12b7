import type { DateTime } from '../../base/time/date_time.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';

/** The days to be exported, both included. */
export interface ExportRange {
  readonly start: DateTime;
  readonly end: DateTime;
}

/** What goes on without an end is taken for five years. */
const endlessDays = 1825;

/** The range from the first to the last day of a calendar. */
export function defaultExportRange(events: readonly CalendarEvent[], today: DateTime): ExportRange {
  const spans = events.flatMap(event => {
    const start = event.deviceStart()?.asWall().date;
    if (!start) return [];
    const end = event.deviceEnd()?.asWall().date ?? start;
    const { recurrence } = event;
    const last = recurrence ? (recurrence.until?.toDeviceTime().date ?? today.addDays(endlessDays)) : end;
    return { start, end: later(end, last) };
  });
  const [first = { start: today, end: today }, ...others] = spans;
  return others.reduce(
    ({ start, end }, span) => ({ start: earlier(start, span.start), end: later(end, span.end) }),
    first,
  );
}

function earlier(a: DateTime, b: DateTime): DateTime {
  return b.isBefore(a) ? b : a;
}

function later(a: DateTime, b: DateTime): DateTime {
  return b.isAfter(a) ? b : a;
}
