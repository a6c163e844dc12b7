/*
 * Replaces the reminders of fetched events with the app's defaults where the calendar's mode asks
 * for it, so that the sender compares and stores server copies with those reminders.
 */
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { defaultReminders } from '../../events/operations/default_reminders.ts';

/** Fetched events, in some calendars with the reminders that the app gives to all of them. */
export function withCalendarReminders(
  services: Services,
  categoryId: string,
  events: readonly CalendarEvent[],
): readonly CalendarEvent[] {
  const category = services.get(calendarAccountManagerKey).findCalendarCategory(categoryId);
  // A calendar that is not found ends here too: its events come back as the same array.
  if (category?.subscriptionReminderMode !== 'cvDefault') return events;
  const settings = services.get(appSettingsKey);
  // Worked out per event, since the defaults depend on whether it is all-day.
  return events.map(event => event.copyWith({ reminders: defaultReminders(settings, event.allDay) }));
}
