import { expect, onTestFinished, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import type { Device } from '../../platform/device.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { demoSignInKey } from '../sign_in/demo_account.ts';

const account = ['demo@example.com', 'qzvf903217'] as const;

async function start(changes: Partial<Device> = {}) {
  vi.stubEnv('VITE_DEMO_EMAIL', account[0]);
  vi.stubEnv('VITE_DEMO_PASSWORD', account[1]);
  vi.spyOn(console, 'info').mockReturnValue();
  const device = await createTestDevice({ service: 'https://service.example' });
  onTestFinished(() => device.dispose());
  const services = await startServices({ ...device, ...changes });
  return { device, services, users: services.get(userManagerKey), demo: services.get(demoSignInKey) };
}

test('signing in to look around leaves everything here as it is, and takes only the look along', async () => {
  const { device, services, users, demo } = await start();
  services.get(appSettingsKey).change({ themeMode: 'dark', weekStart: 7 });
  await services.get(appSettingsKey).saveAllSettings();
  const before = device.preferences.all;

  expect(await demo.signInDemo(account[0], 'QZVF903217')).toMatchObject({
    ...{ ok: false, code: -1, message: '演示账号或密码错误' },
  });
  users.signingOut.value = true;
  expect((await demo.signInDemo(...account)).message).toBe('正在退出账号，请稍后重新登录');
  users.signingOut.value = false;
  const opened = vi.spyOn(device.demoSession, 'open').mockRejectedValueOnce(new SqlError('full', 'ENOSPC'));
  expect((await demo.signInDemo(...account)).message).toMatch(/^演示数据初始化失败: 存储/);
  expect(await demo.signInDemo(...account)).toMatchObject({ ok: true, data: { nickname: '演示账号' } });

  expect(opened.mock.lastCall?.[0]).toMatchObject({ themeMode: 2, policiesAccepted: true });
  expect(opened.mock.lastCall?.[0]).not.toHaveProperty('weekStart');
  expect(device.preferences.all).toEqual(before);
  const asked = device.http.requests.filter(({ url }) => url.includes('/user/'));
  expect([users.currentUser, asked]).toEqual([null, []]);
});

test('among the examples somebody is signed in, and signing out leads back even where nothing can be written', async () => {
  const { device, demo } = await start();
  await demo.signInDemo(...account);
  await device.preferences.write(device.demoSession.preferences ?? {});
  vi.spyOn(console, 'error').mockReturnValue();
  const services = await startServices({ ...device, isDemo: true });
  const users = services.get(userManagerKey);
  expect(users).toMatchObject({ isDemoSession: true, currentUser: { id: -20260318 } });

  vi.spyOn(device.preferences, 'write').mockRejectedValue(new SqlError('full', 'ENOSPC'));
  await users.signOut();
  expect(device.demoSession.preferences).toBeNull();
});
