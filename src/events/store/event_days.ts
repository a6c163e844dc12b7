import type { CalendarEvent } from '../model/calendar_event.ts';
import type { DaySpan } from './day_changes.ts';

/** The days on which an event may show. What returns is not followed to its end: it may show on any later day. */
export function daysOfEvent(event: CalendarEvent | null): readonly DaySpan[] {
  const first = event?.deviceStart()?.epochDay;
  if (!event || first === undefined) return [];
  const returns = event.recurrence !== null || event.specialData?.type === 'anniversary';
  return [{ first, last: returns ? Number.POSITIVE_INFINITY : (event.deviceEnd()?.epochDay ?? first) }];
}
