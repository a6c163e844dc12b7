import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { isTiedToZone } from '../../calendar_core/recurrence/occurrence_times.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import type { EventCalendars } from '../store/queueable_events.ts';
import { isLocalAccountCategory } from './calendar_rights.ts';

/**
 * In a calendar that other programs show, a time without a zone is another moment for each guest and each phone elsewhere:
 * what the user sets is meant as the clock shows it here. What came from there without a zone stays so.
 */
export function withOwnZone(
  calendars: EventCalendars,
  event: CalendarEvent,
  former: CalendarEvent | null = null,
): CalendarEvent {
  const isAnywhere = (one: CalendarEvent) =>
    isTiedToZone(one) && !one.startTimezone && !isLocalAccountCategory(calendars, one.categoryId);
  if (!isAnywhere(event) || (former && isAnywhere(former))) return event;
  const { name } = deviceTimeZone();
  return event.copyWith({ startTimezone: name, endTimezone: event.endTimezone || name });
}
