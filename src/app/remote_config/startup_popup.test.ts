import { expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { launchTargetsKey } from '../../app_state/launch_targets.ts';
import { Services } from '../../app_state/services.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { OpenLayers, openLayersKey } from '../../ui_common/dialogs/open_layers.ts';
import { isTypingKey, whenUndisturbed } from '../../ui_common/dialogs/when_undisturbed.ts';
import { ToastCenter, toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { readAdSlots } from './remote_ad_slot.ts';
import { RemotePopupState } from './remote_popup.ts';
import { remotePopupKey } from './remote_popup_key.ts';
import { StartupPopup } from './startup_popup.ts';

const minute = 60_000;

function slotOf(values: JsonObject) {
  const entry = { slot_id: 'startup_popup', title: '年历', jump_url: 'https://example.com', ...values };
  const [slot] = readAdSlots({ ad_list: [entry] }, 'startup_popup');
  if (!slot) throw new Error('There is no notice');
  return slot;
}

/** Starts the app with a notice, and counts how often that is shown. */
function openApp(device: TestDevice, values: JsonObject) {
  const layers = new OpenLayers();
  const shown = vi.fn();
  const services = new Services()
    .provide(deviceKey, device)
    .provide(openLayersKey, layers)
    .provide(isTypingKey, () => false)
    .provide(remotePopupKey, async () => shown);
  const popup = new StartupPopup(services, { startupPopupSlot: slotOf(values) });
  const wait = async (milliseconds: number) => {
    device.clock.advance(milliseconds);
    // Waits until the code of the popup was fetched.
    await new Promise(setImmediate);
    device.clock.advance(3_000);
    await new Promise(setImmediate);
    await device.preferences.finishWrites();
  };
  popup.scheduleStartupPopup();
  return { services, popup, layers, shown, wait };
}

test('a notice comes after its delay, over nothing, and once in a run', async () => {
  await using device = await createTestDevice();
  const { popup, layers, shown, wait } = openApp(device, { show_delay_seconds: 10, cooldown_minutes: 0 });
  await wait(5_000);
  expect(shown).not.toHaveBeenCalled();
  const closeForm = layers.add(() => {});
  await wait(minute);
  // Another answer of the service has come meanwhile.
  popup.scheduleStartupPopup();
  await wait(minute);
  expect(shown).not.toHaveBeenCalled();
  closeForm();
  await wait(3_000);
  await wait(3_000);
  expect(shown).toHaveBeenCalledOnce();
  popup.scheduleStartupPopup();
  await wait(minute);
  expect(shown).toHaveBeenCalledOnce();
});

test('a notice waits until a new version that came at the same moment is closed', async () => {
  await using device = await createTestDevice();
  const { services, layers, shown, wait } = openApp(device, {});
  let closeOffer = () => {};
  void whenUndisturbed(services).then(() => {
    closeOffer = layers.add(() => {});
  });
  await wait(0);
  await wait(minute);
  expect(shown).not.toHaveBeenCalled();
  closeOffer();
  await wait(0);
  expect(shown).toHaveBeenCalledOnce();
});

test.each<[JsonObject, minutes: number, isShown: boolean]>([
  [{}, 1_439, false],
  [{}, 1_440, true],
  [{ cooldown_minutes: '90' }, 90, false],
  [{ cooldown_minutes: 90, max_show_count_per_day: 2 }, 89, false],
  [{ cooldown_minutes: 90, max_show_count_per_day: 2 }, 90, true],
  [{ cooldown_minutes: 0, max_show_count_per_day: 0 }, 1, true],
  // It is 9 o'clock, so 15 hours later the count of another day begins.
  [{ cooldown_minutes: 0 }, 14 * 60, false],
  [{ cooldown_minutes: 0 }, 15 * 60, true],
])('with %j, %i minutes after it was shown it comes again: %s', async (values, minutes, isShown) => {
  await using device = await createTestDevice();
  const first = openApp(device, values);
  await first.wait(0);
  expect(first.shown).toHaveBeenCalledOnce();
  device.clock.advance(minutes * minute);
  const next = openApp(device, values);
  await next.wait(0);
  expect(next.shown).toHaveBeenCalledTimes(isShown ? 1 : 0);
});

test.each<[link: string, opened: readonly string[], text: string | undefined]>([
  ['cvcalendar://message?type=todo', [], undefined],
  ['https://example.com/a', ['https://example.com/a'], undefined],
  ['http://example.com/a', [], '暂不支持打开该活动链接'],
  ['javascript:alert(1)', [], '暂不支持打开该活动链接'],
  ['cvcalendar://unknown', [], '暂不支持打开该活动链接'],
  ['cvcalendar://message?action=create&type=todo', [], '暂不支持打开该活动链接'],
  ['https://', [], '活动链接无效'],
])('the button of a notice leads to %s', async (link, opened, text) => {
  await using device = await createTestDevice();
  const toasts = new ToastCenter(device.clock, () => null);
  const handleDeepLink = async (url: string) => url.endsWith('type=todo');
  const opens = { openFeature: () => false, openModule: () => false };
  const targets = { ...opens, handleDeepLink, handleWidgetOpenUrl: async () => {} };
  const services = new Services()
    .provide(deviceKey, device)
    .provide(toastCenterKey, toasts)
    .provide(usageEventsKey, { record() {} })
    .provide(launchTargetsKey, new ValueNotifier(targets));
  const close = vi.fn();
  await new RemotePopupState({ services, slot: slotOf({ jump_url: link }), close }).openLink();
  expect(device.links.opened).toEqual(opened);
  expect(toasts.overlayToast.value?.text).toBe(text);
  expect(close).toHaveBeenCalledTimes(text ? 0 : 1);

  // A notice without a button to close it goes by itself: after five seconds, or when its link leads nowhere.
  const slot = slotOf({ jump_url: link, auto_close_seconds: 5, dismissible: false });
  const popup = new RemotePopupState({ services, slot, close });
  close.mockClear();
  popup.attach(() => {});
  device.clock.advance(4_999);
  expect([popup.secondsLeft, close.mock.calls.length]).toEqual([1, 0]);
  device.clock.advance(1);
  expect(close).toHaveBeenCalledOnce();
  await popup.openLink();
  expect(close).toHaveBeenCalledTimes(2);
});
