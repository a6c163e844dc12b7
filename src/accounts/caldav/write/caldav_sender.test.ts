import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../../host/testing/test_device.ts';
import { CalDavServer, type Manner } from '../../../../tests/servers/caldav_server.ts';
import { startServices } from '../../../app/start/fixtures/start_services.ts';
import { dataNoticesKey } from '../../../app_state/data_notices.ts';
import type { Services } from '../../../app_state/services.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { type SyncQueueManager, syncQueueManagerKey } from '../../../cloud/queue/sync_queue_manager.ts';
import { WaitingChanges } from '../../../cloud/unsent/waiting_changes.ts';
import { CalendarAccount } from '../../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../../events/calendars/calendar_account_manager.ts';
import { syncMarksKey } from '../../../events/calendars/sync_marks.ts';
import { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { moveToCategory } from '../../../events/operations/move_to_category.ts';
import { seriesNeedsOf } from '../../../events/operations/series_needs.ts';
import { changeAllDays, singleDaysOf } from '../../../events/operations/single_day_series.ts';
import { deleteFromEventSeries, editEventSeries } from '../../../events/series/edit_event_series.ts';
import { daysOfSeries } from '../../../events/series/series_days.ts';
import type { SeriesScope } from '../../../events/series/series_item.ts';
import { type EventManager, eventManagerKey } from '../../../events/store/event_manager.ts';
import { parseIcsText } from '../../../exchange/ics/read/read_ics.ts';
import { accountSyncKey } from '../../sync/account_sync.ts';
import { tellProblems } from '../../sync/tell_problems.ts';
import { updateAccount } from '../../sync/update_now.ts';
import { CalDavClient } from '../caldav_client.ts';
import { CalDavSender } from './caldav_sender.ts';

const work = '/anna/work/';
const guest = 'ATTENDEE;CN=李雷:mailto:li@example.com';
const meeting = [
  'UID:meeting',
  'SUMMARY:例会',
  'DTSTART;TZID=Asia/Shanghai:20250620T090000',
  'DURATION:PT1H',
  guest,
];
const daily = [...meeting, 'RRULE:FREQ=DAILY;COUNT=9'];

describe.skipIf(!CalDavServer.isInstalled)('changes for a calendar server', () => {
  let server: CalDavServer;
  let device: TestDevice;
  let services: Services;
  let events: EventManager;
  let queue: SyncQueueManager;
  let logged: string[];

  beforeAll(async () => {
    server = await CalDavServer.start();
  });
  afterAll(() => server[Symbol.asyncDispose]());
  beforeEach(async () => {
    logged = [];
    const log = (...words: unknown[]) => void logged.push(words.join(' '));
    for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(log);
    device = await createTestDevice();
    await server.makeCalendar(work);
    await server.makeCalendar('/anna/home/');
    await start();
  });
  afterEach(async () => {
    expect(logged.join('\n')).not.toMatch(/secret|例会|牙医|li@example/);
    await server.clear();
    await device.dispose();
  });

  async function start(): Promise<void> {
    services = await startServices(device);
    events = services.get(eventManagerKey);
    queue = services.get(syncQueueManagerKey);
    const client = new CalDavClient(services);
    services.get(accountSyncKey).addClient('caldav', async () => client);
    queue.addSender('caldav', new CalDavSender(services));
    await queue.init();
  }

  async function link(): Promise<void> {
    const account = new CalendarAccount({
      id: 'nas',
      type: 'caldav',
      displayName: '家',
      url: server.url,
      ...server.user,
    });
    await services.get(calendarAccountManagerKey).addAccount(account);
    await update();
  }

  async function update(): Promise<void> {
    const account = services.get(calendarAccountManagerKey).findAccount('nas');
    if (account) await services.get(accountSyncKey).syncAccountOnce(account, { force: true });
  }

  /** Lets time pass until all changes have arrived. */
  async function sent(): Promise<void> {
    await queue.persistAndProcess();
    await vi.waitFor(
      () => {
        device.clock.advance(1_000);
        expect(queue.waitingRemoteIds(work)).toEqual([]);
        const ids = ['new', ...events.events.map(({ id }) => id)];
        expect(ids.filter(id => queue.isWaiting('event', id))).toEqual([]);
      },
      { timeout: 10_000, interval: 10 },
    );
  }

  function problemOf(id: string): string | null {
    const account = services.get(calendarAccountManagerKey).findAccount(id);
    return (account && services.get(syncMarksKey).accountProblem(account)?.text) ?? null;
  }

  /** Lets time pass until the server has refused so many changes several times. */
  async function refused(count: number): Promise<void> {
    await queue.persistAndProcess();
    await vi.waitFor(
      () => {
        device.clock.advance(1_000);
        expect(queue.refusals).toHaveLength(count);
      },
      { timeout: 10_000, interval: 10 },
    );
  }

  const find = (title: string): CalendarEvent => {
    const event = events.events.find(one => one.title === title);
    if (!event) throw new Error(`No event ${title}`);
    return event;
  };

  const lines = async (path: string) => (await server.textOf(path)).replace(/\r\n /g, '').split('\r\n');
  const change = (title: string, changes: Partial<CalendarEvent>) =>
    events.saveEvent(find(title).id, event => event.copyWith(changes));
  const asked = () => server.requests.splice(0).map(({ target }) => target);
  /** The events as the server has them. */
  const titles = async () => {
    const { events: read } = parseIcsText(await server.textOf(work));
    return read.map(({ title, start }) => `${start?.toIso().slice(5, 16)} ${title}`).sort();
  };
  const dentist = (changes: Partial<CalendarEvent> = {}) =>
    new CalendarEvent({
      id: 'new',
      categoryId: work,
      title: '牙医',
      start: DateTime.wall(2025, 6, 19, 9),
      ...changes,
    });

  test('an edit leaves guests alone, and what has not changed is not fetched again', async () => {
    await server.putEvent(`${work}meeting.ics`, meeting);
    await link();
    await change('例会', { title: '周会' });
    asked();
    await sent();
    expect(asked()).toEqual([`GET ${work}meeting.ics`, `PUT ${work}meeting.ics`]);
    expect(await lines(`${work}meeting.ics`)).toEqual(expect.arrayContaining(['SUMMARY:周会', guest]));
    await update();
    expect(asked().filter(target => target.startsWith('REPORT'))).toHaveLength(2);
    expect(events.eventsOfCategory(work)).toHaveLength(1);
  });

  test.each<[string, then: () => Promise<unknown>, left: readonly string[]]>([
    ['sent again', async () => {}, ['06-19T09:00 牙医']],
    ['edited meanwhile', () => change('牙医', { title: '眼科' }), ['06-19T09:00 眼科']],
    ['deleted meanwhile', () => events.deleteEvent('new'), []],
    ['put into another calendar meanwhile', () => change('牙医', { categoryId: '/anna/home/' }), []],
  ])('a new event whose answer was lost is never there twice: %s', async (what, then, left) => {
    await link();
    server.mannerOf = ({ target }) => (target.startsWith('PUT') ? 'lost' : 'pass');
    await events.addEvent(dentist());
    await queue.persistAndProcess();
    await vi.waitFor(() => expect(asked().join()).toContain('PUT'));
    await then();
    server.mannerOf = () => 'pass';
    await sent();
    expect(await titles()).toEqual(left);
    await update();
    expect(events.events.map(({ id }) => id)).toEqual(what === 'deleted meanwhile' ? [] : ['new']);
  });

  test('an edit that meets another one is put over it, a deletion gives way to it, and what is gone needs none', async () => {
    await server.putEvent(`${work}meeting.ics`, meeting);
    await link();
    let isMet = false;
    server.mannerOf = ({ target }) => {
      if (isMet || !target.startsWith('PUT')) return 'pass';
      isMet = true;
      void server.putEvent(`${work}meeting.ics`, [...meeting, 'LOCATION:三楼']);
      return 'after0.3s';
    };
    await change('例会', { title: '周会' });
    await sent();
    const both = ['SUMMARY:周会', 'LOCATION:三楼', guest];
    expect(await lines(`${work}meeting.ics`)).toEqual(expect.arrayContaining(both));
    await update();
    expect(find('周会').location).toBe('三楼');

    await server.putEvent(`${work}meeting.ics`, [...meeting, 'LOCATION:四楼']);
    await events.deleteEvent(find('周会').id);
    await sent();
    await update();
    expect(find('例会').location).toBe('四楼');

    await server.ask('DELETE', `${work}meeting.ics`);
    await events.deleteEvent(find('例会').id);
    await sent();
    expect(await titles()).toEqual([]);
  });

  test.each<Manner>(['lost', 500])(
    'an event on its way into another calendar is not fetched as a second one: %s',
    async manner => {
      await server.putEvent(`${work}meeting.ics`, meeting);
      await link();
      server.mannerOf = ({ target }) => (/^(?:MOVE|GET)/.test(target) ? manner : 'pass');
      await change('例会', { categoryId: '/anna/home/' });
      await queue.persistAndProcess();
      await vi.waitFor(() => expect(logged.join()).toContain('retry in'));
      await update();
      expect(events.events).toHaveLength(1);
      server.mannerOf = () => 'pass';
      await sent();
      await update();
      expect(events.events.map(({ remoteId }) => remoteId)).toEqual(['/anna/home/meeting.ics']);
    },
  );

  test.each([1, 2, 3, 4, 5, 6])(
    'a server that cannot move loses nothing when it refuses one request on the way: %i',
    async refused => {
      await server.putEvent(`${work}meeting.ics`, meeting);
      await server.putEvent(`${work}dentist.ics`, ['UID:b', 'SUMMARY:体检', 'DTSTART:20250620T090000']);
      await link();
      let count = 0;
      server.mannerOf = ({ target }) =>
        ++count === refused ? 500 : target.startsWith('MOVE') ? 501 : 'pass';
      await change('例会', { categoryId: '/anna/home/' });
      await sent();
      expect(await titles()).toEqual(['06-20T09:00 体检']);
      const there = (await lines('/anna/home/')).filter(line => /^(?:SUMMARY|ATTENDEE)/.test(line));
      expect(there).toEqual([guest, 'SUMMARY:例会']);
    },
  );

  test('an event moves beside another one whose file has the same name, and is deleted alone', async () => {
    await server.putEvent(`${work}1.ics`, meeting);
    await server.putEvent('/anna/home/1.ics', ['UID:b', 'SUMMARY:体检', 'DTSTART:20250620T090000']);
    await link();
    await change('例会', { categoryId: '/anna/home/' });
    await sent();
    expect(await titles()).toEqual([]);
    const home = () => lines('/anna/home/');
    expect(await home()).toEqual(expect.arrayContaining(['SUMMARY:例会', guest, 'SUMMARY:体检']));

    await change('体检', { categoryId: work });
    await events.deleteEvent(find('体检').id);
    await server.putEvent(`${work}1.ics`, ['UID:c', 'SUMMARY:聚餐', 'DTSTART:20250620T090000']);
    await sent();
    expect(await titles()).toEqual(['06-20T09:00 聚餐']);
    expect((await home()).filter(line => line.startsWith('SUMMARY'))).toEqual(['SUMMARY:例会']);
  });

  test.each<[Manner, string]>([
    [401, 'CalDAV认证失败（401）'],
    [403, '该日历为只读或服务器不支持写操作'],
    [507, 'CalDAV接口错误: 507'],
  ])('a refusal with %s is told', async (manner, text) => {
    await link();
    server.mannerOf = ({ target }) => (target.startsWith('PUT') ? manner : 'pass');
    await events.addEvent(dentist());
    await queue.persistAndProcess();
    await vi.waitFor(() => expect(queue.waiting).toMatchObject([{ errorCode: manner, errorMessage: text }]));
  });

  test('a file that came by half is not written back', async () => {
    await server.putEvent(`${work}meeting.ics`, meeting);
    await link();
    let isCut = false;
    server.mannerOf = ({ target }) => {
      if (isCut || !target.startsWith('GET')) return 'pass';
      isCut = true;
      return 'cut';
    };
    await change('例会', { title: '周会' });
    asked();
    await sent();
    const file = `${work}meeting.ics`;
    expect(asked()).toEqual([`GET ${file}`, `GET ${file}`, `PUT ${file}`]);
  });

  test('what an old password has held up arrives once the server lets the user in again', async () => {
    await server.putEvent(`${work}meeting.ics`, meeting);
    await link();
    server.mannerOf = () => 401;
    await change('例会', { title: '周会' });
    await queue.persistAndProcess();
    await vi.waitFor(() => expect(logged.join()).toContain('non-retry stop'));
    server.mannerOf = () => 'pass';
    const account = services.get(calendarAccountManagerKey).findAccount('nas');
    if (account) await updateAccount(services, account);
    await sent();
    expect(await titles()).toEqual(['06-20T09:00 周会']);
  });

  test('what waits for a calendar that becomes read-only is told and kept, and what was deleted comes back', async () => {
    await server.putEvent(`${work}meeting.ics`, meeting);
    await server.putEvent(`${work}dentist.ics`, ['UID:b', 'SUMMARY:体检', 'DTSTART:20250620T090000']);
    await link();
    tellProblems(services);
    const calendars = services.get(calendarAccountManagerKey);
    const setWritable = (isWritable: boolean) =>
      calendars.updateAccount('nas', account =>
        account.copyWith({ calendars: account.calendars.map(one => one.copyWith({ isWritable })) }),
      );
    server.mannerOf = ({ target }) => (/^(?:PUT|DELETE)/.test(target) ? 403 : 'pass');
    await change('例会', { title: '周会' });
    await events.deleteEvent(find('体检').id);
    await setWritable(false);
    const problem = () => problemOf('nas');
    expect(problem()).toBe('日历「work」已变为只读，你的修改没有上传');
    await queue.persistAndProcess();
    await vi.waitFor(() => expect(queue.waiting).toHaveLength(1));
    const category = calendars.findCalendarCategory(work);
    if (category) await services.get(accountSyncKey).pullCategoryEvents(category);
    expect(events.events.map(({ title }) => title).toSorted()).toEqual(['体检', '周会']);

    server.mannerOf = () => 'pass';
    await setWritable(true);
    await sent();
    expect([await titles(), problem()]).toEqual([['06-20T09:00 体检', '06-20T09:00 周会'], null]);
  });

  test('a busy server is asked again', async () => {
    await link();
    let refusals = 2;
    server.mannerOf = ({ target }) => (target.startsWith('PUT') && refusals-- > 0 ? 503 : 'pass');
    await events.addEvent(dentist());
    await sent();
    expect(await titles()).toEqual(['06-19T09:00 牙医']);
    expect(logged.join()).not.toContain('retry in');
  });

  const day = (date: string) => DateTime.parse(date) as DateTime;
  const inSeries = (
    date: string,
    scope: SeriesScope,
    edit: ((event: CalendarEvent) => CalendarEvent) | null,
    title = '例会',
  ) =>
    events.change(change => {
      const needs = seriesNeedsOf(services);
      const part = { seriesId: find(title).id, date: day(date), scope };
      return edit ? editEventSeries(change, needs, part, edit) : deleteFromEventSeries(change, needs, part);
    });

  const changedDay = [
    'UID:meeting',
    'SUMMARY:改期',
    'RECURRENCE-ID;TZID=Asia/Shanghai:20250622T090000',
    'DTSTART;TZID=Asia/Shanghai:20250622T150000',
    guest,
  ];

  test('a day that the server refuses holds up nothing of its series, and is never there twice', async () => {
    await server.putEvent(`${work}meeting.ics`, daily);
    await link();
    server.mannerOf = ({ target }) => (target.startsWith('PUT') ? 400 : 'pass');
    await inSeries('2025-06-21', 'single', event => event.copyWith({ title: '周会' }));
    await inSeries('2025-06-24', 'single', null);
    await refused(2);
    await server.putEvent(`${work}meeting.ics`, [...daily, 'LOCATION:三楼'], changedDay);
    const shown = () =>
      events.events
        .map(
          ({ title, location, exDates }) =>
            `${title} ${location} ${exDates?.map(({ day }) => day).sort() ?? ''}`,
        )
        .toSorted();
    const both = ['例会 三楼 21,22,24', '周会 三楼 ', '改期  '];
    for (const _ of ['once', 'again']) {
      await update();
      expect(shown()).toEqual(both);
    }
    server.mannerOf = () => 'pass';
    await sent();
    await update();
    expect(shown()).toEqual(both);
    expect(await titles()).toEqual(['06-20T09:00 例会', '06-21T09:00 周会', '06-22T15:00 改期']);
  });

  test('what the user gives up is as the server has it, and what only this device has stays', async () => {
    await server.putEvent(`${work}meeting.ics`, daily);
    await server.putEvent(`${work}b.ics`, ['UID:b', 'SUMMARY:体检', 'DTSTART:20250620T090000']);
    await server.putEvent(`${work}c.ics`, ['UID:c', 'SUMMARY:聚餐', 'DTSTART:20250620T090000']);
    await link();
    tellProblems(services);
    const lines = () =>
      events.events
        .map(({ title, categoryId, exDates }) => `${title} ${categoryId} ${exDates?.length ?? 0}`)
        .toSorted();
    const before = lines();
    server.mannerOf = ({ target }) => (/^(?:PUT|DELETE)/.test(target) ? 400 : 'pass');
    await change('体检', { title: '复查' });
    await refused(1);
    expect(problemOf('nas')).toBe('「复查」的更改没有上传，服务器不接受（400）');
    await events.deleteEvent(find('聚餐').id);
    await inSeries('2025-06-21', 'single', event => event.copyWith({ title: '周会' }));
    await events.addEvent(dentist());
    // The changed day and its series are two of them.
    await refused(5);
    const changes = new WaitingChanges(queue);
    await vi.waitFor(() => expect(queue.waiting.some(entry => queue.isSending(entry))).toBe(false));
    for (const entry of queue.waiting) await changes.giveUpOutside(entry);
    expect(lines()).toEqual([...before, '牙医 default_category_none 0'].toSorted());
    server.mannerOf = () => 'pass';
    await update();
    expect([lines().length, queue.waitingRemoteIds(work)]).toEqual([before.length + 1, []]);
  });

  test.each<Manner>(['pass', 'lost'])(
    'a changed day that is deleted as its series moves stays away, and no other goes: %s',
    async manner => {
      await server.putEvent(`${work}meeting.ics`, daily, changedDay);
      await link();
      let isFirst = true;
      server.mannerOf = ({ target }) => {
        if (!isFirst || !target.startsWith('PUT')) return 'pass';
        isFirst = false;
        return manner;
      };
      await inSeries('2025-06-20', 'all', event =>
        event.copyWith({ start: day('2025-06-21T09:00'), end: day('2025-06-21T10:00') }),
      );
      await events.deleteEvent(find('改期').id);
      await sent();
      await update();
      expect(await titles()).toEqual(['06-21T09:00 例会']);
      expect(find('例会').exDates?.map(date => date.formatDateKey())).toEqual(['2025-06-23']);
    },
  );

  test('a changed day goes into another calendar alone, with its guests', async () => {
    await server.putEvent(`${work}meeting.ics`, daily, changedDay);
    await link();
    await moveToCategory(services, find('改期').id, '/anna/home/');
    await sent();
    await update();
    expect(events.events.map(({ title, categoryId }) => [title, categoryId]).toSorted()).toEqual([
      ['例会', work],
      ['改期', '/anna/home/'],
    ]);
    expect(find('例会').exDates).toHaveLength(1);
    expect(await lines('/anna/home/')).toEqual(expect.arrayContaining(['SUMMARY:改期', guest]));
  });

  test('a day that goes into another calendar while its first change is sent gets a uid of its own', async () => {
    await server.putEvent(`${work}meeting.ics`, daily);
    await link();
    server.mannerOf = ({ target }) => (target.startsWith('PUT') ? 'after0.3s' : 'pass');
    await inSeries('2025-06-22', 'single', event => event.copyWith({ title: '改期' }));
    await queue.persistAndProcess();
    await vi.waitFor(() => expect(asked().join()).toContain('PUT'));
    await moveToCategory(services, find('改期').id, '/anna/home/');
    await sent();
    expect(await lines('/anna/home/')).toEqual(expect.arrayContaining([`UID:${find('改期').id}`]));
  });

  test('a changed day that somebody moves on before its series has let it go is there once', async () => {
    await server.putEvent(`${work}meeting.ics`, daily, changedDay);
    await link();
    const { id } = find('改期');
    server.mannerOf = ({ target }) => (target === `PUT ${work}meeting.ics` ? 500 : 'pass');
    await moveToCategory(services, id, '/anna/home/');
    await queue.persistAndProcess();
    await vi.waitFor(() => expect(logged.join()).toContain('retry in'));
    const text = await server.textOf(`/anna/home/${id}.ics`);
    await server.ask('DELETE', `/anna/home/${id}.ics`);
    await server.ask('PUT', `${work}${id}.ics`, text);
    server.mannerOf = () => 'pass';
    await sent();
    expect(await titles()).toEqual(['06-20T09:00 例会', '06-22T15:00 改期']);
    expect(await lines('/anna/home/')).not.toContain('SUMMARY:改期');
  });

  test.each<[string, there: readonly (readonly string[])[], edited: string, kept: readonly string[]]>([
    ['an event', [meeting], '例会', ['例会 四楼']],
    ['a series with its changed days', [daily, changedDay], '例会', ['例会 四楼', '改期 ']],
    ['a changed day of a series', [daily, changedDay], '改期', ['改期 四楼']],
  ])('what somebody else has deleted stays so, and what was written here is kept: %s', async (...row) => {
    const [, there, edited, kept] = row;
    await server.putEvent(`${work}meeting.ics`, ...there);
    await link();
    await server.ask('DELETE', `${work}meeting.ics`);
    const tell = vi.spyOn(services.get(dataNoticesKey), 'tell');
    await change(edited, { location: '四楼' });
    const own = () => events.eventsOfCategory('default_category_none');
    await queue.persistAndProcess();
    await vi.waitFor(() => expect(own()).toHaveLength(kept.length));
    await update();
    expect(events.events.map(({ title, location }) => `${title} ${location ?? ''}`).toSorted()).toEqual(kept);
    expect([await titles(), own().map(({ remoteId }) => remoteId)]).toEqual([[], kept.map(() => '')]);
    expect(tell.mock.lastCall?.[1]).toBe(`「${edited}」在别处被删除了，你改过的日程已移到「默认」`);
  });

  const firstDay = 'DTSTART:20250630T090000';
  const movedDay = [
    'UID:meeting',
    'SUMMARY:例会',
    'RECURRENCE-ID:20250630T090000',
    'DTSTART:20250701T090000',
  ];
  test.each<[string, there: readonly (readonly string[])[], deleted: number | null, days: readonly string[]]>(
    [
      ['with all its days', [[]], null, []],
      ['without its first day', [['EXDATE:20250630T090000']], null, ['EXDATE:20250630T090000']],
      ['with another first day', [[], movedDay], null, ['SUMMARY:月会', 'RECURRENCE-ID:20250630T090000']],
      ['of which one more day is deleted', [[]], 2, ['EXDATE:20250829T090000']],
    ],
  )('a series that is shown day by day is renamed and deleted as a whole: %s', async (...row) => {
    const [, [own = [], ...others], deleted, days] = row;
    const lastWorkday = 'RRULE:FREQ=MONTHLY;BYDAY=MO,TU,WE,TH,FR;BYSETPOS=-1';
    await server.putEvent(
      `${work}meeting.ics`,
      [...meeting.with(2, firstDay), lastWorkday, ...own],
      ...others,
    );
    await link();
    const allDays = () => singleDaysOf(services, find('例会'));
    expect(allDays().length).toBeGreaterThan(20);
    const gone = deleted === null ? undefined : allDays()[deleted];
    await changeAllDays(services, allDays(), { title: '月会' });
    if (gone) await events.deleteEvent(gone.id);
    await sent();
    const text = await lines(`${work}meeting.ics`);
    expect(text.filter(line => /^(?:SUMMARY|RRULE|RECURRENCE-ID|EXDATE)/.test(line)).sort()).toEqual(
      [lastWorkday, 'SUMMARY:月会', ...days].sort(),
    );
    await update();
    await changeAllDays(services, singleDaysOf(services, find('月会')), null);
    await sent();
    await update();
    expect([await server.textOf(work), events.events]).toEqual([expect.not.stringContaining('VEVENT'), []]);
  });

  test('days that follow a changed one stay when others of their series are moved, renamed or deleted', async () => {
    const turn = changedDay.map(line => line.replace('RECURRENCE-ID;', 'RECURRENCE-ID;RANGE=THISANDFUTURE;'));
    await server.putEvent(`${work}meeting.ics`, daily, turn);
    await link();
    const later = (event: CalendarEvent) =>
      event.copyWith({ start: event.start?.with({ hour: 11 }), end: event.end?.with({ hour: 12 }) });
    await inSeries('2025-06-20', 'all', later);
    await inSeries('2025-06-24', 'single', null, '改期');
    await inSeries('2025-06-25', 'single', event => event.copyWith({ title: '总结' }), '改期');
    const days = () => {
      const { expander } = seriesNeedsOf(services);
      const end = day('2025-07-01');
      return events.events
        .flatMap(event =>
          daysOfSeries(expander, event, day('2025-06-20'), end).map(date => [date.day, event.title]),
        )
        .toSorted()
        .join();
    };
    const expected = '20,例会,21,例会,22,改期,23,改期,25,总结,26,改期,27,改期,28,改期';
    expect(days()).toBe(expected);
    await sent();
    await update();
    expect(days()).toBe(expected);
    expect(await titles()).toEqual(['06-20T11:00 例会', '06-22T15:00 改期', '06-25T15:00 总结']);
  });

  test('what another program has put into another calendar is changed there', async () => {
    await server.putEvent(`${work}meeting.ics`, meeting);
    await link();
    await server.ask('DELETE', `${work}meeting.ics`);
    await server.putEvent('/anna/home/meeting.ics', meeting);
    await change('例会', { title: '周会' });
    await sent();
    await update();
    expect(events.events.map(({ title, categoryId }) => [title, categoryId])).toEqual([
      ['周会', '/anna/home/'],
    ]);
    expect(await lines('/anna/home/')).toEqual(expect.arrayContaining(['SUMMARY:周会', guest]));
  });

  test('days of a series are changed, moved and deleted in its file', async () => {
    await server.putEvent(`${work}meeting.ics`, daily);
    await link();
    await inSeries('2025-06-22', 'single', event => event.copyWith({ title: '改期', location: '三楼' }));
    await inSeries('2025-06-23', 'single', null);
    await sent();
    const text = await server.textOf(`${work}meeting.ics`);
    expect(text.match(/^(?:RECURRENCE-ID|EXDATE|ATTENDEE|LOCATION).*/gm)?.sort()).toEqual([
      guest,
      guest,
      'EXDATE;TZID=Asia/Shanghai:20250623T090000',
      'LOCATION:三楼',
      'RECURRENCE-ID;TZID=Asia/Shanghai:20250622T090000',
    ]);
    const ids = () => events.eventsOfCategory(work).map(({ id }) => id);
    const before = ids().sort();
    await update();
    expect(ids().sort()).toEqual(before);

    await inSeries('2025-06-20', 'all', event =>
      event.copyWith({ start: day('2025-06-20T11:00'), end: day('2025-06-20T12:00') }),
    );
    await change('改期', { title: '改了又改' });
    await sent();
    await update();
    expect(await titles()).toEqual(['06-20T11:00 例会', '06-22T11:00 改了又改']);
    expect(events.eventsOfCategory(work)).toHaveLength(2);

    await inSeries('2025-06-24', 'future', event => event.copyWith({ title: '新例会' }));
    await sent();
    expect(await titles()).toEqual(['06-20T11:00 例会', '06-22T11:00 改了又改', '06-24T11:00 新例会']);
    expect((await server.textOf(work)).split(guest)).toHaveLength(4);

    await events.deleteEvent(find('改了又改').id);
    await sent();
    expect(await titles()).toEqual(['06-20T11:00 例会', '06-24T11:00 新例会']);
    await inSeries('2025-06-20', 'all', null);
    await sent();
    expect(await titles()).toEqual(['06-24T11:00 新例会']);
    await update();
    expect(events.eventsOfCategory(work)).toHaveLength(1);
  });
});
