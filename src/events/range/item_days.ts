import { DateTime } from '../../base/time/date_time.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import type { DaySpan } from '../../storage/day_changes.ts';

const dayMs = 86_400_000;

/** When something takes place, on the device's clock. */
export interface ShownSpan {
  readonly start: DateTime;
  readonly end: DateTime | null;
  readonly allDay: boolean;
}

/** The days on which every view shows something. What ends at midnight is over on the day before. */
export function daysOfSpan({ start, end, allDay }: ShownSpan): DaySpan {
  const first = start.epochDay;
  if (!end?.isAfter(start)) return { first, last: first };
  // The end of an all-day item is its last day.
  return { first, last: !allDay && end.isMidnight ? end.epochDay - 1 : end.epochDay };
}

/** Where something stands on the device's clock. Days are `epochDay` numbers. */
export interface Place extends DaySpan {
  /** The last day on which month grids show it. */
  readonly lastInMonth: number;
  readonly allDay: boolean;
  /** When it begins, in milliseconds since midnight. */
  readonly timeOfDay: number;
}

export function placeOf(span: ShownSpan): Place {
  const { first, last } = daysOfSpan(span);
  const { allDay, start } = span;
  return { first, last, lastInMonth: monthDaysOfSpan(span).last, allDay, timeOfDay: start.timeOfDay };
}

/**
 * The order of all lists in one number, since a month compares tens of thousands of times: by day; there first what goes on
 * for days, then what lasts all day, then by time.
 */
export function rankOf({ first, last, allDay, timeOfDay }: Place): number {
  const group = first * 4 + (last > first ? 0 : 2) + (allDay ? 0 : 1);
  return group * dayMs + timeOfDay;
}

export function lastDayOfSpan(span: ShownSpan): DateTime {
  return DateTime.ofEpochDay(daysOfSpan(span).last);
}

/**
 * The days on which month grids show something: a night out, from 22:00 to 02:00, only on the day on which it begins.
 */
export function monthDaysOfSpan(span: ShownSpan): DaySpan {
  const { start, end, allDay } = span;
  const days = daysOfSpan(span);
  return !allDay && end?.isBefore(start.addDays(1)) ? { ...days, last: days.first } : days;
}

/**
 * Whether something takes place between two moments, if only by touching them. With `wholeMinute` it must share at
 * least a minute with them.
 */
export function itemOverlapsRange(
  { start, end }: ShownSpan,
  rangeStart: DateTime,
  rangeEnd: DateTime,
  { wholeMinute = false } = {},
): boolean {
  const ownEnd = end ?? start;
  const sharedStart = start.isAfter(rangeStart) ? start : rangeStart;
  const sharedEnd = ownEnd.isBefore(rangeEnd) ? ownEnd : rangeEnd;
  return sharedEnd.since(sharedStart) >= (wholeMinute ? microsPerMinute : 0);
}
