/*
 * Runs AppNotificationsState against started services, once with a test service that can be made
 * unreachable and once with a device that may not notify. Both tests compare what the user is told
 * with what is really stored, on the device and in the account.
 */
import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { TestService } from '../../../tests/servers/test_service.ts';
import { loginWithEmail } from '../../account_ui/sign_in/sign_in_requests.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { allAbilities } from '../../platform/device.ts';
import { notificationManagerKey } from '../../reminders/plan/notification_manager.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { AppNotificationsState } from './app_notifications.ts';

test('a device that was switched on without the service stays on, and the account hears of it later', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  await using service = await TestService.start();
  const token = await service.signUp('anna@example.com', 'secret1');
  const device = await createTestDevice({ service: service.address });
  const services = await startServices(device);
  const users = services.get(userManagerKey);
  await loginWithEmail(users, 'anna@example.com', 'secret1');
  const notifications = new AppNotificationsState({ services });
  // Asks the service itself, so the answer does not depend on what the client believes it has
  // sent.
  const heard = async () => (await service.ask('GET /user/info', {}, token)).settings;

  await notifications.switch(false);
  expect(await heard()).toMatchObject({ app_notify: 0 });
  const endFault = service.fault('unreachable');
  // The setting of the device is changed before the request goes out, so the failure costs just
  // the account's copy, and the toast says so.
  await notifications.switch(true);
  expect(services.get(toastCenterKey).overlayToast.value?.text).toMatch(
    /^本机设置已生效，应用推送设置保存失败：网络/,
  );
  endFault();
  // The account still holds 0 here. The refresh must not bring that back to the device; instead
  // the 1 that failed to go out reaches the service.
  await users.refreshUserInfo();
  expect(services.get(appSettingsKey).enableAppNotifications).toBe(true);
  expect(await heard()).toMatchObject({ app_notify: 1 });
  await device.dispose();
});

test('where no notice can come, that is said at any time, and a phone is not switched on', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  await using device = await createTestDevice({ abilities: { ...allAbilities, ringsWhenClosed: false } });
  // The mock copies this object at each call, so changing it later changes the next answer about
  // permissions.
  const ability = { notices: false, alarms: false };
  vi.spyOn(device.reminders, 'abilities').mockImplementation(async () => ({ ...ability }));
  const services = await startServices(device);
  const settings = services.get(appSettingsKey);
  settings.change({ enableAppNotifications: false });
  const notifications = new AppNotificationsState({ services });
  notifications.attach(() => {});
  // With ringsWhenClosed false, the switch waits for the permission first and returns before it
  // touches the setting.
  await notifications.switch(true);
  expect(services.get(toastCenterKey).overlayToast.value?.text).toBe('请先开启系统通知权限');
  expect([notifications.isAllowed, settings.enableAppNotifications]).toEqual([false, false]);

  // The dialog is replaced, so that allow() does not wait for someone to close it. It is reached
  // because the permission was not askable beforehand and notices are still refused after asking.
  const wayOut = vi.spyOn(services.get(presenterKey), 'showNoticeDialog').mockResolvedValue();
  await notifications.allow();
  expect(wayOut).toHaveBeenCalledOnce();
  // The user allows notices in the settings of the system.
  ability.notices = true;
  // The new ability counts once it has been read again; until then isAllowed keeps the old answer.
  await services.get(notificationManagerKey).refreshNotificationPermission();
  expect(notifications.isAllowed).toBe(true);
  await notifications.switch(true);
  expect(settings.enableAppNotifications).toBe(true);
});
