import type { DateTime } from '../../base/time/date_time.ts';
import type { DaySpan } from '../store/day_changes.ts';

/** When something takes place, on the device's clock. */
export interface ShownSpan {
  readonly start: DateTime;
  readonly end: DateTime | null;
  readonly allDay: boolean;
}

/** What ends at midnight is over on the day before. The last day of an all-day item is its end. */
export function lastDayOfSpan({ start, end, allDay }: ShownSpan): DateTime {
  if (!end?.isAfter(start)) return start.date;
  return !allDay && end.isMidnight ? end.date.addDays(-1) : end.date;
}

/** The days on which every view shows it. */
export function daysOfSpan(span: ShownSpan): DaySpan {
  return { first: span.start.epochDay, last: lastDayOfSpan(span).epochDay };
}

/** Month grids show a night out, from 22:00 to 02:00, only on the day on which it begins. */
export function monthDaysOfSpan(span: ShownSpan): DaySpan {
  const { start, end, allDay } = span;
  const days = daysOfSpan(span);
  return !allDay && end?.isBefore(start.addDays(1)) ? { ...days, last: days.first } : days;
}
