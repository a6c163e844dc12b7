import type { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { type Duration, microsPerHour } from '../../base/time/duration.ts';
import { itemDuration, occurrenceEnd } from '../../calendar_core/recurrence/occurrence_times.ts';
import { endTimezoneOf, pickEndTimezoneDefinition } from '../../calendar_core/recurrence/repeating_item.ts';

/** What the times of an item depend on. */
export type TimedSpan = Parameters<typeof itemDuration>[0];

type Times = Pick<TimedSpan, 'start' | 'end'>;

/** Moves the start, and the end along with it. */
export function moveStart(span: TimedSpan, start: DateTime): Times {
  return { start, end: occurrenceEnd(span, start, lengthOf(span)) ?? start };
}

/** Moves an item to where a new one begins. */
export function moveToNow(span: TimedSpan, now: DateTime): Times {
  return moveStart(span, span.allDay ? now.date : nextHour(now));
}

export function nextHour(now: DateTime): DateTime {
  return now.date.with({ hour: now.hour + 1 });
}

/** Moves the end. The start stays where it is, unless it lies after the end: then it goes back by the length. */
export function moveEnd(span: TimedSpan, end: DateTime): Times {
  const moved = { ...span, end };
  if ((itemDuration(moved) ?? 0) >= 0) return { start: span.start, end };
  return { start: occurrenceEnd(fromItsEnd(moved), end, -lengthOf(span)), end };
}

/** Sets another time for the end, which is the next one after the start; only the days of a longer item stay. */
export function moveEndTime(span: TimedSpan, end: DateTime): Times {
  const lengthWith = (other: DateTime) => itemDuration({ ...span, end: other }) ?? 0;
  if (lengthWith(end) < 0) return { start: span.start, end: end.addDays(1) };
  const dayBefore = end.addDays(-1);
  const isEarlier = lengthOf(span) < 24 * microsPerHour && lengthWith(dayBefore) > 0;
  return { start: span.start, end: isEarlier ? dayBefore : end };
}

/** The length of an item. One that was stored with its end before its start keeps that distance. */
function lengthOf(span: TimedSpan): Duration {
  return Math.abs(itemDuration(span) ?? 0);
}

function fromItsEnd(span: TimedSpan): TimedSpan {
  return {
    ...span,
    start: span.end,
    startTimezone: endTimezoneOf(span),
    startTimezoneDefinition: pickEndTimezoneDefinition(span),
    end: span.start,
    endTimezone: span.startTimezone || (span.endTimezone && deviceTimeZone().name),
    endTimezoneDefinition: span.startTimezoneDefinition,
  };
}
