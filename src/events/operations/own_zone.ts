import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { isTiedToZone } from '../../calendar_core/recurrence/occurrence_times.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import type { EventCalendars } from '../store/queueable_events.ts';
import { isLocalAccountCategory } from './calendar_rights.ts';

/**
 * Gives an event in another program's calendar the zone of this device, as what the user sets is meant by the clock
 * here. Without a zone it would be at another moment for each guest and each phone elsewhere. What came from there
 * without one stays so.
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
