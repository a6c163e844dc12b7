import { beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { hurry, letPass } from '../../../tests/harness/hurry.ts';
import { breakMoveOff, type Fault, type Way } from '../../../tests/harness/move_event.ts';
import { CalDavServer } from '../../../tests/servers/caldav_server.ts';
import { GoogleServer } from '../../../tests/servers/google_server.ts';
import { GraphServer } from '../../../tests/servers/graph_server.ts';
import { sentForm, TestService } from '../../../tests/servers/test_service.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { EventReminder } from '../../events/model/event_reminder.ts';
import { allDayReminderAt } from '../../events/operations/default_reminders.ts';
import { eventMoverKey } from '../../events/operations/event_mover.ts';
import { familyOf } from '../../events/series/series_family.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import type { ServerAddresses } from '../../platform/device.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { accountSyncKey } from '../sync/account_sync.ts';
import { openTransfer } from './open_transfer.ts';

beforeEach(() => {
  for (const level of ['info', 'warn', 'error'] as const)
    vi.spyOn(console, level).mockImplementation(() => {});
});

/** Starts the app with these accounts and all their events. */
async function open(addresses: ServerAddresses, ...accounts: readonly CalendarAccount[]) {
  const device = await createTestDevice();
  Object.assign(device.servers, addresses);
  const services = await startServices(device);
  for (const account of accounts) {
    await services.get(calendarAccountManagerKey).addAccount(account);
    await services.get(accountSyncKey).syncAccountOnce(account, { force: true });
  }
  const transfer = openTransfer(services);
  const find = (title: string) => {
    const { events } = services.get(eventManagerKey);
    const event = events.find(one => one.title === title && one.recurrenceId === '');
    if (!event) throw new Error(`No ${title}`);
    return event;
  };
  const move = (title: string, categoryId: string) => {
    const event = find(title);
    return transfer.transferEvent(event, event.copyWith({ categoryId }));
  };
  return { device, services, transfer, find, move, [Symbol.asyncDispose]: () => device.dispose() };
}

/** Some faults on some ways. `node scripts/run.mjs event_moves` tries all. */
test.each<Way & { readonly faults: readonly (readonly [Fault, number])[] }>([
  {
    from: 'local',
    to: 'google',
    repeats: false,
    faults: [
      ['death', 13],
      ['death', 24],
      ['loss', 4],
    ],
  },
  {
    from: 'google',
    to: 'outlook',
    repeats: true,
    faults: [
      ['death', 30],
      ['death', 45],
      ['loss', 9],
    ],
  },
  {
    from: 'outlook',
    to: 'local',
    repeats: true,
    faults: [
      ['death', 17],
      ['death', 28],
      ['loss', 5],
    ],
  },
])('broken off, there is exactly one in the end: $from to $to', async ({ faults, ...way }) => {
  for (const [fault, last] of faults)
    expect(await breakMoveOff(way, fault, last), `${fault} ${last}`).toBe(true);
});

test('who is free or hidden stays so, and the reminders of a calendar come along', async () => {
  await using google = await GoogleServer.start();
  await using outlook = await GraphServer.start();
  const moment = (hour: string) => ({ dateTime: `2025-06-23T${hour}:00:00+08:00` });
  google.put({
    summary: '牙医',
    start: moment('09'),
    end: moment('10'),
    transparency: 'transparent',
    visibility: 'private',
    reminders: { useDefault: true },
  });
  await using app = await open(
    { ...google.addresses, ...outlook.addresses },
    new CalendarAccount({
      type: 'google',
      displayName: 'Google',
      email: google.user,
      ...google.giveTokens(),
    }),
    new CalendarAccount({ type: 'outlook', displayName: 'Outlook', ...outlook.giveTokens() }),
  );
  const { id } = app.find('牙医');
  await app.move('牙医', 'work');
  // With an id of the same family, a reminder that was put off or has rung stays so.
  expect(familyOf(app.find('牙医').id)).toBe(id);
  expect(google.list()).toEqual([]);
  expect(outlook.find('牙医')).toMatchObject({
    showAs: 'free',
    sensitivity: 'private',
    isReminderOn: true,
    reminderMinutesBeforeStart: 30,
  });
});

test('of what is deleted here on its way, the copy stays, and nobody hears of it at each start', async () => {
  await using outlook = await GraphServer.start();
  const account = new CalendarAccount({ type: 'outlook', displayName: 'Outlook', ...outlook.giveTokens() });
  await using app = await open(outlook.addresses, account);
  const events = app.services.get(eventManagerKey);
  const start = DateTime.wall(2025, 6, 23, 9);
  const calendar = 'default_category_work';
  await events.addEvent(new CalendarEvent({ id: 'dentist', title: '牙医', categoryId: calendar, start }));
  const { journal } = app.transfer;
  const write = journal.write.bind(journal);
  vi.spyOn(journal, 'write').mockImplementation(async noted => {
    await write(noted);
    if (noted.phase === 'target_ready') await events.deleteEvent('dentist');
  });
  await expect(app.move('牙医', 'work')).rejects.toThrow('目标副本已保留');
  expect(await app.transfer.resumeTransfers()).toEqual([]);
  expect([outlook.list().length, app.find('牙医').categoryId]).toEqual([1, 'work']);
  expect(await app.transfer.findUnfinished('dentist')).toBeNull();
});

test('why a move does not go on is told once, and not at all once its calendar is gone', async () => {
  await using google = await GoogleServer.start();
  const account = { type: 'google', displayName: 'Google', email: google.user } as const;
  google.put({ summary: '牙医', start: { date: '2025-06-23' }, end: { date: '2025-06-24' } });
  await using app = await open(google.addresses, new CalendarAccount({ ...account, ...google.giveTokens() }));
  const { id } = app.find('牙医');
  const { journal } = app.transfer;
  const write = journal.write.bind(journal);
  const writing = vi.spyOn(journal, 'write').mockImplementation(async noted => {
    await write(noted);
    if (noted.phase === 'target_ready') google.put({ id: google.list()[0]?.id ?? '', summary: '体检' });
  });
  await expect(app.move('牙医', 'default_category_work')).rejects.toThrow('源系列或例外已被修改');
  expect(await app.transfer.resumeTransfers()).toEqual([]);
  const noted = await app.transfer.findUnfinished(id);
  if (noted) await write({ ...noted, state: {} });
  const failures = [await app.transfer.resumeTransfers(), await app.transfer.resumeTransfers()];
  expect(failures).toEqual([[expect.stringMatching(/^日程「牙医」的移动未完成：源系列/)], []]);
  writing.mockRestore();

  const accountId = app.services
    .get(calendarAccountManagerKey)
    .accounts.find(({ type }) => type === 'google')?.id;
  await app.services.get(calendarAccountManagerKey).removeAccount(accountId ?? '');
  expect(await app.transfer.resumeTransfers()).toEqual([]);
  expect(await app.transfer.findUnfinished(id)).toBeNull();
});

test('after a restart a move goes on, also one that an earlier version has noted', async () => {
  await using google = await GoogleServer.start();
  const account = { type: 'google', displayName: 'Google', email: google.user } as const;
  google.put({ summary: '牙医', start: { date: '2025-06-23' }, end: { date: '2025-06-24' } });
  await using app = await open(google.addresses, new CalendarAccount({ ...account, ...google.giveTokens() }));
  const { journal } = app.transfer;
  const write = journal.write.bind(journal);
  vi.spyOn(journal, 'write').mockImplementation(async noted => {
    const identity = noted.from.identity.replace('"server"', `"email":"${google.user}","server"`);
    await write({ ...noted, from: { ...noted.from, identity } });
    if (noted.phase === 'target_ready') throw new Error('The app has ended');
  });
  await expect(app.move('牙医', 'default_category_work')).rejects.toThrow('The app has ended');
  await using device = await app.device.reopen();
  Object.assign(device.servers, google.addresses);
  expect(await openTransfer(await startServices(device)).resumeTransfers()).toEqual([]);
  expect(google.list()).toEqual([]);
});

test('what rings on an all-day event itself stays a reminder of this device', async () => {
  await using google = await GoogleServer.start();
  const account = { type: 'google', displayName: 'Google', email: google.user } as const;
  await using app = await open(google.addresses, new CalendarAccount({ ...account, ...google.giveTokens() }));
  const reminders = [new EventReminder({ trigger: allDayReminderAt(0, 9) })];
  const day = { title: '出差', allDay: true, start: DateTime.wall(2025, 6, 23), reminders };
  await app.services
    .get(eventManagerKey)
    .addEvent(new CalendarEvent({ ...day, categoryId: 'default_category_work' }));
  await app.move('出差', `google:${encodeURIComponent(google.user)}`);
  expect(app.find('出差')).toMatchObject({ reminders, hasLocalReminderOverride: true });
  expect(google.list()).toMatchObject([{ summary: '出差', reminders: { useDefault: false } }]);
});

test('an event goes from its old calendar once the cloud has the new one', async () => {
  await using google = await GoogleServer.start();
  await using service = await TestService.start();
  await service.signUp('anna@example.com', 'secret');
  google.put({ summary: '牙医', start: { date: '2025-06-23' }, end: { date: '2025-06-24' } });
  const account = { type: 'google', displayName: 'Google', email: google.user } as const;
  const addresses = { ...google.addresses, service: service.address };
  await using app = await open(addresses, new CalendarAccount({ ...account, ...google.giveTokens() }));
  const { device, services } = app;
  const users = services.get(userManagerKey);
  const login = { email: 'anna@example.com', password: sentForm('secret') };
  await users.applySignInResponse((await users.postJson('/user/login/email', login)).data ?? {});
  const ask = vi.spyOn(services.get(presenterKey), 'showConfirmDialog').mockResolvedValue(true);
  const toast = vi.spyOn(services.get(toastCenterKey), 'showSuccessToast');

  const isBack = service.fault('unreachable', { path: '/sync/push' });
  const event = app.find('牙医');
  const edited = event.copyWith({ categoryId: 'default_category_none' });
  expect(await hurry(device, services.get(eventMoverKey).move(event, edited))).toBe(true);
  expect(toast).toHaveBeenLastCalledWith('日程已复制，同步到云端后从原日历中移除');
  expect(google.list()).toHaveLength(1);
  isBack();
  await vi.waitFor(
    () => {
      letPass(device, 1_000);
      expect(google.list()).toEqual([]);
      // The store hears of it a moment later.
      expect(app.find('牙医')).toMatchObject({ categoryId: 'default_category_none', needsCloudSync: false });
    },
    { timeout: 10_000, interval: 5 },
  );

  // Only the way back takes the event from the user's other devices.
  ask.mockResolvedValue(false);
  await services.get(eventMoverKey).move(app.find('牙医'), event);
  expect(ask.mock.calls.map(([{ message }]) => message.includes('手机'))).toEqual([false, true]);
});

test('an event with guests stays, and nothing is written anywhere', async () => {
  await using google = await GoogleServer.start();
  google.put({
    summary: '评审',
    start: { date: '2025-06-23' },
    end: { date: '2025-06-24' },
    attendees: [{ email: 'lin@example.com' }],
  });
  const account = { type: 'google', displayName: 'Google', email: google.user } as const;
  await using app = await open(google.addresses, new CalendarAccount({ ...account, ...google.giveTokens() }));
  google.requests.length = 0;
  await expect(app.move('评审', 'default_category_work')).rejects.toThrow('邀请或带参与人的日程暂不支持移动');
  expect(google.requests.filter(request => !request.startsWith('GET'))).toEqual([]);
});

test.skipIf(!CalDavServer.isInstalled)('between calendar servers, all lines go along', async () => {
  await using work = await CalDavServer.start();
  await using club = await CalDavServer.start();
  for (const [server, path] of [
    [work, '/anna/work/'],
    [club, '/anna/club/'],
  ] as const) {
    await server.makeCalendar(path);
  }
  const times = ['DTSTART;TZID=Asia/Shanghai:20250623T090000', 'DURATION:PT1H', 'RRULE:FREQ=WEEKLY;COUNT=6'];
  await work.putEvent('/anna/work/a.ics', ['UID:a', 'SUMMARY:例会', 'CATEGORIES:工作', 'X-ROOM:7', ...times]);
  // An event without a zone is at that time wherever the user is.
  const anywhere = ['DTSTART:20250623T083000', 'DTEND:20250623T084500'];
  await work.putEvent('/anna/work/b.ics', ['UID:b', 'SUMMARY:晨会', ...anywhere]);
  const accounts = [work, club].map(
    ({ url, user }) => new CalendarAccount({ type: 'caldav', displayName: url, url, ...user }),
  );
  await using app = await open({}, ...accounts);
  const own = {
    hasLocalReminderOverride: true,
    reminders: [new EventReminder({ trigger: allDayReminderAt(0, 9) })],
  };
  const events = app.services.get(eventManagerKey);
  await events.saveEvent(app.find('晨会').id, event => event.copyWith(own), { sync: false });
  await app.move('例会', '/anna/club/');
  expect(await work.textOf('/anna/work/')).not.toContain('例会');
  await app.move('晨会', '/anna/club/');
  expect(app.find('晨会')).toMatchObject({ categoryId: '/anna/club/', ...own });
  const text = await club.textOf('/anna/club/');
  for (const line of ['CATEGORIES:工作', 'X-ROOM:7', 'RRULE:FREQ=WEEKLY;COUNT=6'])
    expect(text).toContain(line);
});
