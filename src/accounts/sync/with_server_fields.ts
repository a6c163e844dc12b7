import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { inStep } from '../../events/model/sync_record.ts';

/** The stored event as its server has it now. What the app alone knows of it stays. */
export function withServerFields(stored: CalendarEvent, fetched: CalendarEvent): CalendarEvent {
  return stored.copyWith({
    remoteId: fetched.remoteId,
    etag: fetched.etag,
    icsUid: fetched.icsUid,
    recurrenceId: fetched.recurrenceId,
    recurrenceIdDate: fetched.recurrenceIdDate,
    title: fetched.title,
    description: fetched.description,
    location: fetched.location,
    start: fetched.start,
    startTimezone: fetched.startTimezone,
    startTimezoneDefinition: fetched.startTimezoneDefinition,
    end: fetched.end,
    endTimezone: fetched.endTimezone,
    endTimezoneDefinition: fetched.endTimezoneDefinition,
    allDay: fetched.allDay,
    recurrence: fetched.recurrence,
    exDates: fetched.exDates,
    googleSyncedRecurrenceFingerprint: fetched.googleSyncedRecurrenceFingerprint,
    ...(!stored.hasLocalReminderOverride && { reminders: fetched.reminders }),
    ...inStep,
  });
}
