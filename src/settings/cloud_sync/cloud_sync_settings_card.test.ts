import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { CloudSyncModule } from '../../app_state/enumerations.ts';
import { Services } from '../../app_state/services.ts';
import { AppSettings, appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { SettingValues } from '../../app_state/settings/settings_table.ts';
import { type SampleCloudOptions, sampleCloud } from '../../cloud/ui/fixtures/sample_cloud.ts';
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
