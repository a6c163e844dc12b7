import { beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { Services } from '../../app_state/services.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import { signedInUsers } from '../../cloud/session/fixtures/signed_in_users.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { OpenLayers, openLayersKey } from '../../ui_common/dialogs/open_layers.ts';
import { isTypingKey } from '../../ui_common/dialogs/when_undisturbed.ts';
import { ToastCenter, toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { upgradeDialogKey } from './upgrade_dialog_key.ts';
import type { UpgradeInfo } from './upgrade_info.ts';
import { WorkState } from './work_state.ts';
import { WorkStateCache } from './work_state_cache.ts';

const hour = 3_600_000;
const page = { isGone: false };
const newVersion = { new_version: '9.9', type: 1, url: 'https://example.com/app' };

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
});

/** Starts the app with a service that answers what `answer` gives; null when it cannot be reached. */
function openApp(device: TestDevice, answer: () => JsonObject | null) {
  const layers = new OpenLayers();
  const typing = { isOn: false };
  const toasts = new ToastCenter(device.clock, () => null);
  const offers: UpgradeInfo[] = [];
  const services = new Services()
    .provide(deviceKey, device)
    .provide(userManagerKey, signedInUsers({ clock: device.clock, answer }))
    .provide(openLayersKey, layers)
    .provide(isTypingKey, () => typing.isOn)
    .provide(toastCenterKey, toasts)
    .provide(upgradeDialogKey, offer => offers.push(offer));
  const workState = new WorkState(services, new WorkStateCache(device.preferences, new StatutoryDayTable()));
  return { workState, layers, typing, toasts, offers };
}

test('a new version is offered once, when nothing else is open, and again to whoever asks', async () => {
  await using device = await createTestDevice();
  let data: JsonObject | null = null;
  const { workState, layers, typing, offers } = openApp(device, () => data && { data });
  const { clock } = device;
  const look = async () => {
    await workState.checkOnForeground();
    clock.advance(3_000);
    await Promise.resolve();
  };

  await look();
  data = newVersion;
  // After a failure, the app does not ask again each time that somebody looks at it.
  await look();
  expect(offers).toEqual([]);
  clock.advance(hour);
  const closeForm = layers.add(() => {});
  await look();
  expect(offers).toEqual([]);
  typing.isOn = true;
  closeForm();
  await look();
  expect(offers).toEqual([]);
  typing.isOn = false;
  await look();
  expect(offers).toMatchObject([{ version: '9.9', address: 'https://example.com/app' }]);
  clock.advance(4 * hour);
  await look();
  expect(offers.length).toBe(1);
  await workState.checkForUpgradeManually(page);
  expect(offers.length).toBe(2);
});

test.each<[string, JsonObject | null, text: string | undefined]>([
  ['there is none', { data: { type: 0 } }, '当前已是最新版本'],
  ['it is not for everybody yet', { data: { ...newVersion, is_review: 1 } }, undefined],
  ['it is only mentioned', { data: { ...newVersion, type: 3 } }, '发现新版本 v9.9'],
  ['nobody answers', null, '检查失败: 网络连接失败，请稍后重试'],
  ['the service refuses', { errcode: -10, errmsg: '服务器忙' }, '检查失败: 服务器忙'],
  ['the answer says nothing', {}, '检查失败: 服务器内部错误，请稍后再试'],
  ['nobody can tell what it is', { data: { ...newVersion, type: '1' } }, '检查失败: 新版本的信息无法识别'],
])('whoever asks for a new version hears when %s', async (_, answer, text) => {
  await using device = await createTestDevice();
  const { workState, toasts, offers } = openApp(device, () => answer);
  await workState.checkForUpgradeManually({ isGone: true });
  expect(toasts.overlayToast.value).toBeNull();
  await workState.checkForUpgradeManually(page);
  expect(toasts.overlayToast.value?.text ?? toasts.toast.value?.text).toBe(text);
  expect(offers).toEqual([]);
});
