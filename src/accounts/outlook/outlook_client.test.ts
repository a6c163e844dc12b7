import { afterEach, beforeEach, expect, test } from 'vitest';
import { at, OutlookApp } from '../../../tests/harness/outlook_app.ts';
import type { GraphBody } from '../../../tests/servers/graph_server.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { defaultCategoryId } from '../../events/calendars/built_in_calendars.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { syncMarksKey } from '../../events/calendars/sync_marks.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { accountSyncKey } from '../sync/account_sync.ts';
import { reauthorizeAccount } from '../ui/link_account.ts';
import { outlookSyncWindow, outlookSyncWindowKey } from './fetch_outlook_changes.ts';

let app: OutlookApp;

beforeEach(async () => {
  app = await OutlookApp.start();
});
afterEach(async () => {
  expect(app.logged.join('\n')).not.toMatch(/access-|refresh-|例会|AAMk/);
  await app[Symbol.asyncDispose]();
});

const recurrence = {
  pattern: { type: 'weekly', interval: 1, daysOfWeek: ['wednesday'], firstDayOfWeek: 'monday' },
  range: { type: 'noEnd', startDate: '2025-06-18' },
};
const meeting = { subject: '例会', ...at('18T09:00', '18T10:00'), recurrence };
const dentist = { subject: '牙医', ...at('19T09:00', '19T10:00') };
const countOf = (target: string) => app.server.requests.filter(one => one.includes(target)).length;

test('the user signs in, and the calendars are there with their events', async () => {
  const { server } = app;
  server.makeCalendar('team', { name: '团队', canEdit: false });
  server.put(dentist);
  server.put({ subject: '出差', ...at('08', '11') });
  const series = server.put(meeting);
  server.change(series, { subject: '改期', ...at('26T11:00', '26T12:00') }, '2025-06-25');
  server.delete(series, '2025-07-02');
  server.put({ ...meeting, subject: '' });
  await app.link();
  expect(app.services.get(toastCenterKey).toast.value?.text).toBe('Outlook授权成功');
  expect(app.account).toMatchObject({
    displayName: 'Outlook 日历',
    calendars: [
      { id: 'work', name: '工作', color: 0xff16a765, isWritable: true },
      { id: 'team', isWritable: false },
    ],
  });
  expect(app.shown).toEqual([
    ' 18T09:00 18T10:00 without ',
    '例会 18T09:00 18T10:00 without 2,25',
    '出差 08 10',
    '改期 26T11:00 26T12:00',
    '牙医 19T09:00 19T10:00',
  ]);
});

test('what others change arrives, and a cancelled day too, of which Outlook says nothing', async () => {
  const { server } = app;
  const series = server.put(meeting);
  const changed = server.put(dentist);
  const moved = server.put({ ...dentist, subject: '体检' });
  const deleted = server.put({ ...dentist, subject: '聚餐' });
  await app.link();
  server.delete(series, '2025-06-25');
  await app.update();
  expect(app.shown).toContain('例会 18T09:00 18T10:00 without 25');

  server.change(changed, { subject: '眼科' });
  server.delete(deleted);
  // This event leaves the months that are asked about.
  const later = { dateTime: '2028-01-01T09:00:00', timeZone: 'UTC' };
  server.change(moved, { start: later, end: later });
  server.change(series, { subject: '改期' }, '2025-07-02');
  await app.update();
  expect(app.shown).toEqual([
    '体检 01T09:00 01T09:00',
    '例会 18T09:00 18T10:00 without 2,25',
    '改期 02T09:00 02T10:00',
    '眼科 19T09:00 19T10:00',
  ]);
  server.delete(series);
  server.endDeltas();
  await app.update();
  expect(app.shown).toEqual(['体检 01T09:00 01T09:00', '眼科 19T09:00 19T10:00']);
});

test('a rhythm that the app has no rule for is there day by day, and each day can be changed', async () => {
  const { server, events } = app;
  const lastOf = (...daysOfWeek: string[]) => ({
    pattern: { type: 'relativeMonthly', interval: 1, index: 'last', daysOfWeek },
    range: { type: 'noEnd', startDate: '2025-06-30' },
  });
  const workdays = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday'];
  const payday = server.put({
    subject: '发薪',
    ...at('30T09:00', '30T10:00'),
    recurrence: lastOf(...workdays),
  });
  server.put({
    subject: '月结',
    ...at('30T11:00', '30T12:00'),
    recurrence: lastOf(...workdays, 'saturday', 'sunday'),
  });
  await app.link();
  const days = () =>
    events.events
      .filter(({ title }) => title !== '月结')
      .map(({ start }) => start?.formatDateKey() ?? '')
      .toSorted();
  expect(days().slice(0, 4)).toEqual(['2025-06-30', '2025-07-31', '2025-08-29', '2025-09-30']);
  expect(app.find('月结').recurrence?.monthlyType).toEqual({ type: 'MonthlyDay', days: [-1] });

  const august = events.events.find(({ start }) => start?.formatDateKey() === '2025-08-29');
  await events.saveEvent(august?.id ?? '', event => event.copyWith({ title: '奖金' }));
  await app.sent();
  server.delete(payday, '2025-07-31');
  const { length } = days();
  for (const _ of ['once', 'again']) {
    await app.update();
    expect([days().length, days()[1]]).toEqual([length - 1, '2025-08-29']);
  }
  expect(server.find('奖金').type).toBe('exception');

  server.change(payday, { recurrence: lastOf('friday') });
  await app.update();
  expect(app.find('发薪').recurrence?.monthlyType).toMatchObject({ weekday: 'fr', weekNumber: -1 });
  server.delete(payday);
  await app.update();
  expect(days()).toEqual([]);
});

test('an event in another calendar keeps what was set here alone', async () => {
  const { server, events } = app;
  server.makeCalendar('home');
  server.put(dentist);
  await app.link();
  const start = DateTime.wall(2025, 6, 25, 9);
  await events.addEvent(
    new CalendarEvent({
      title: '体检',
      start,
      end: start.addDays(1),
      categoryId: app.find('牙医').categoryId,
    }),
  );
  await app.sent();
  for (const title of ['牙医', '体检']) {
    const marked = { star: true, color: 0xff00ff00 };
    await events.saveEvent(app.find(title).id, event => event.copyWith(marked), { sync: false });
    server.moveTo(app.find(title).remoteId, 'home');
  }
  await app.update();
  const moved = expect.objectContaining({ categoryId: 'home', star: true, color: 0xff00ff00 });
  expect(events.events).toEqual([moved, moved]);
});

test('when a reminder rings is asked again where Outlook has not told it', async () => {
  const { server } = app;
  server.mannerOf = target => (target.includes('reminderView') ? 500 : 'pass');
  server.put({ subject: '出差', ...at('20', '21'), isReminderOn: true, reminderMinutesBeforeStart: 0 });
  await app.link();
  const rings = () => app.find('出差').reminders?.map(({ trigger }) => [trigger.type, trigger.offset / 60e6]);
  expect(rings()).toEqual([['afterStart', 540]]);
  server.mannerOf = () => 'pass';
  await app.update();
  expect([rings(), app.find('出差').etag]).toEqual([[['afterStart', 540]], expect.stringMatching(/./)]);
});

test('an event that has left its series is not taken for the day that was changed there since', async () => {
  const { server, events } = app;
  const series = server.put(meeting);
  const alone = server.put({ ...dentist, subject: '体检' });
  await app.link();
  // The event is stored as a changed day until it is fetched once more.
  const { icsUid } = app.find('例会');
  const link = { icsUid, recurrenceId: '20250625', recurrenceIdDate: DateTime.wall(2025, 6, 25), etag: '' };
  await events.saveEvent(app.find('体检').id, event => event.copyWith(link), { sync: false });
  server.change(series, { subject: '改期' }, '2025-06-25');
  server.change(alone, { subject: '复查' });
  await app.update();
  expect(events.events.map(({ title }) => title).toSorted()).toEqual(['例会', '复查', '改期'].toSorted());
});

test.each([
  ['2026-01-15T00:00:00Z', '2025-1-2027-2'],
  ['2026-12-31T23:00:00Z', '2025-12-2028-1'],
])('at %s Outlook is asked about a year before the month and one after it', (now, key) => {
  expect(outlookSyncWindowKey(outlookSyncWindow(Date.parse(now)))).toBe(key);
});

test('a list that begins anew deletes only what is gone, and is asked for each month and when Outlook wants it', async () => {
  const { server } = app;
  const [dentistId] = [server.put(dentist), server.put({ ...dentist, subject: '体检' })];
  await app.link();
  const stored = app.events.events;
  server.endDeltas();
  server.delete(dentistId);
  await app.update();
  expect(app.events.events).toEqual(stored.filter(({ title }) => title === '体检'));
  server.requests.length = 0;
  app.device.clock.advance(20 * 24 * 3_600_000);
  await app.update();
  expect([app.shown, countOf('batched')]).toEqual([['体检 19T09:00 19T10:00'], 0]);
});

test('many requests that are refused together ask for one new token', async () => {
  const { server } = app;
  for (const id of ['a', 'b', 'c']) {
    server.makeCalendar(id);
    server.put({ ...dentist, subject: id }, id);
  }
  await app.link();
  server.endAccessTokens();
  const sync = app.services.get(accountSyncKey);
  const pulled = app.account.calendars.map(calendar => sync.pullCategoryEvents(calendar));
  expect(await Promise.all(pulled)).toEqual([true, true, true, true]);
  expect(countOf('/token')).toBe(1);

  server.endPermission();
  const refused = app.update().catch(error => sync.describeError('outlook', error));
  expect(await refused).toBe('Outlook 授权更新失败，请检查网络或重新授权');
  expect(app.services.get(syncMarksKey).accountProblem(app.account)).toEqual({
    text: 'Outlook 授权更新失败，请检查网络或重新授权',
    lastDay: app.device.clock.today.date,
  });
  expect(app.shown).toHaveLength(3);
});

test.each<[string, (requests: number) => number | 'pass' | 'cut', isWhole: boolean]>([
  ['busy for a while', requests => (requests < 3 ? 429 : 'pass'), true],
  ['busy for ever', () => 503, false],
  [
    'slower than two minutes',
    () => {
      app.device.clock.advance(130_000);
      return 'pass';
    },
    false,
  ],
  ['broken off', () => 'cut', false],
])('a calendar whose server is %s', async (_, answer, isWhole) => {
  const { server } = app;
  const id = server.put(dentist);
  await app.link();
  const { ctag } = app.account.calendars[0] ?? {};
  server.delete(id);
  let requests = 0;
  server.mannerOf = target => (target.includes('calendarView') ? answer(requests++) : 'pass');
  const waits = setInterval(() => app.device.clock.advance(1_000), 5);
  const isUpdated = await app.update().then(
    () => true,
    () => false,
  );
  clearInterval(waits);
  const isSame = app.account.calendars[0]?.ctag === ctag;
  expect([isUpdated, app.shown.length, isSame]).toEqual(isWhole ? [true, 0, false] : [false, 1, true]);
});

test.each<[string, GraphBody, object]>([
  [
    'formatted notes',
    { body: { contentType: 'html', content: '<div>a&amp;b</div><p>c<br>d</p>' } },
    { description: 'a&b\nc\nd' },
  ],
  [
    'a day that nobody calls all-day',
    { ...at('18T00:00', '19T00:00') },
    { allDay: true, startTimezone: null },
  ],
  ['a reminder', { isReminderOn: true, reminderMinutesBeforeStart: 15 }, { minutes: [15] }],
  [
    'one for a whole day, at midnight',
    { ...at('20', '21'), isReminderOn: true, reminderMinutesBeforeStart: 0 },
    { minutes: [-540] },
  ],
  [
    'one for a whole day, the evening before',
    { ...at('20', '21'), isReminderOn: true, reminderMinutesBeforeStart: 300 },
    { minutes: [300] },
  ],
])('%s', async (_, body, expected) => {
  app.server.put({ ...dentist, ...body });
  await app.link();
  const [event] = app.events.events;
  const minutes = event?.reminders?.map(
    ({ trigger: { type, offset } }) => (type === 'afterStart' ? -1 : 1) * (offset / 60_000_000),
  );
  expect({ ...event, minutes }).toMatchObject(expected);
});

test('what was deleted there goes here too, and what it never had stays', async () => {
  const { server, events } = app;
  server.makeCalendar('team');
  server.put(dentist, 'team');
  await app.link();
  server.mannerOf = target => (target.startsWith('POST') ? 500 : 'pass');
  await events.addEvent(
    new CalendarEvent({ categoryId: 'team', title: '聚餐', start: DateTime.wall(2025, 6, 20) }),
  );
  server.removeCalendar('team');
  await app.update();
  expect(app.account.calendars.map(({ id }) => id)).toEqual(['work']);
  expect(events.events).toMatchObject([{ title: '聚餐', categoryId: defaultCategoryId }]);
});

test('only the same user can sign in anew', async () => {
  const { server } = app;
  server.put(dentist);
  await app.link();
  const before = app.account;
  server.removeCalendar('work');
  server.makeCalendar('of somebody else');
  await reauthorizeAccount(app.services, app.account, 'outlook');
  const { toast } = app.services.get(toastCenterKey);
  expect([toast.value?.text, app.account, app.shown.length]).toEqual([
    '请选择原来的 Outlook 账号',
    before,
    1,
  ]);
  await app.update();
  expect(app.shown).toHaveLength(1);
});

test('a calendar that is called otherwise here keeps its name until it gets another one there', async () => {
  await app.link();
  const { id } = app.account;
  await app.services
    .get(calendarAccountManagerKey)
    .updateAccount(id, account =>
      account.copyWith({ calendars: account.calendars.map(one => one.copyWith({ name: '公司' })) }),
    );
  await app.update();
  expect(app.account.calendars[0]?.name).toBe('公司');
  app.server.makeCalendar('work', { name: '总部' });
  await app.update();
  expect(app.account.calendars[0]?.name).toBe('总部');
});
