import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { durationOf, microsPerMinute } from '../../base/time/duration.ts';
import { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';

const longestMinutes = 40_320;
const mostReminders = 5;

/** The reminders of an event. Null: those that the calendar gives all its events. */
export function remindersOfGoogle({ reminders }: JsonObject): readonly EventReminder[] | null {
  if (!isJsonObject(reminders) || reminders.useDefault !== false) return null;
  return parseGoogleReminderOverrides(reminders.overrides);
}

export function parseGoogleReminderOverrides(value: unknown): readonly EventReminder[] {
  if (!Array.isArray(value)) return [];
  return value.filter(isJsonObject).flatMap(({ method, minutes }) => {
    if (!isGoogleOffset(minutes)) return [];
    const trigger = ReminderTrigger.relative('beforeStart', durationOf({ minutes }));
    return new EventReminder({ trigger, action: method === 'email' ? 'email' : 'notification' });
  });
}

/** Reminders in the words of Google. Undefined when it has none for any of them: then it keeps what it has. */
export function googleReminders(reminders: readonly EventReminder[]): JsonObject | undefined {
  const overrides = reminders.flatMap(({ trigger: { type, offset }, action }) => {
    const isBefore = type === 'beforeStart' || (type === 'afterStart' && offset === 0);
    const minutes = offset / microsPerMinute;
    return isBefore && isGoogleOffset(minutes)
      ? { method: action === 'email' ? 'email' : 'popup', minutes }
      : [];
  });
  if (overrides.length === 0 && reminders.length > 0) return undefined;
  return { useDefault: false, overrides: overrides.slice(0, mostReminders) };
}

/** Whether Google can ring so many minutes ahead. It does so four weeks ahead at most. */
export function isGoogleOffset(minutes: unknown): minutes is number {
  return Number.isInteger(minutes) && Number(minutes) >= 0 && Number(minutes) <= longestMinutes;
}
