import type { DateTime } from '../../base/time/date_time.ts';
import type { Duration } from '../../base/time/duration.ts';
import { toTimeZone, zonedWallTimeToUtc } from '../time/zone_conversion.ts';
import { endTimezoneOf, pickEndTimezoneDefinition, type RepeatingItem } from './repeating_item.ts';

/** All that the length of an item depends on. */
type TimedSpan = Omit<RepeatingItem, 'recurrence' | 'exDates'>;

/**
 * Whether an item begins at a moment of its zone. All-day and lunar items belong to their date, wherever the device is.
 */
export function isTiedToZone({ allDay, specialData }: TimedSpan): boolean {
  return !allDay && !specialData?.isLunar;
}

/** How long an item lasts. Clocks may change in the meantime, so with a zone it is the time that really passes. */
export function itemDuration(item: TimedSpan): Duration | null {
  const { start, end } = item;
  if (!start || !end) return null;
  return lastsElapsedTime(item) ? endInstant(item, end).since(startInstant(item, start)) : end.since(start);
}

/**
 * The end of the occurrence with this start, on the clock of the item's end. Whoever asks for many occurrences of an
 * item works its duration out once.
 */
export function occurrenceEnd(
  item: TimedSpan,
  start: DateTime,
  duration = itemDuration(item),
): DateTime | null {
  if (duration === null) return null;
  if (!lastsElapsedTime(item)) return start.add(duration);
  const instant = startInstant(item, start).add(duration);
  return toTimeZone(instant, endTimezoneOf(item), pickEndTimezoneDefinition(item));
}

/** The moment up to which a series goes on. An end without a time includes its whole day. */
export function untilEndOfDay(until: DateTime): DateTime {
  return until.kind !== 'utc' && until.isMidnight ? until.addDays(1).add(-1) : until;
}

/** The last day on which a series can begin; null for one without an end date. */
export function lastDayOf(series: RepeatingItem): DateTime | null {
  const { start, recurrence } = series;
  if (!start || !recurrence?.until) return null;
  const last = onClockOf(series, untilEndOfDay(recurrence.until));
  return last.date.addDays(last.timeOfDay < start.timeOfDay ? -1 : 0);
}

/** A time as the clock of an item's start shows it. */
export function onClockOf(item: RepeatingItem, time: DateTime): DateTime {
  const { startTimezone, startTimezoneDefinition } = item;
  if (!startTimezone || !isTiedToZone(item)) return time.toDeviceTime();
  return toTimeZone(time, startTimezone, startTimezoneDefinition);
}

function lastsElapsedTime(item: TimedSpan): boolean {
  return isTiedToZone(item) && Boolean(item.startTimezone || item.endTimezone);
}

function startInstant(item: TimedSpan, start: DateTime): DateTime {
  return zonedWallTimeToUtc(start, item.startTimezone, item.startTimezoneDefinition);
}

function endInstant(item: TimedSpan, end: DateTime): DateTime {
  return zonedWallTimeToUtc(end, endTimezoneOf(item), pickEndTimezoneDefinition(item));
}
