import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';

/**
 * What names an event of a feed each time that it is read. It is stored as the remote id. Without a uid it is all that
 * the event says of itself: a change makes it another event.
 */
export function subscriptionEventIdentity({ id }: CalendarCategory, event: CalendarEvent): string {
  const uid = event.icsUid.trim();
  const day = event.recurrenceId.trim();
  const named = `UID:${uid}${day && `;RECURRENCE-ID:${day}`}`;
  return `subscription:${id}:${encodeURIComponent(uid ? named : contentOf(event, day))}`;
}

/** All that the feed decides of an event: two of these are equal when nothing of it has changed. */
export function subscriptionEventSnapshot(event: CalendarEvent): string {
  return JSON.stringify({
    icsUid: event.icsUid,
    recurrenceId: event.recurrenceId,
    title: event.title,
    description: event.description ?? '',
    location: event.location ?? '',
    start: event.start,
    startTimezone: event.startTimezone ?? '',
    startTimezoneDefinition: event.startTimezoneDefinition ?? '',
    end: event.end,
    endTimezone: event.endTimezone ?? '',
    endTimezoneDefinition: event.endTimezoneDefinition ?? '',
    allDay: event.allDay,
    recurrence: event.recurrence?.toJson() ?? null,
    reminders: event.reminders ?? [],
    exDates: event.exDates ?? [],
  });
}

/**
 * All that an event says of itself. Times are those of its own zone, so that it stays the same wherever the user
 * travels.
 */
function contentOf(event: CalendarEvent, day: string): string {
  return [
    event.title.trim(),
    event.description?.trim() ?? '',
    event.location?.trim() ?? '',
    event.start?.toIso() ?? '',
    event.startTimezone?.trim() ?? '',
    event.end?.toIso() ?? '',
    event.endTimezone?.trim() ?? '',
    event.allDay ? '1' : '0',
    day,
    event.recurrence ? JSON.stringify(event.recurrence.toJson()) : '',
    event.exDates?.map(date => date.toIso()).join(',') ?? '',
  ].join('|');
}
