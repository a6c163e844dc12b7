/*
 * Follows the state of the window from its first page to the home page, as the user's consent,
 * failing steps and other windows steer it. Each test prepares a device, builds the state on it
 * and waits for the page or the toast that must come. The start runs unawaited behind the state,
 * so results are polled for up to ten seconds. What a test wants the start to meet, such as stored
 * preferences or a database that fails, has to be in place before the app is opened.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { frameOfNothing } from '../../../host/testing/stand_ins.ts';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startTestHost } from '../../../host/testing/test_host.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import { ZoneRules } from '../../base/time/zone_rules.ts';
import { timeZoneHelperKey } from '../../calendar_core/time/time_zone_helper.ts';
import type { Device } from '../../platform/device.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { OpenedPages } from '../shell/opened_pages.ts';
import { AppRootState } from './app_root.ts';
import { createServices } from './app_services.ts';

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(() => vi.restoreAllMocks());

/**
 * Building the state is enough to begin the start, if the terms are accepted and this window owns
 * the data. `goesOn` stands for a window the user opened to continue here, and `message` gives the
 * text of the toast on show, or undefined when there is none.
 */
function openApp(device: Device, goesOn = false) {
  const window = { isVisible: new ValueNotifier(true), vibrate() {} };
  const services = createServices(device, window, new OpenedPages([]));
  const root = new AppRootState(services, { goesOn, reload() {}, async whenIdle() {} });
  return { root, services, message: () => services.get(toastCenterKey).toast.value?.text };
}

test('asks once for consent, and nothing of the user is touched before', async () => {
  await using device = await createTestDevice();
  const { root, services, message } = openApp(device);
  expect(root.firstPage).toBe('consent');
  // The helper joins the services in `_appInit`, so its absence shows that the start has not
  // begun.
  expect(services.find(timeZoneHelperKey)).toBeNull();

  // A set drops repeats and keeps the order of first appearance, so it ends as the sequence of
  // pages. The first page is put in by hand because the listener hears only of changes.
  const pages = new Set([root.firstPage]);
  root.listen(() => pages.add(root.firstPage));
  // Two calls at once, as from a double tap: both store the consent, but the state keeps the
  // promise of the first start and begins no second one.
  await Promise.all([root.acceptPolicies(), root.acceptPolicies()]);
  await vi.waitFor(() => expect([...pages]).toEqual(['consent', 'busyConsent', 'home']), 10_000);
  expect(services.find(timeZoneHelperKey)).not.toBeNull();
  expect(message()).toBeUndefined();

  const again = openApp(await device.reopen());
  // The consent is now read from the preferences and was not given in this window, so the page is
  // 'cover' and not 'busyConsent'.
  expect(again.root.firstPage).toBe('cover');
  await vi.waitFor(() => expect(again.root.firstPage).toBe('home'), 10_000);
});

test('a consent that cannot be stored is asked for again', async () => {
  await using device = await createTestDevice();
  const { root, message } = openApp(device);
  // The write fails before the state notes the consent or begins the start, so the first page
  // stays 'consent' and the button can be pressed again.
  const write = vi.spyOn(device.preferences, 'write').mockRejectedValueOnce(new Error('disk full'));
  await root.acceptPolicies();
  expect([root.firstPage, message()]).toEqual(['consent', '没有保存，请重试']);

  write.mockRestore();
  await root.acceptPolicies();
  await vi.waitFor(() => expect(root.firstPage).toBe('home'), 10_000);
});

test('a step that fails opens the app with a word', async () => {
  // No time zone has this name, so reading the zone fails while the rest of the start goes on.
  await using device = await createTestDevice({ timeZone: ZoneRules.fixed('Mars/Base', 0) });
  await device.preferences.write({ policiesAccepted: true });
  const { root, message } = openApp(device);
  const hint = '没有认出这台设备的时区，时间可能不准，请检查系统的时区设置';
  await vi.waitFor(() => expect([root.firstPage, message()]).toEqual(['home', hint]), 10_000);
});

test('what could not be opened is named', async () => {
  await using device = await createTestDevice();
  await device.preferences.write({ policiesAccepted: true });
  const open = device.databases.open.bind(device.databases);
  vi.spyOn(device.databases, 'open').mockImplementation((name, schema) =>
    name === 'todos.db' ? Promise.reject(new Error('locked')) : open(name, schema),
  );
  const { message } = openApp(device);
  await vi.waitFor(() => expect(message()).toBe('待办暂时打不开，其他功能可以照常使用'), 10_000);
});

test('data of a later version ask for that version', async () => {
  await using device = await createTestDevice();
  await device.preferences.write({ policiesAccepted: true });
  // Leaves a database with version 99, which is above the app's own, so the reopened device meets
  // data it must not touch.
  await device.databases.open('todos.db', { version: 99, async upgrade() {} });
  const { message } = openApp(await device.reopen());
  const hint = '这些数据由更新的版本保存过，请先更新Corvel日历。数据没有改动';
  await vi.waitFor(() => expect(message()).toBe(hint), 10_000);
});

test('declining ends the app', async () => {
  await using device = await createTestDevice();
  openApp(device).root.declinePolicies();
  expect(device.windows.isClosed).toBe(true);
  expect(device.preferences.has('policiesAccepted')).toBe(false);
});

test('a window in which the user goes on takes the place of the other one, unless text would be lost there', async () => {
  await using host = await startTestHost();
  await host.device.preferences.write({ policiesAccepted: true });
  const close = vi.spyOn(frameOfNothing, 'close');
  const first = await host.openWindow();
  const { services } = openApp(first);
  const presenter = services.get(presenterKey);
  // The property is a getter, so the spy has to name 'get'. While it says true, the first window
  // refuses to give way.
  const holdsText = vi.spyOn(presenter, 'holdsUnsavedText', 'get').mockReturnValue(true);
  const asked = openApp(await host.openWindow(), true).root;
  // Seen right after the state is built: the request to the other window is already under way, so
  // the user sees the plain cover until the answer decides.
  expect(asked.firstPage).toBe('cover');
  await vi.waitFor(() => expect(asked.firstPage).toBe('elsewhere'), 10_000);

  // The first window now agrees, and only such an agreement lets it close itself when it loses its
  // role.
  holdsText.mockReturnValue(false);
  const second = await host.openWindow();
  const { root } = openApp(second, true);
  await vi.waitFor(() => expect(root.firstPage).toBe('home'), 10_000);
  await vi.waitFor(() => expect(close).toHaveBeenCalledOnce(), 10_000);
  expect([first.windows.role, second.windows.role]).toEqual(['guest', 'owner']);

  // This page never answers, as while the browser asks something there.
  second.windows.answer(() => new Promise(() => {}));
  const unheard = openApp(await host.openWindow(), true).root;
  // The time limit of 3,000 ms begins when the app is opened, so the clock is advanced after that.
  // Silence then counts as a refusal, and the other window keeps the data.
  host.device.clock.advance(3_000);
  await vi.waitFor(() => expect(unheard.firstPage).toBe('elsewhere'), 10_000);
});
