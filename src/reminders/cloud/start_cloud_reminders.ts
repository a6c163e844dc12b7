/*
 * Ties the cloud reminders to the account, the device and the moments of the app. The reminder
 * service is built and provided at once, but runs only from the `started` moment on. Pushes open
 * later still, so the service reads them through functions that look at two variables filled in by
 * then. Removing the account's data withdraws its reminders, and closing the app stops the
 * service.
 */
import { appMomentsKey } from '../../app_state/app_moments.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { cloudEngineKey } from '../../cloud/cloud_engine.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import { accountDataKey } from '../../cloud/session/sign_out/account_data.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { notificationManagerKey } from '../plan/notification_manager.ts';
import type { PushRegistration } from '../push/push_registration.ts';
import { type PushService, pushServiceKey } from '../push/push_service.ts';
import { backgroundRingingKey } from '../settings/background_ringing.ts';
import { CloudReminderService, cloudReminderServiceKey } from './cloud_reminder_service.ts';

/** Starts mails and pushes, where there is a service. The examples of the demo remind nobody. */
export function startCloudReminders(services: Services): void {
  const users = services.find(userManagerKey);
  const device = services.get(deviceKey);
  if (!users || device.isDemo) return;
  const openPushes = services.find(pushServiceKey);
  // Both stay null where there are no pushes, and until `started` has opened them.
  let push: PushService | null = null;
  let pushes: PushRegistration | null = null;
  const reminders = new CloudReminderService({
    device,
    users,
    // Asked anew at each call; empty as long as no registration has been made.
    registrationId: () => pushes?.registrationId ?? '',
    push: () => push,
    background: services.get(backgroundRingingKey),
    settings: services.get(appSettingsKey),
    queue: services.get(syncQueueManagerKey),
    engine: services.get(cloudEngineKey),
    notifications: services.get(notificationManagerKey),
  });
  services.provide(cloudReminderServiceKey, reminders);
  services.find(accountDataKey)?.join('取消远端提醒', {
    remove() {
      // User and token are read right here, before the withdrawal is under way, so it doesn't
      // depend on who is signed in later.
      const { currentUser, api } = users;
      // Nobody waits for an answer that may never come.
      if (currentUser)
        void reminders.withdrawForAccount(currentUser.id, users.tokenFor(api.buildUserUrl('')));
    },
  });
  services.get(appMomentsKey).join('CloudReminderService', {
    async started() {
      reminders.start();
      void reminders.noteUse();
      if (!openPushes) return;
      // Comes after the start of the reminders, which therefore don't wait for pushes, nor fail
      // with them.
      push = await openPushes();
      pushes = (await import('../push/start_pushes.ts')).startPushes(services, users, push);
    },
    // Timers stand still while the machine sleeps.
    back() {
      void reminders.noteUse();
      void reminders.reconcile();
    },
    closed: () => reminders.stop(),
  });
}
