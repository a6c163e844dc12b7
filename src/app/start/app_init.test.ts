/*
 * Runs the whole start of the app on test devices and checks what is there at which stage, what
 * outlives a failure and what a second window finds. Each test builds new services for a device,
 * hands both to `_appInit` and then reads the managers out of the same services. Stored data
 * travels from one start to the next through the device, by reopening it or by another window of
 * one host. Time passes only where a test advances the device's clock, so pauses of a minute cost
 * nothing.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startTestHost } from '../../../host/testing/test_host.ts';
import { assistantEntryKey } from '../../app_state/assistant_entry.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone, setDeviceTimeZone } from '../../base/time/device_zone.ts';
import { utcRules } from '../../base/time/zone_rules.ts';
import { holidayManagerKey } from '../../calendar_core/festivals/holiday_manager.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import { CloudEngine } from '../../cloud/cloud_engine.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { selectedDayKey } from '../../month_grid/grid/day_selection.ts';
import type { Device } from '../../platform/device.ts';
import { OpenedPages } from '../shell/opened_pages.ts';
import { _appInit } from './app_init.ts';
import { createServices } from './app_services.ts';

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
});
afterEach(() => vi.restoreAllMocks());

function newServices(device: Device) {
  return createServices(device, { isVisible: new ValueNotifier(true), vibrate() {} }, new OpenedPages());
}

/**
 * Starts the app and demands that no step failed, so a test that builds on it stops here and not
 * at a later, misleading check. The managers are looked up after `_appInit`, since they join the
 * services only there.
 */
async function start(device: Device) {
  const services = newServices(device);
  expect(await _appInit(device, services)).toEqual([]);
  return {
    events: services.get(eventManagerKey),
    calendars: services.get(calendarAccountManagerKey),
    holidays: services.get(holidayManagerKey),
  };
}

test('pages show the events of their days before all are read, and changes wait for all', async () => {
  const earlier = await createTestDevice();
  const { today } = earlier.clock;
  const nextYear = today.addDays(400);
  // The ids are the positions: '0' is today, '1' is 400 days ahead and '2' is 800 days ahead. The
  // first page reads no further than the end of next month, so only '0' belongs to it.
  const stored = [today, nextYear, today.addDays(800)].map(
    (start, number) => new CalendarEvent({ id: `${number}`, start, allDay: true }),
  );
  await (await start(earlier)).events.addEventList(stored);

  await using device = await earlier.reopen();
  const services = newServices(device);
  // Asks for a single day, since the first and the last day of the range are the same. The agenda
  // is looked up at each call, as it is not yet there when this function is made.
  const entriesOf = (day: DateTime) => services.get(agendaItemsKey).viewEntriesOfRange(day, day);
  let first: readonly ViewEntry[] = [];
  let changed: Promise<CalendarEvent | null> | undefined;
  const failed = await _appInit(device, services, {
    // Keeps what the agenda has at the very moment the home page may be drawn; a later look would
    // not show that today's event came first.
    showHome() {
      first = entriesOf(today);
    },
    async whenIdle() {
      // `_appInit` waits for idleness after showing the home page and again before each task of
      // the 'started' moment. The steps below belong only to the first of these waits.
      if (changed) return;
      // The user turns to next year before all is loaded.
      await vi.waitFor(() => expect(entriesOf(nextYear).map(({ id }) => id)).toEqual(['1']));
      // Event '2' is still unknown here, which proves that not everything is loaded. The save is
      // only begun and its promise kept: `_appInit` goes on to wait for the full load after this
      // method resolves, so waiting here for a change that needs that load would block both.
      expect(services.get(eventManagerKey).getEvent('2')).toBeNull();
      changed = services.get(eventManagerKey).saveEvent('2', event => event.copyWith({ star: true }));
    },
  });
  expect(failed).toEqual([]);
  expect(first.map(({ id }) => id)).toEqual(['0']);
  expect((await changed)?.star).toBe(true);
  // The object is still the same, so its row is not drawn again.
  expect(entriesOf(today)[0]).toBe(first[0]);
});

test('a day that is chosen in the first seconds of a Chinese morning stays', async () => {
  // The zone is kept by a module and shared by the tests of this file, so it is remembered here
  // and put back at the end.
  const zone = deviceTimeZone();
  const device = await createTestDevice({ timeZone: findZone('Asia/Shanghai') ?? zone });
  device.clock.advance(DateTime.wall(2025, 6, 18, 10).instant - device.clock.instant);
  // The app begins in UTC although the device is in Shanghai, eight hours ahead. Between midnight
  // and eight in Shanghai the two zones disagree about the day, so the start has to read the zone
  // before anything settles on a day.
  setDeviceTimeZone(utcRules);
  const services = newServices(device);
  await _appInit(device, services);
  const selection = services.get(selectedDayKey);
  // Twenty days ahead cannot be mistaken for today, so a selection that fell back to today would
  // be noticed.
  const chosen = device.clock.today.addDays(20);
  selection.day = chosen;
  selection.listen(() => {});
  device.clock.advance(60_000);
  // `toBe` asks for the very same object, not just for an equal day.
  expect(selection.day).toBe(chosen);
  setDeviceTimeZone(zone);
  await device.dispose();
});

test('the service may switch the assistant off, also for starts without a network', async () => {
  await using device = await createTestDevice({ service: 'https://service.example' });
  // Written before the services exist, like a configuration kept from an earlier start. The test
  // prepares no answer of the service, so this stored text is what has to switch the assistant
  // off.
  await device.preferences.write({ remote_config_v1: '{"ai_enabled":false}' });
  const services = newServices(device);
  await _appInit(device, services);
  expect(services.get(assistantEntryKey).isOffered.value).toBe(false);
});

test('what is sent waits for no other start when a file of the sync has not come at once', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  await using device = await createTestDevice({ service: 'https://service.example' });
  const lost = new TypeError('Failed to fetch dynamically imported module');
  // Only the first call fails; later ones reach the real method. The task fails once, is tried
  // again at once and succeeds, which makes two calls and leaves no failed label.
  const fetch = vi.spyOn(CloudEngine.prototype, 'addSender').mockRejectedValueOnce(lost);
  expect(await _appInit(device, newServices(device))).toEqual([]);
  expect(fetch).toHaveBeenCalledTimes(2);
  // Three failures for the second start: calls 3 and 4 fail within it, so its label is returned,
  // and call 5 fails after the first pause. Call 6, a minute later, gets through.
  for (let failure = 0; failure < 3; failure++) fetch.mockRejectedValueOnce(lost);
  expect(await _appInit(device, newServices(device))).toEqual(['CloudSender']);
  device.clock.advance(60_000);
  await vi.waitFor(() => expect(fetch).toHaveBeenCalledTimes(5));
  // The fifth call has been made, but its rejection must still be handled before the next pause is
  // set. Advancing the clock earlier would pass no timer, and the sixth call would not come.
  await nextTurn();
  device.clock.advance(60_000);
  await vi.waitFor(() => expect(fetch).toHaveBeenCalledTimes(6));
});

test('what a window is still saving is kept when another one takes over', async () => {
  await using host = await startTestHost();
  const first = await host.openWindow();
  const second = await host.openWindow();
  const { events, calendars, holidays } = await start(first);
  const builtInCount = holidays.holidays.length;
  const names = Array.from({ length: 20 }, (_, number) => `${number}`);
  // Sixty writes are begun and deliberately not awaited, so that the takeover meets them half
  // done.
  const saved = Promise.all([
    ...names.map(id => events.addEvent(new CalendarEvent({ id }))),
    ...names.map(id =>
      calendars.addCategory(new CalendarCategory({ id, name: id, accountId: 'default_account' })),
    ),
    ...names.map(name => holidays.create({ name })),
  ]);
  await second.windows.takeOver();
  // A write that was refused during the takeover would reject here, before the stored data is
  // compared.
  await saved;

  const taken = await start(second);
  expect(taken.events.events).toHaveLength(names.length);
  expect(taken.holidays.holidays).toHaveLength(builtInCount + names.length);
  // Lists the ids that are missing rather than counting, so a failure names the lost categories.
  expect(names.filter(id => !taken.calendars.findCalendarCategory(id))).toEqual([]);
});
