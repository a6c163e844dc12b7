import type { DateTime } from '../../base/time/date_time.ts';
import { microsPerHour } from '../../base/time/duration.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { BuiltInDays } from '../../events/range/built_in_days.ts';
import type { BuiltInEventReminderStore } from '../../events/range/built_in_event_reminder_store.ts';

const longestLeadDays = 3650;
/** So far back days are looked at: what was missed is told however long the app was closed. */
const daysBehind = 365;

/** The festivals and solar terms that may remind within a year from today, and those of the year before. */
export function specialDayReminderItems(
  days: BuiltInDays,
  reminders: BuiltInEventReminderStore,
  today: DateTime,
): readonly CalendarEvent[] {
  const lead = reminders.maxBuiltInReminderLead();
  if (lead === null) return [];
  const leadDays = Math.min(Math.ceil(lead / (24 * microsPerHour)), longestLeadDays);
  return days.itemsBetween(today.addDays(-daysBehind), today.addDays(365 + leadDays));
}
