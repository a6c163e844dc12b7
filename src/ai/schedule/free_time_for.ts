/*
 * Looks for a new time for one entry, day by day for a week from its own day. The first day with a
 * long enough gap wins, and within that day the time closest to the old clock time.
 */
import type { DateTime } from '../../base/time/date_time.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { freeSpans, type TimeSpan } from '../rules/schedule/busy_times.ts';
import type { BusyTimes } from './busy_times.ts';
import { learnPlanningWindow } from './plan_times.ts';

const daysAhead = 7;

/** Finds the nearest time at which an entry would clash with nothing, within the hours that the user keeps. */
export function freeTimeFor({ id, start, end }: ViewEntry, busy: BusyTimes, now: DateTime): TimeSpan | null {
  const length = (end ?? start).since(start);
  const { start: opens, end: closes } = learnPlanningWindow(busy);
  // The entry must not block its own move.
  const others = busy.filter(other => other.id !== id);
  for (let day = start.date; day.daysSince(start) < daysAhead; day = day.addDays(1)) {
    const [from, until] = [day.with({ minute: opens }), day.with({ minute: closes })];
    const wanted = day.with({ hour: start.hour, minute: start.minute });
    // For an hour wanted at 14:00, gaps of 09:00-13:00 and 15:00-18:00 give 12:00 and 15:00, of
    // which 15:00 is nearer.
    const times = freeSpans({ start: from.isAfter(now) ? from : now, end: until }, others)
      .filter(span => span.end.since(span.start) >= length)
      .map(span => nearest(wanted, span, span.end.add(-length)))
      .sort((a, b) => Math.abs(a.since(wanted)) - Math.abs(b.since(wanted)));
    const [best] = times;
    if (best) return { start: best, end: best.add(length) };
  }
  return null;
}

/**
 * Needs `last` to be no earlier than the start of the span, which the filter by length ensures.
 */
function nearest(wanted: DateTime, { start }: TimeSpan, last: DateTime): DateTime {
  if (wanted.isBefore(start)) return start;
  return wanted.isAfter(last) ? last : wanted;
}
