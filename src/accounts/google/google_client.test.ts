import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { at, GoogleApp } from '../../../tests/harness/google_app.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { accountSyncKey } from '../sync/account_sync.ts';
import { linkAccount, reauthorizeAccount } from '../ui/link_account.ts';

const maths = { id: 'maths', summary: '数学', ...at('18T09:00', '18T10:00') };

let app: GoogleApp;

beforeEach(async () => {
  app = await GoogleApp.start();
});
afterEach(async () => {
  expect(app.logged.join('\n')).not.toMatch(/access-|refresh-|数学|lin@|lin%40/);
  await app[Symbol.asyncDispose]();
});

const accounts = () => app.services.get(calendarAccountManagerKey).accounts;
const toast = () => app.services.get(toastCenterKey).toast.value?.text;
const asked = () => app.server.requests.splice(0);

test('the user signs in once, and the calendars are there', async () => {
  app.server.makeCalendar('family', { summary: ' ', summaryOverride: '家', accessRole: 'reader' });
  app.server.put(maths);
  await linkAccount(app.services, 'google');
  expect(toast()).toBe('Google 日历授权成功');
  expect(app.account).toMatchObject({
    displayName: `Google 日历 (${app.server.user})`,
    username: app.server.user,
    calendars: [
      { id: 'google:lin%40example.com', isWritable: true, color: 0xff16a765 },
      { id: 'google:family', name: '家', isWritable: false },
    ],
  });
  expect(app.shown).toEqual(['数学 18T09:00 18T10:00']);
});

test('an answer of the user, or of Google, is told', async () => {
  app.device.links.visit = address => fetch(`${address}&answer=deny`);
  await linkAccount(app.services, 'google');
  expect([accounts().length, toast()]).toEqual([3, 'Google 登录已取消']);

  app.device.links.visit = address => fetch(`${address}&answer=allow`);
  app.server.removeCalendar(app.server.user);
  await linkAccount(app.services, 'google');
  expect([accounts().length, toast()]).toEqual([3, 'Google 账号没有可用日历']);

  app.server.makeCalendar(app.server.user, { primary: true });
  await linkAccount(app.services, 'google');
  app.server.makeCalendar(app.server.user, { primary: false });
  app.server.makeCalendar('other@example.com', { primary: true });
  await reauthorizeAccount(app.services, app.account, 'google');
  expect(toast()).toBe('请选择原来的 Google 账号');
  app.server.endPermission();
  await expect(app.update()).rejects.toThrow('Google 日历权限需要重新确认，请在该账号菜单中重新授权');
});

test.each<[what: string, there: () => unknown, here: readonly string[]]>([
  [
    'in another zone',
    () =>
      app.server.put({ ...maths, start: { dateTime: '2025-06-18T09:00:00+08:00', timeZone: 'Asia/Tokyo' } }),
    ['数学 18T10:00 18T10:00'],
  ],
  ['that last several days', () => app.server.put({ summary: '出差', ...at('20', '23') }), ['出差 20 22']],
  [
    'that repeat, with a day that was moved and two that were cancelled',
    () => {
      const exdate = 'EXDATE;TZID=Asia/Shanghai:20250619T090000';
      app.server.put({ ...maths, recurrence: ['RRULE:FREQ=DAILY;COUNT=5', exdate] });
      app.server.changeDay('maths', '2025-06-20T09:00:00+08:00', {
        summary: '体育',
        ...at('20T15:00', '20T16:00'),
      });
      app.server.changeDay('maths', '2025-06-21T09:00:00+08:00', { status: 'cancelled' });
    },
    ['体育 20T15:00 20T16:00', '数学 18T09:00 18T10:00 without 19,20,21'],
  ],
  [
    'that repeat in a way for which the app has no words',
    () => app.server.put({ ...maths, recurrence: ['RRULE:FREQ=MONTHLY;BYDAY=MO,TU,WE;BYSETPOS=-1;COUNT=3'] }),
    ['数学 18T09:00 18T10:00', '数学 30T09:00 30T10:00', '数学 30T09:00 30T10:00'],
  ],
])('events %s come as they are', async (_, put, here) => {
  put();
  await linkAccount(app.services, 'google');
  expect(app.shown).toEqual(here);
});

test('only changes are asked for, and all of it where they do not tell enough', async () => {
  app.server.pageSize = 1;
  app.server.put(maths);
  app.server.put({ id: 'music', summary: '音乐', ...at('19T09:00', '19T10:00') });
  await linkAccount(app.services, 'google');
  const lists = () => asked().filter(target => target.endsWith('/events')).length;
  lists();
  await app.update({ force: false });
  expect(lists()).toBe(1);
  app.server.put({ id: 'music', summary: '合唱' });
  await app.update({ force: false });
  expect([lists(), app.shown.length, app.shown[0]]).toEqual([1, 2, '合唱 19T09:00 19T10:00']);
  app.server.delete('music');
  await app.update({ force: false });
  expect([lists(), app.shown]).toEqual([3, ['数学 18T09:00 18T10:00']]);
  app.server.put({ id: 'maths', summary: '代数' });
  app.server.endSyncTokens();
  await app.update({ force: false });
  expect([lists(), app.shown]).toEqual([3, ['代数 18T09:00 18T10:00']]);
});

test('one new token serves all requests, and what the service refuses for a while is asked again', async () => {
  for (const id of ['b', 'c', 'd']) app.server.makeCalendar(id);
  await linkAccount(app.services, 'google');
  app.server.endAccessTokens();
  asked();
  await Promise.all(
    app.account.calendars.map(calendar => app.services.get(accountSyncKey).pullCategoryEvents(calendar)),
  );
  expect(asked().filter(target => target === 'POST /token')).toHaveLength(1);
  for (const status of [403, 429, 503]) {
    app.server.mannerOf = () => {
      app.server.mannerOf = () => 'pass';
      return status;
    };
    const updated = app.update({ force: false });
    await vi.waitFor(() => {
      app.device.clock.advance(2_000);
      expect(app.server.mannerOf('')).toBe('pass');
    });
    await updated;
  }
});
