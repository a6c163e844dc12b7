import type { CalendarEvent } from '../model/calendar_event.ts';
import type { DaySpan } from './day_changes.ts';

/** The days on which an event may show. What returns is not followed to its end: it may show on any later day. */
export function daysOfEvent(event: CalendarEvent | null): readonly DaySpan[] {
  const first = event?.deviceStart()?.epochDay;
  if (!event || first === undefined) return [];
  // Its milestones count from the year it began, which may lie long before the stored start.
  if (event.specialData?.type === 'anniversary') {
    return [{ first: Number.NEGATIVE_INFINITY, last: Number.POSITIVE_INFINITY }];
  }
  const last = event.recurrence ? Number.POSITIVE_INFINITY : (event.deviceEnd()?.epochDay ?? first);
  return [{ first, last }];
}
