import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { CloudSyncModule } from '../../app_state/enumerations.ts';
import { Services } from '../../app_state/services.ts';
import { AppSettings, appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { SettingValues } from '../../app_state/settings/settings_table.ts';
import { type SampleCloudOptions, sampleCloud } from '../../cloud/ui/fixtures/sample_cloud.ts';
import { syncFailed } from '../../cloud/ui/sync_now.ts';
import { syncOverviewKey } from '../../cloud/unsent/sync_overview.ts';
import { ToastCenter, toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { CloudSyncSettingsState } from './cloud_sync_settings_card.ts';

const nothing = Object.fromEntries(CloudSyncModule.values.map(module => [module, false]));

test.each<[string, SampleCloudOptions, Partial<SettingValues>, hasFailed: boolean]>([
  ['已开启的内容已同步', {}, {}, false],
  ['正在同步已开启的内容', { pullProgress: '正在拉取' }, {}, false],
  ['部分内容同步失败，本机记录已保留', { pullNotice: '部分待办暂未处理' }, {}, true],
  ['登录后，已开启的内容会同步到当前账号', { isExpired: true }, {}, true],
  ['尚未选择同步内容', { isExpired: true }, { cloudSyncModules: nothing }, false],
  ['此设备云同步已暂停，本机更改会保留', {}, { enableCloudSync: false, cloudSyncModules: nothing }, false],
])('%s', async (text, cloud, chosen, hasFailed) => {
  await using device = await createTestDevice();
  const settings = new AppSettings(device.preferences, device.clock);
  settings.change(chosen);
  const services = new Services().provide(deviceKey, device).provide(appSettingsKey, settings);
  const card = new CloudSyncSettingsState(sampleCloud(services, cloud));
  expect([card.situation.text, card.hasFailed]).toEqual([text, hasFailed]);
});

test('立即同步 can be pressed again once the sync is through, or has failed', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  await using device = await createTestDevice();
  const settings = new AppSettings(device.preferences, device.clock);
  const toasts = new ToastCenter(device.clock, () => null);
  const around = new Services().provide(deviceKey, device).provide(appSettingsKey, settings);
  const services = sampleCloud(around.provide(toastCenterKey, toasts), {});
  const card = new CloudSyncSettingsState(services);
  const sync = vi.spyOn(services.get(syncOverviewKey), 'requestManualSync');
  for (const end of [Promise.resolve(true), Promise.reject(new Error('offline'))]) {
    sync.mockReturnValueOnce(end);
    const pressed = card.press();
    expect(card.isSyncing).toBe(true);
    await pressed;
    expect(card.isSyncing).toBe(false);
  }
  expect(toasts.toast.value?.text).toBe(syncFailed);
});
