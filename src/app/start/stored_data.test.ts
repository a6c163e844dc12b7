/*
 * Checks when the user hears that the browser may clear the data, for three kinds of browser: one
 * that decides by itself, one that clears after seven days and one that asks the user. Each test
 * hands `keepStoredData` a made-up browser, runs the tasks for the moment 'started' by hand and
 * reads the toast. What was told is kept in the preference 'told_of_clearing', which is unset at
 * first, then false once a notice is due and true once it was given.
 */
import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { appMomentsKey } from '../../app_state/app_moments.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { allAbilities } from '../../platform/device.ts';
import { backgroundRingingKey } from '../../reminders/settings/background_ringing.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { OpenedPages } from '../shell/opened_pages.ts';
import { createServices } from './app_services.ts';
import { startServices } from './fixtures/start_services.ts';
import { keepStoredData } from './stored_data.ts';

test('who has no account hears at the second start, and only then, that the browser may clear the data', async () => {
  // With `keepsData` true, `keepStoredData` would return at once and there would be nothing to
  // test.
  await using device = await createTestDevice({ abilities: { ...allAbilities, keepsData: false } });
  // Each call stands for one start: the services are new but the device is the same, so the
  // preferences carry over.
  const start = async (isKept: boolean) => {
    const page = { isVisible: new ValueNotifier(true), vibrate() {} };
    const services = createServices(device, page, new OpenedPages());
    const answer = async () => isKept;
    keepStoredData(services, { asksUser: false, clearsAfterWeek: false, isKept: answer, keep: answer });
    for (const { run } of services.get(appMomentsKey).tasksAt('started')) await run();
    return services.get(toastCenterKey).toast.value?.text;
  };
  // When the data are kept nothing is written, so the next start still counts as the first.
  expect(await start(true)).toBeUndefined();
  // The first refusal writes false and stays silent. The next start finds false, tells and writes
  // true, and the last one finds true and stays silent.
  expect(await start(false)).toBeUndefined();
  expect(await start(false)).toContain('登录账号后才不会丢失');
  expect(await start(false)).toBeUndefined();
});

test('on an iPhone the user hears of the seven days as soon as there is something to lose', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  await using device = await createTestDevice({ abilities: { ...allAbilities, keepsData: false } });
  const services = await startServices(device);
  const refuse = async () => false;
  keepStoredData(services, { asksUser: false, clearsAfterWeek: true, isKept: refuse, keep: refuse });
  for (const { run } of services.get(appMomentsKey).tasksAt('started')) await run();
  const toast = () => services.get(toastCenterKey).toast.value?.text;
  // A minute without a save brings no notice, because the wait begins with the first save.
  device.clock.advance(60_000);
  expect(toast()).toBeUndefined();
  await services.get(eventManagerKey).addEvent(new CalendarEvent({ title: '看牙' }));
  // The notice comes 10 seconds after the save, so 15 are enough.
  device.clock.advance(15_000);
  expect(toast()).toMatch(/七天.*主屏幕/);
  // The preference is written after the toast is shown, and the write is asynchronous, so the test
  // has to wait for it.
  await vi.waitFor(() => expect(device.preferences.getBool('told_of_clearing')).toBe(true));
});

test('a browser that asks the user does so once something is there to keep, after a word of the app', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  await using device = await createTestDevice({ abilities: { ...allAbilities, keepsData: false } });
  const keep = vi.fn(async () => false);
  const services = await startServices(device);
  keepStoredData(services, { asksUser: true, clearsAfterWeek: false, isKept: async () => false, keep });
  for (const { run } of services.get(appMomentsKey).tasksAt('started')) await run();
  device.clock.advance(60_000);
  await services.get(eventManagerKey).addEvent(new CalendarEvent({ title: '看牙' }));
  const { isAsking } = services.get(backgroundRingingKey);
  // Stands for another question that is open. The explanation due at 10 seconds then puts itself
  // off by another 10.
  isAsking.value = true;
  device.clock.advance(15_000);
  const toast = () => services.get(toastCenterKey).toast.value?.text;
  expect(toast()).toBeUndefined();
  isAsking.value = false;
  // Reaches 20 seconds after the save, when the explanation is tried again. The toast is there,
  // but `keep` has not been called: the user gets 4 seconds to read first.
  device.clock.advance(5_000);
  expect([toast(), keep.mock.calls.length]).toEqual([expect.stringContaining('允许'), 0]);
  // At 24 seconds the browser is asked and refuses. False is stored, so the next start will tell
  // of the risk.
  device.clock.advance(5_000);
  await vi.waitFor(() => expect(device.preferences.getBool('told_of_clearing')).toBe(false));
});
