import type { Changes } from '../../base/record/record_fields.ts';
import type { CalendarEvent, EventFields } from '../../events/model/calendar_event.ts';
import { editedFields, fieldsChangedTogether } from '../../events/operations/edited_fields.ts';

/** What belongs to the user. All other fields say where an event lies, and how far it has been sent. */
const usersFields: ReadonlySet<string> = new Set([
  ...fieldsChangedTogether,
  ...(['title', 'description', 'location', 'exDates'] satisfies (keyof EventFields)[]),
  ...(['reminders', 'hasLocalReminderOverride', 'color', 'star'] satisfies (keyof EventFields)[]),
]);

/** What the user has changed, to be put over a copy of the event in another calendar. */
export function userChanges(before: CalendarEvent, now: CalendarEvent): Changes<EventFields> {
  return Object.fromEntries(
    Object.entries(editedFields(before, now)).filter(([name]) => usersFields.has(name)),
  );
}
