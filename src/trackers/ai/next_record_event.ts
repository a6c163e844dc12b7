/*
 * Turns a wanted day into an all-day calendar event that can still ring. The clock and the
 * settings first decide the earliest usable day; the default reminders are then tested against
 * that start, with a single reminder as fallback.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { EventReminder } from '../../events/model/event_reminder.ts';
import { allDayReminderAt, defaultReminders } from '../../events/operations/default_reminders.ts';
import { itemReminderFireTime } from '../../reminders/plan/fire_time.ts';

/** An event that reminds of the next record on that day, or on the first one on which it can still ring. */
export function nextRecordEvent(services: Services, title: string, day: DateTime): CalendarEvent {
  const { now, today } = services.get(deviceKey).clock;
  const settings = services.get(appSettingsKey);
  const { allDayReminderHour: hour } = settings;
  // With an hour of 9, 8:59 still allows today; from 9:00 on it is tomorrow.
  const first = today.addDays(now.hour < hour ? 0 : 1);
  const start = day.isBefore(first) ? first : day;
  const event = new CalendarEvent({ title, start, end: start, allDay: true });
  // Drops reminders without a fire time as well as those already due: undefined fails the filter.
  const usual = defaultReminders(settings, true).filter(({ trigger }) =>
    itemReminderFireTime(event, trigger, start, start)?.isAfter(now),
  );
  const onTheDay = new EventReminder({ trigger: allDayReminderAt(0, hour) });
  return event.copyWith({ reminders: usual.length > 0 ? usual : [onTheDay] });
}
