import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { OpenedPages } from '../../app/shell/opened_pages.ts';
import { _appInit } from '../../app/start/app_init.ts';
import { createServices } from '../../app/start/app_services.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { CalendarAccountType } from '../../app_state/enumerations.ts';
import type { Services } from '../../app_state/services.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { durationOf } from '../../base/time/duration.ts';
import { deviceEventDeleterKey } from '../../calendar_ui/check/delete_on_device.ts';
import { type SyncQueueManager, syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { calendarActionsKey } from '../../events/calendars/calendar_actions.ts';
import { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import { changeEventDay } from '../../events/operations/save_event.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { type EventManager, eventManagerKey } from '../../events/store/event_manager.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { ItemDatabase } from '../../storage/item_database.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { accountSyncKey } from '../sync/account_sync.ts';
import { offeredAccountKinds } from '../ui/account_kinds.ts';
import { SelectAccountListState } from '../ui/select_account_list_widget.ts';
import { isLinkedHere } from './linked_calendars.ts';
import { SystemCalendarManager } from './system_calendar_manager.ts';

let device: TestDevice;
let services: Services;
let events: EventManager;
let queue: SyncQueueManager;

const dentist = [
  'UID:dentist',
  'SUMMARY:看牙',
  'DTSTART;TZID=/freeassociation.sourceforge.net/America/New_York:20250620T090000',
  'DTEND;TZID=/freeassociation.sourceforge.net/America/New_York:20250620T100000',
  'ATTENDEE:mailto:lin@example.com',
  'BEGIN:VALARM',
  'ACTION:DISPLAY',
  'TRIGGER:-PT10M',
  'END:VALARM',
];
const reading = [
  'UID:reading',
  'SUMMARY:晨读',
  'DTSTART:20250616T073000',
  'RRULE;X-EVOLUTION-ENDDATE=20250625T073000Z:FREQ=DAILY;COUNT=9',
];

beforeEach(async () => {
  for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  device = await createTestDevice();
  device.deviceCalendars.make('work', { name: '工作' });
  device.deviceCalendars.put('work', ...dentist);
  device.deviceCalendars.put('work', ...reading);
  await start();
});
afterEach(() => device.dispose());

async function start(): Promise<void> {
  services = await startServices(device);
  events = services.get(eventManagerKey);
  queue = services.get(syncQueueManagerKey);
  await queue.init();
}

const importAll = () => services.get(calendarActionsKey).importSystemCalendar?.();
const toast = () => services.get(toastCenterKey).toast.value?.text;
const account = () => services.get(calendarAccountManagerKey).findAccount('system');
const names = () => account()?.calendars.map(({ name }) => name);
const titles = () =>
  events
    .eventsOfCategory('work')
    .map(({ title }) => title)
    .sort();

async function refresh(): Promise<void> {
  const found = account();
  if (found) await services.get(accountSyncKey).syncAccountOnce(found);
}

function find(title: string): CalendarEvent {
  const event = events.events.find(one => one.title === title);
  if (!event) throw new Error(`No event ${title}`);
  return event;
}

const change = (title: string, changes: Partial<CalendarEvent>) =>
  events.saveEvent(find(title).id, event => event.copyWith(changes));

/** Lets time pass until the device has all changes. */
async function sent(): Promise<void> {
  await queue.persistAndProcess();
  await vi.waitFor(() => {
    device.clock.advance(1_000);
    if (queue.waiting.length > 0) throw new Error('Something waits');
  });
}

const textOnDevice = () => device.deviceCalendars.textsOf('work').join('');

test('calendars of the desktop are offered where there are any, and an unchanged one is read without a write', async () => {
  // An event that only blocks time has no title.
  device.deviceCalendars.put('work', 'UID:busy', 'DTSTART:20250619T090000');
  const list = new SelectAccountListState({ services, onLinked: vi.fn() });
  await list.choose(list.kinds[0] ?? expect.fail());
  expect(list.props.onLinked).toHaveBeenCalled();
  expect([toast(), names(), titles()]).toEqual(['系统日历已导入', ['工作'], ['', '晨读', '看牙']]);
  const stored = find('看牙');
  device.deviceCalendars.put('work', 'DTSTAMP:20250618T010000Z', ...dentist);
  await refresh();
  expect(find('看牙')).toBe(stored);
  const before = [account(), ...events.events];
  await refresh();
  device = await device.reopen();
  await start();
  await services.get(accountSyncKey).pullOtherAccounts();
  expect(JSON.stringify([account(), ...events.events])).toBe(JSON.stringify(before));
  expect(device.deviceCalendars.written).toEqual([]);

  device.deviceCalendars.removeCalendar('work');
  device = await device.reopen();
  await start();
  expect([offeredAccountKinds(services)[0]?.title, importAll()]).toEqual(['iCloud', undefined]);
});

test('a reminder that is added here stays beside that of the device, and is written once', async () => {
  await importAll();
  const after = new EventReminder({
    trigger: ReminderTrigger.relative('afterStart', durationOf({ minutes: 5 })),
  });
  await change('看牙', { reminders: [...(find('看牙').reminders ?? []), after] });
  await sent();
  expect(textOnDevice()).toMatch(/TRIGGER:-PT10M[\s\S]*TRIGGER:PT5M/);
  expect(textOnDevice()).toContain(dentist.slice(0, 5).join('\r\n'));
  device.deviceCalendars.written.length = 0;
  await refresh();
  const stored = find('看牙');
  await refresh();
  expect(find('看牙')).toBe(stored);
  expect(stored.reminders?.map(({ trigger }) => trigger.type)).toEqual(['beforeStart', 'afterStart']);
  expect(device.deviceCalendars.written).toEqual([]);
});

test.each(['pass', 'lost', 'silent'] as const)(
  'three whole days are three here and there, also when the first try is %s',
  async manner => {
    await importAll();
    const [start, end] = [DateTime.wall(2025, 6, 27), DateTime.wall(2025, 6, 29)];
    const trip = new CalendarEvent({ title: '旅行', categoryId: 'work', allDay: true, start, end });
    let tries = 0;
    device.deviceCalendars.mannerOf = () => (tries++ === 0 ? manner : 'pass');
    await events.addEvent(trip);
    await sent();
    await refresh();
    const text = textOnDevice();
    expect(text.split('SUMMARY:旅行')).toHaveLength(2);
    expect(text).toContain('DTSTART;VALUE=DATE:20250627\r\nDTEND;VALUE=DATE:20250630');
    expect(find('旅行')).toMatchObject({ id: trip.id, start, end, allDay: true, syncStatus: 'synced' });
  },
);

test('what the device has changed is taken over, also before all events are read', async () => {
  const exam = (title: string) => ['UID:exam', `SUMMARY:${title}`, 'DTSTART:20251118T090000'];
  device.deviceCalendars.put('work', ...exam('考试'));
  await importAll();
  device = await device.reopen();
  device.deviceCalendars.put('work', ...exam('补考'));
  services = createServices(device, { isVisible: new ValueNotifier(true), vibrate() {} }, new OpenedPages());
  // The first page is drawn, and has the days around today alone.
  await new Promise<void>(drawn => {
    void _appInit(device, services, { showHome: drawn, whenIdle: () => new Promise(() => {}) });
  });
  events = services.get(eventManagerKey);
  services.get(accountSyncKey).addClient('system', async () => new SystemCalendarManager(services));
  await refresh();
  expect(titles()).toEqual(['晨读', '看牙', '补考'].sort());
});

test('what is changed on both sides keeps both changes, and a deletion counts on both', async () => {
  await importAll();
  await change('看牙', { location: '和平路' });
  device.deviceCalendars.put('work', ...dentist.with(1, 'SUMMARY:洗牙'));
  device.deviceCalendars.remove('work', 'reading');
  await refresh();
  expect([find('洗牙').location, titles()]).toEqual(['和平路', ['洗牙']]);
  await sent();
  await refresh();
  expect([find('洗牙').location, titles()]).toEqual(['和平路', ['洗牙']]);
  expect(textOnDevice()).toMatch(/SUMMARY:洗牙[\s\S]*LOCATION:和平路/);
  await events.deleteEvent(find('洗牙').id);
  device.deviceCalendars.remove('work', 'dentist');
  await sent();
  expect([textOnDevice(), titles()]).toEqual(['', []]);
});

test('one day of a series goes alone, as the check for doubled events asks for it', async () => {
  await importAll();
  const { remoteId: eventId } = find('晨读');
  const [start, end] = [DateTime.wall(2025, 6, 18, 7, 30), DateTime.wall(2025, 6, 18, 8)];
  const day = { calendarId: 'work', eventId, start, end };
  expect(await services.get(deviceEventDeleterKey).deleteEventInstance(day)).toBe(true);
  expect(textOnDevice()).toContain('EXDATE:20250618T073000');
  await refresh();
  expect(find('晨读').exDates).toHaveLength(1);
});

test('a calendar goes only when the desktop surely has it no more, or the user has linked it here', async () => {
  const { deviceCalendars } = device;
  const address = 'https://p12-caldav.example.com/anna/home/';
  deviceCalendars.make('home', { name: '家', address });
  deviceCalendars.make('club', { name: '球队', isWritable: false });
  await importAll();
  expect(account()?.calendars.map(({ isWritable }) => isWritable)).toEqual([true, true, false]);

  // The first calendar cannot be opened at the moment, and the account of the second is not known yet.
  deviceCalendars.make('work', { isOpen: false });
  deviceCalendars.removeCalendar('club');
  const [work] = account()?.calendars ?? [];
  const update = work && services.get(accountSyncKey).pullCategoryEvents(work, { force: true });
  await expect(update).rejects.toThrow('Nobody knows');
  await refresh();
  expect([names(), titles()]).toEqual([
    ['工作', '家', '球队'],
    ['晨读', '看牙'],
  ]);
  await refresh();
  expect(names()).toEqual(['工作', '家']);

  const accounts = services.get(calendarAccountManagerKey);
  const linked = new CalendarCategory({ id: '/anna/home/', name: '家', accountId: 'cloud' });
  const url = 'https://caldav.example.com';
  await accounts.addAccount(
    new CalendarAccount({ id: 'cloud', type: 'caldav', displayName: '云', url, calendars: [linked] }),
  );
  await vi.waitFor(() => expect(names()).toEqual(['工作']));
  await accounts.removeAccount('cloud');
  await vi.waitFor(() => expect(names()).toEqual(['工作', '家']));
});

test('what a deleted calendar never heard of stays in the calendar of the app', async () => {
  await importAll();
  const june = (day: number) => DateTime.wall(2025, 6, day);
  const day = { seriesId: find('晨读').id, date: june(18), scope: 'single' } as const;
  await changeEventDay(services, day, event => event.copyWith({ title: '晚读' }));
  await sent();
  await refresh();
  await change('晨读', { description: '带书' });
  device.deviceCalendars.removeCalendar('work');
  await refresh();
  // The disk is full for a moment. Later the user goes on writing while the calendar goes.
  vi.spyOn(ItemDatabase.prototype, 'write').mockRejectedValueOnce(new SqlError('full', 'disk full'));
  await refresh().catch(() => {});
  const cancel = queue.cancelCalendarSyncTasks.bind(queue);
  vi.spyOn(queue, 'cancelCalendarSyncTasks').mockImplementationOnce(async ids => {
    void change('晨读', { location: '阳台' });
    await cancel(ids);
  });
  await refresh();
  expect([names(), queue.waiting.filter(({ categoryId }) => categoryId === 'work')]).toEqual([[], []]);
  expect(toast()).toBe('日历「工作」在别处被删除了，其中 1 个还没有同步的日程已移到「默认」');
  const shown = services.get(agendaItemsKey).viewEntriesOfRange(june(17), june(20));
  expect(shown.map(({ title, start }) => `${start.day} ${title}`)).toEqual([
    ...['17 晨读', '18 晚读', '19 晨读', '20 晨读'],
  ]);
  expect(find('晨读')).toMatchObject({ description: '带书', location: '阳台', remoteId: '' });
});

test('a birthday goes only with the second list that lacks it', async () => {
  const { deviceCalendars } = device;
  deviceCalendars.make('birthdays', { isWritable: false });
  deviceCalendars.put('birthdays', 'UID:lin', 'SUMMARY:小林', 'DTSTART;VALUE=DATE:20250620');
  await importAll();
  const stored = find('小林');
  deviceCalendars.remove('birthdays', 'lin');
  await refresh();
  expect(find('小林')).toBe(stored);
  await refresh();
  expect(events.eventsOfCategory('birthdays')).toEqual([]);
});

test.each<[type: CalendarAccountType, id: string, calendarUrl: string, address: string, isLinked: boolean]>([
  [
    'google',
    'google:lin%40example.com',
    '',
    'https://apidata.googleusercontent.com/caldav/v2/lin%40example.com/events/',
    true,
  ],
  [
    'google',
    'google:home',
    '',
    'https://apidata.googleusercontent.com/caldav/v2/lin%40example.com/events/',
    false,
  ],
  ['caldav', '/lin/work/', '', 'https://cal.example.com:443/lin/work', true],
  ['caldav', '/lin/work/', '', 'https://cal.example.org/lin/work/', false],
  ['subscription', 'a', 'webcal://example.com/a.ics', 'https://example.com:443/a.ics', true],
  ['subscription', 'a', 'webcal://example.com/a.ics', 'https://example.com/b.ics', false],
  ['local', 'a', '', '', false],
])('a calendar of %s called "%s" %s is that at %s: %s', (type, id, calendarUrl, address, isLinked) => {
  const calendars = [new CalendarCategory({ id, calendarUrl, name: '', accountId: 'a' })];
  const account = new CalendarAccount({ type, displayName: '', url: 'https://cal.example.com', calendars });
  expect(isLinkedHere([account], address)).toBe(isLinked);
});
