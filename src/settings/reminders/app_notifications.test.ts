import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { TestService } from '../../../tests/servers/test_service.ts';
import { loginWithEmail } from '../../account_ui/sign_in/sign_in_requests.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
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
  const heard = async () => (await service.ask('GET /user/info', {}, token)).settings;

  await notifications.switch(false);
  expect(await heard()).toMatchObject({ app_notify: 0 });
  const endFault = service.fault('unreachable');
  await notifications.switch(true);
  expect(services.get(toastCenterKey).overlayToast.value?.text).toMatch(
    /^本机设置已生效，应用推送设置保存失败：网络/,
  );
  endFault();
  await users.refreshUserInfo();
  expect(services.get(appSettingsKey).enableAppNotifications).toBe(true);
  expect(await heard()).toMatchObject({ app_notify: 1 });
  await device.dispose();
});
