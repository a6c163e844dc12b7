import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startTestHost } from '../../../host/testing/test_host.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import { holidayManagerKey } from '../../calendar_core/festivals/holiday_manager.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import type { Device } from '../../platform/device.ts';
import { OpenedPages } from '../shell/opened_pages.ts';
import { _appInit } from './app_init.ts';
import { createServices } from './app_services.ts';

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
});
afterEach(() => vi.restoreAllMocks());

async function start(device: Device) {
  const page = { isVisible: new ValueNotifier(true), vibrate() {} };
  const services = createServices(device, page, new OpenedPages([]));
  expect(await _appInit(device, services)).toEqual([]);
  return {
    events: services.get(eventManagerKey),
    calendars: services.get(calendarAccountManagerKey),
    holidays: services.get(holidayManagerKey),
  };
}

test('what a window is still saving is kept when another one takes over', async () => {
  await using host = await startTestHost();
  const first = await host.openWindow();
  const second = await host.openWindow();
  const { events, calendars, holidays } = await start(first);
  const builtInCount = holidays.holidays.length;
  const names = Array.from({ length: 20 }, (_, number) => `${number}`);
  const saved = Promise.all([
    ...names.map(id => events.addEvent(new CalendarEvent({ id }))),
    ...names.map(id =>
      calendars.addCategory(new CalendarCategory({ id, name: id, accountId: 'default_account' })),
    ),
    ...names.map(name => holidays.create({ name })),
  ]);
  await second.windows.takeOver();
  await saved;

  const taken = await start(second);
  expect(taken.events.events).toHaveLength(names.length);
  expect(taken.holidays.holidays).toHaveLength(builtInCount + names.length);
  expect(names.filter(id => !taken.calendars.findCalendarCategory(id))).toEqual([]);
});
