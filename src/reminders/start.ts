/*
 * Builds the reminder objects, connects them and provides them to the rest of the app. One
 * notification manager plans from three sources: events, special days and the sound test. Window
 * notices, the tone, ringing and background ringing are built around it and share the same
 * instances. Their start and init calls wait for the app's started moment, while the cloud part is
 * returned as a task for later.
 */
import { appMomentsKey } from '../app_state/app_moments.ts';
import { deviceKey, tickerKey } from '../app_state/device_services.ts';
import { changeEffectsKey } from '../app_state/effects.ts';
import type { FolderStart } from '../app_state/folder_start.ts';
import { pageNoticesKey } from '../app_state/page_notices.ts';
import type { Services } from '../app_state/services.ts';
import { appSettingsKey } from '../app_state/settings/app_settings.ts';
import { soundsKey } from '../app_state/sounds.ts';
import { usageEventsKey } from '../app_state/usage_events.ts';
import { statutoryDayTableKey } from '../calendar_core/days/statutory_day_table.ts';
import { holidayManagerKey } from '../calendar_core/festivals/holiday_manager.ts';
import { timeZoneHelperKey } from '../calendar_core/time/time_zone_helper.ts';
import { accountDataKey } from '../cloud/session/sign_out/account_data.ts';
import { userManagerKey } from '../cloud/session/user_manager.ts';
import { calendarAccountManagerKey } from '../events/calendars/calendar_account_manager.ts';
import { BuiltInDays } from '../events/range/built_in_days.ts';
import { builtInEventReminderStoreKey } from '../events/range/built_in_event_reminder_store.ts';
import { EventItemSource } from '../events/range/event_item_source.ts';
import { openItemByIdKey } from '../events/range/item_opener.ts';
import { eventManagerKey } from '../events/store/event_manager.ts';
import { openLayersKey } from '../ui_common/dialogs/open_layers.ts';
import { toastCenterKey } from '../ui_common/feedback/toast_center.ts';
import { itemReminders } from './plan/item_reminders.ts';
import { NotificationManager, notificationManagerKey } from './plan/notification_manager.ts';
import { specialDayReminderItems } from './plan/special_days.ts';
import { RingTone } from './ringing/ring_tone.ts';
import { RingingReminders, ringingRemindersKey } from './ringing/ringing_reminders.ts';
import { WindowNotices, windowNoticesKey } from './ringing/window_notices.ts';
import { BackgroundRinging, backgroundRingingKey } from './settings/background_ringing.ts';
import { SoundTest, soundTestKey } from './settings/sound_test.ts';
import { ReminderSounds, reminderSoundsKey } from './sounds/reminder_sounds.ts';

/** On a slow line, all that the app needs to start comes first. */
const toneDelay = 30_000;

/**
 * Runs before the started moment, so it should only build, provide and subscribe; work that needs
 * the running app belongs in the started handler below.
 */
export function startReminders(services: Services): FolderStart {
  const device = services.get(deviceKey);
  const settings = services.get(appSettingsKey);
  const effects = services.get(changeEffectsKey);
  const events = services.get(eventManagerKey);
  const calendars = services.get(calendarAccountManagerKey);
  const holidays = services.get(holidayManagerKey);
  const builtInReminders = services.get(builtInEventReminderStoreKey);

  const sounds = new ReminderSounds(settings, device.files);
  const page = services.find(pageNoticesKey);
  // The notifiers in otherChanges stand for data outside the event store. The holidays and
  // built-in reminders among them feed the special days source below.
  const notifications = new NotificationManager({
    device,
    page,
    settings,
    sounds,
    effects,
    otherChanges: [
      calendars.revision,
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
      // A function rather than a list, so that the items are read when they are asked for and not
      // fixed at the start.
      items: () => anniversariesToo.items,
      whenLoaded: () => events.whenLoaded(),
    }),
  );
  const builtInDays = new BuiltInDays(holidays, builtInReminders);
  notifications.addSource(
    itemReminders(services, {
      kind: 'special_day',
      // Today is read anew on each call, so the special days move on with the date while the app
      // stays open.
      items: () => specialDayReminderItems(builtInDays, builtInReminders, device.clock.today),
      async whenLoaded() {},
    }),
  );

  // The manager and soundTestKey share this one object. A trial begun through the key is therefore
  // the one that the next plan finds.
  const soundTest = new SoundTest(device.clock);
  notifications.addSource(soundTest);

  // May be missing, as the completion sounds also allow for.
  const speaker = services.find(soundsKey);
  const desktop = new WindowNotices(page, speaker, device.reminders);
  const tone = new RingTone(sounds, speaker, device.clock);
  const ringing = new RingingReminders({
    device,
    notifications,
    desktop,
    tone,
    layers: services.get(openLayersKey),
    toasts: services.get(toastCenterKey),
    ticker: services.get(tickerKey),
    usage: services.get(usageEventsKey),
    // Looked up only when an item is opened, so the opener need not be provided yet when this
    // function runs.
    openItemById: id => services.get(openItemByIdKey)(id),
    // Answers 0 in the demo or without a usable cloud session, and does not load the cloud module
    // then. The user manager is looked up on each call, so a session that begins later counts too.
    async findToldUntil(from) {
      const users = services.find(userManagerKey);
      if (!users?.hasUsableCloudSession || device.isDemo) return 0;
      return (await import('./cloud/told_elsewhere.ts')).findToldUntil(device.clock, users, from);
    },
  });
  const background = new BackgroundRinging({
    device,
    settings,
    effects,
    calendars,
    notifications,
    desktop,
    toasts: services.get(toastCenterKey),
  });
  // Provided before the handlers below are joined, so that the objects can be found by their keys
  // once those run.
  services
    .provide(reminderSoundsKey, sounds)
    .provide(notificationManagerKey, notifications)
    .provide(soundTestKey, soundTest)
    .provide(windowNoticesKey, desktop)
    .provide(ringingRemindersKey, ringing)
    .provide(backgroundRingingKey, background);
  silenceSignOut(services, notifications);
  services.get(appMomentsKey).join('NotificationManager', {
    started() {
      // Until now, stores have only loaded what the first plan takes in as a whole.
      effects.join({ planReminders: () => notifications.planSoon() });
      // Subscribed before desktop.start, so that a change of the permission during that call is
      // not missed.
      desktop.permission.listen(() => notifications.refreshNotificationPermission());
      desktop.start();
      ringing.start();
      // Subscribed before init, so that a signal given during init already leads to the toast.
      notifications.silenced.listen(() => services.get(toastCenterKey).showToast('隐藏的日历不会提醒'));
      notifications.init();
      background.start();
      // Elsewhere the device itself rings, and its files are near.
      if (!device.abilities.ringsWhenClosed) device.clock.after(toneDelay, () => tone.prepare());
    },
    back: () => desktop.look(),
    closed: () => notifications.finishPlan(),
  });
  // The import sits inside the task, so the cloud code is loaded when the task runs and does not
  // hold up the start.
  const tellCloud = async () =>
    (await import('./cloud/start_cloud_reminders.ts')).startCloudReminders(services);
  return { later: [{ label: 'CloudReminders', run: tellCloud }] };
}

/**
 * Ties the reminders to signing out. Cancelling them is one step in the removal of the account's
 * data, and the end of signing out lets them ring again. Either part is left out when its service
 * is missing.
 */
function silenceSignOut(services: Services, notifications: NotificationManager): void {
  services.find(accountDataKey)?.join('取消本地通知', {
    // A failure is logged and goes no further, so this step does not reject towards the code that
    // removes the data.
    remove: () =>
      notifications
        .cancelAllLocalReminders()
        .catch(error => console.error('logout 取消本地通知异常: ', error)),
  });
  const signingOut = services.find(userManagerKey)?.signingOut;
  // The listener acts only when the value is false, that is, when signing out is over; while it is
  // true, the right side of the || is not reached.
  signingOut?.listen(() => signingOut.value || notifications.ringAgain());
}
