import { deviceKey } from '../app_state/device_services.ts';
import { changeEffectsKey } from '../app_state/effects.ts';
import type { FolderStart } from '../app_state/folder_start.ts';
import type { Services } from '../app_state/services.ts';
import { appSettingsKey } from '../app_state/settings/app_settings.ts';
import { statutoryDayTableKey } from '../calendar_core/days/statutory_day_table.ts';
import { holidayManagerKey } from '../calendar_core/festivals/holiday_manager.ts';
import { timeZoneHelperKey } from '../calendar_core/time/time_zone_helper.ts';
import { calendarAccountManagerKey } from '../events/calendars/calendar_account_manager.ts';
import { BuiltInDays } from '../events/range/built_in_days.ts';
import { builtInEventReminderStoreKey } from '../events/range/built_in_event_reminder_store.ts';
import { EventItemSource } from '../events/range/event_item_source.ts';
import { eventManagerKey } from '../events/store/event_manager.ts';
import { itemReminders } from './plan/item_reminders.ts';
import { NotificationManager, notificationManagerKey } from './plan/notification_manager.ts';
import { specialDayReminderItems } from './plan/special_days.ts';
import { ReminderSounds, reminderSoundsKey } from './sounds/reminder_sounds.ts';

export function startReminders(services: Services): FolderStart {
  const device = services.get(deviceKey);
  const settings = services.get(appSettingsKey);
  const effects = services.get(changeEffectsKey);
  const events = services.get(eventManagerKey);
  const holidays = services.get(holidayManagerKey);
  const builtInReminders = services.get(builtInEventReminderStoreKey);

  const sounds = new ReminderSounds(settings, device.files);
  const notifications = new NotificationManager({
    device,
    settings,
    sounds,
    effects,
    otherChanges: [
      services.get(calendarAccountManagerKey).revision,
      holidays.revision,
      services.get(statutoryDayTableKey).revision,
      builtInReminders.revision,
      services.get(timeZoneHelperKey).changes,
    ],
  });
  const anniversariesToo = new EventItemSource(events);
  notifications.addSource(
    itemReminders(services, {
      kind: 'event',
      items: () => anniversariesToo.itemsBetween(),
      whenLoaded: () => events.whenLoaded(),
    }),
  );
  const builtInDays = new BuiltInDays(holidays, builtInReminders);
  notifications.addSource(
    itemReminders(services, {
      kind: 'special_day',
      items: () => specialDayReminderItems(builtInDays, builtInReminders, device.clock.today),
      async whenLoaded() {},
    }),
  );

  services.provide(reminderSoundsKey, sounds).provide(notificationManagerKey, notifications);
  return {
    afterwards: [
      {
        label: 'NotificationManager',
        run() {
          // Until now, stores have only loaded what the first plan takes in as a whole.
          effects.join({ planReminders: () => notifications.planSoon() });
          notifications.init();
        },
      },
    ],
  };
}
