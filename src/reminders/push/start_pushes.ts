import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { UserManager } from '../../cloud/session/user_manager.ts';
import { openItemByIdKey } from '../../events/range/item_opener.ts';
import { notificationManagerKey } from '../plan/notification_manager.ts';
import { reminderSoundsKey } from '../sounds/reminder_sounds.ts';
import type { PushService } from './push_service.ts';
import { PushedReminders } from './pushed_reminders.ts';
import { PushedSound } from './pushed_sound.ts';

export function startPushes(services: Services, users: UserManager, push: PushService): void {
  const device = services.get(deviceKey);
  const reminders = new PushedReminders({
    device,
    notifications: services.get(notificationManagerKey),
    openItemById: id => services.get(openItemByIdKey)(id),
  });
  push.listen((message, isOpened) => {
    reminders.take(message, isOpened).catch(error => console.error('处理远端通知异常:', error));
  });
  const settings = services.get(appSettingsKey);
  const sounds = services.get(reminderSoundsKey);
  new PushedSound({ clock: device.clock, push, settings, sounds, users }).start();
}
