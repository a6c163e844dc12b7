/*
 * Connects the push service to the reminders of this window. A message that arrives goes to
 * PushedReminders, which gets callbacks to silence ringing ids and to open an item. ShownNotices
 * and PushRegistration share the same push service and clock, and both draw on the cloud engine.
 * The registration is started last, once the message listener and its clean-up are in place.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { cloudEngineKey } from '../../cloud/cloud_engine.ts';
import { accountDataKey } from '../../cloud/session/sign_out/account_data.ts';
import type { UserManager } from '../../cloud/session/user_manager.ts';
import { notificationManagerKey } from '../plan/notification_manager.ts';
import { ringingRemindersKey } from '../ringing/ringing_reminders.ts';
import { windowNoticesKey } from '../ringing/window_notices.ts';
import { reminderSoundsKey } from '../sounds/reminder_sounds.ts';
import { PushRegistration } from './push_registration.ts';
import type { PushService } from './push_service.ts';
import { PushedReminders } from './pushed_reminders.ts';
import { ShownNotices } from './shown_notices.ts';

export function startPushes(services: Services, users: UserManager, push: PushService): PushRegistration {
  const { clock, preferences, reminders } = services.get(deviceKey);
  const ringing = services.get(ringingRemindersKey);
  const engine = services.get(cloudEngineKey);
  const pushed = new PushedReminders({
    device: { clock, reminders },
    notifications: services.get(notificationManagerKey),
    close: ids => ringing.silence(ids),
    // Opening only hands over `pullAll` as a function, so nothing is pulled from the cloud unless
    // `openItem` calls it.
    openItem: (id, feature) => ringing.openItem(id, { feature, fetchNews: () => engine.pullAll() }),
  });
  push.listen(message => pushed.open(message));
  new ShownNotices({ clock, push, engine, notifications: services.get(notificationManagerKey) }).start();
  const registration = new PushRegistration({
    clock,
    preferences,
    push,
    users,
    settings: services.get(appSettingsKey),
    sounds: services.get(reminderSoundsKey),
    permissionChanges: services.get(windowNoticesKey).permission,
    losses: engine.losses,
  });
  // Joined before the start, so that removing the account data can end the registration from its
  // first moment. Where no account data service was provided, the step is skipped.
  services.find(accountDataKey)?.join('停止推送', { remove: () => registration.end() });
  registration.start();
  return registration;
}
