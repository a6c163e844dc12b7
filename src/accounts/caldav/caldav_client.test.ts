/*
 * Runs the sync of a CalDAV account end to end, between a test server with calendars below /anna/
 * and the app's services on a test device. A typical test puts files on the server, links the
 * account, changes something on either side, updates and compares the stored events.
 * `server.mannerOf` decides for each request whether it passes, fails or is delayed. The server is
 * shared and cleared after each test, while the device is new each time; each test begins with one
 * empty calendar, `work`.
 */
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { feedOf } from '../../../tests/harness/feed_server.ts';
import { CalDavServer, type Manner } from '../../../tests/servers/caldav_server.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import {
  type CalendarAccountManager,
  calendarAccountManagerKey,
} from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { calendarDeleter } from '../../events/calendars/calendar_deleter.ts';
import { syncMarksKey } from '../../events/calendars/sync_marks.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { type EventManager, eventManagerKey } from '../../events/store/event_manager.ts';
import { type AccountSync, accountSyncKey } from '../sync/account_sync.ts';
import { CalDavClient } from './caldav_client.ts';

const maths = ['UID:maths', 'SUMMARY:数学', 'DTSTART;TZID=Asia/Shanghai:20250618T090000'];
const reading = ['UID:reading', 'SUMMARY:晨读', 'DTSTART:20250616T073000', 'RRULE:FREQ=DAILY;COUNT=9'];
/**
 * The same UID as `reading`: RECURRENCE-ID names the fourth day of that series, 19 June at 07:30,
 * and DTSTART moves it to 20:30.
 */
const readingMoved = [
  'UID:reading',
  'SUMMARY:晚读',
  'RECURRENCE-ID:20250619T073000',
  'DTSTART:20250619T203000',
];
const trip = ['UID:trip', 'SUMMARY:出差', 'DTSTART;VALUE=DATE:20250620', 'DTEND;VALUE=DATE:20250623'];
const work = '/anna/work/';

describe.skipIf(!CalDavServer.isInstalled)('a calendar server', () => {
  let server: CalDavServer;
  let device: TestDevice;
  let services: Services;
  let events: EventManager;
  let calendars: CalendarAccountManager;
  let sync: AccountSync;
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
    await start();
    await server.makeCalendar(work);
  });
  afterEach(async () => {
    // Holds for each test, whatever it is about: the console is replaced by a collector, and
    // neither this title nor the word "secret" may turn up in what was logged.
    expect(logged.join('\n')).not.toMatch(/secret|数学/);
    await server.clear();
    await device.dispose();
  });

  // Also serves as a restart: after `device.reopen()` it builds services and client anew, so that
  // they know only what the device has kept.
  async function start(): Promise<void> {
    services = await startServices(device);
    events = services.get(eventManagerKey);
    calendars = services.get(calendarAccountManagerKey);
    sync = services.get(accountSyncKey);
    const client = new CalDavClient(services);
    sync.addClient('caldav', async () => client);
  }

  /** Links the account and fetches all of it. */
  async function link(): Promise<CalendarAccount> {
    const typed = new CalendarAccount({
      id: 'nas',
      type: 'caldav',
      displayName: '家',
      url: server.url,
      ...server.user,
    });
    // What the sign-in has found is stored along with what was typed. If it returns nothing, the
    // account stays as typed.
    await calendars.addAccount(typed.copyWith((await sync.signIn(typed)) ?? {}));
    await update();
    return account();
  }

  function account(): CalendarAccount {
    const found = calendars.findAccount('nas');
    if (!found) throw new Error('No account');
    return found;
  }

  // Looks the account up at each call, so that a run starts from what is stored now and not from a
  // record that the test still holds.
  const update = (options = {}) => sync.syncAccountOnce(account(), options);
  const calendar = (id = work) => calendars.findCalendarCategory(id, 'nas');
  /** The names of the calendars, which the server gives in any order. */
  const names = () =>
    account()
      .calendars.map(({ name }) => name)
      .sort();
  const titles = () =>
    events
      .eventsOfCategory(work)
      .map(({ title }) => title)
      .toSorted();
  // Empties the list as it reads it: each call tells what was asked since the one before.
  const asked = () => server.requests.splice(0).map(({ target }) => target);

  test('an unchanged account costs one request and no write', async () => {
    // Nine calendars beside `work` make ten, so a request for each calendar would show in the list
    // below.
    for (let count = 1; count < 10; count++) await server.makeCalendar(`/anna/more${count}/`);
    await server.putEvent(`${work}maths.ics`, maths);
    // An event that only blocks time has no title.
    await server.putEvent(`${work}busy.ics`, ['UID:busy', 'DTSTART:20250618T090000']);
    await link();
    expect([names().length, titles()]).toEqual([10, ['', '数学']]);
    // These records are compared with === further down, so replacing one by an equal copy counts
    // as a write too.
    const before = [account(), ...events.events];
    asked();
    await update();
    expect(asked()).toEqual(['PROPFIND /anna/']);
    expect([account(), ...events.events].every((record, at) => record === before[at])).toBe(true);
  });

  test('names and colours of the user stay until the server changes them', async () => {
    await server.describeCalendar(work, { name: '工作', color: '#ff0000ff' });
    await link();
    // The server's colour ends with its opacity, the stored number begins with it: #ff0000ff
    // becomes 0xffff0000.
    expect(calendar()).toMatchObject({ name: '工作', color: 0xffff0000 });
    const own = { name: '公司', color: 0xff00ff00 };
    await calendars.updateCategoriesAndSync([calendar() as CalendarCategory], category =>
      category.copyWith(own),
    );
    await update({ force: true });
    expect(calendar()).toMatchObject(own);
    await server.describeCalendar(work, { name: '总部' });
    // Only the name has changed on the server, and the app restarts before it asks. To take over
    // the name and still keep the user's colour, it must know after the restart what the server
    // had said last.
    device = await device.reopen();
    await start();
    await update();
    expect(calendar()).toMatchObject({ ...own, name: '总部' });
  });

  test('a series gains and loses changed days, and stays the same one', async () => {
    // Tells of each event whether it is the series stored first, its title, and how many days it
    // leaves out. It reads `seriesId`, which is declared below, so it can be called only after
    // that. The rows are sorted as text, which puts false before true.
    const days = () =>
      events
        .eventsOfCategory(work)
        .map(({ id, title, exDates }) => [id === seriesId, title, exDates?.length ?? 0])
        .toSorted();
    await server.putEvent(`${work}reading.ics`, reading);
    await link();
    const seriesId = events.eventsOfCategory(work)[0]?.id ?? '';
    // The star is set on this device alone. A series that was replaced by a new record, instead of
    // being updated, would lose it.
    await events.saveEvent(seriesId, event => event.copyWith({ star: true }), { sync: false });
    // The second round shows that the series can take the changed day back after losing it.
    for (const _ of ['once', 'again']) {
      await server.putEvent(`${work}reading.ics`, reading, readingMoved);
      await update();
      // The moved day is an event of its own, and the series leaves out one day in its place.
      expect(days()).toEqual([
        [false, '晚读', 0],
        [true, '晨读', 1],
      ]);
      await server.putEvent(`${work}reading.ics`, reading);
      await update();
      expect(days()).toEqual([[true, '晨读', 0]]);
    }
    expect(events.getEvent(seriesId)?.star).toBe(true);
  });

  // The orders meet different cases: in the first, the event is found missing from `work` before
  // its new file has been seen; in the second, the new file arrives while the old event is still
  // stored.
  test.each([
    ['the one it has left', [work, '/anna/home/']],
    ['the one it has come to', ['/anna/home/', work]],
  ])(
    'an event in another calendar keeps what was set here alone, whichever is fetched first: %s',
    async (_, order) => {
      await server.makeCalendar('/anna/home/');
      await server.putEvent(`${work}maths.ics`, maths);
      await link();
      const own = { star: true, color: 0xff00ff00, reminders: null, hasLocalReminderOverride: true };
      await events.saveEvent(events.events[0]?.id ?? '', event => event.copyWith(own), { sync: false });
      await server.ask('DELETE', `${work}maths.ics`);
      // The UID is the same, but calendar and file name are new, so the address cannot tell that
      // it is the same event. The alarm must not replace the user's choice of no reminders.
      await server.putEvent('/anna/home/other.ics', [
        ...maths,
        'BEGIN:VALARM',
        'TRIGGER:-PT5M',
        'END:VALARM',
      ]);
      for (const id of order) await sync.pullCategoryEvents(calendar(id) as CalendarCategory);
      expect(events.events).toEqual([expect.objectContaining({ ...own, categoryId: '/anna/home/' })]);
    },
  );

  test('days, and zones that only the file defines, are what they were', async () => {
    // "Office" is no name of a known time zone: its offset of nine hours can come only from the
    // file.
    const zone = ['BEGIN:VTIMEZONE', 'TZID:Office', 'BEGIN:STANDARD', 'DTSTART:19700101T000000'];
    const offset = ['TZOFFSETFROM:+0900', 'TZOFFSETTO:+0900', 'END:STANDARD', 'END:VTIMEZONE'];
    const call = [
      'BEGIN:VEVENT',
      'UID:call',
      'SUMMARY:电话',
      'DTSTART;TZID=Office:20250618T100000',
      'END:VEVENT',
    ];
    const lines = [
      'BEGIN:VCALENDAR',
      'VERSION:2.0',
      'PRODID:a',
      ...zone,
      ...offset,
      ...call,
      'END:VCALENDAR',
      '',
    ];
    await server.ask('PUT', `${work}call.ics`, lines.join('\r\n'));
    await server.putEvent(`${work}trip.ics`, trip);
    await link();
    const find = (title: string) => events.eventsOfCategory(work).find(event => event.title === title);
    // 10:00 at +09:00 is 01:00 UTC, and months count from 0 here, so 5 is June.
    expect(find('电话')?.deviceStart()?.instant).toBe(Date.UTC(2025, 5, 18, 1));
    const { start, end } = find('出差') ?? {};
    // DTEND of an all-day event names the day after it, 23 June, while the stored end is the last
    // day it covers, the 22nd.
    expect([start, end].map(day => day?.formatDateKey())).toEqual(['2025-06-20', '2025-06-22']);
  });

  test('a calendar of many years is there as a whole, its nearest months first', async () => {
    const day = (uid: string, date: string) => [`UID:${uid}`, `SUMMARY:${uid}`, `DTSTART;VALUE=DATE:${date}`];
    // One day a year from 1890 to 2019: these 130 and the two below make the 132 expected at the
    // end.
    const past = Array.from({ length: 130 }, (_, at) => day(`a${at}`, `${1890 + at}0701`));
    const feed = feedOf(...past, day('holiday', '20260201'), day('z today', '20250618'));
    await server.ask('PUT', work, feed);
    let firstPage: readonly string[] = [];
    let pages = 0;
    // The second request for event data comes when the first page has been stored and the second
    // has not, so this is the moment to read the titles.
    server.mannerOf = ({ body }) => {
      if (body.includes('calendar-data') && ++pages === 2) firstPage = titles();
      return 'pass';
    };
    await link();
    // 'z today' stands last in the feed, behind more than 100 others. It can be in the first page
    // only if the order of the feed was not followed.
    expect([firstPage.length, firstPage.at(-1)]).toEqual([100, 'z today']);
    expect([titles().length, titles().at(-2)]).toEqual([132, 'holiday']);
  });

  test('days of a rule that is shown day by day go on as the years go by', async () => {
    // Only the date is faked. Timers stay real, so that requests and waits go on as usual.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2025, 5, 18) });
    const payday = ['UID:pay', 'SUMMARY:发薪', 'DTSTART;VALUE=DATE:20250430'];
    // BYSETPOS=-1 picks the last of the month's weekdays, from Monday to Friday.
    await server.putEvent(`${work}pay.ics`, [
      ...payday,
      'RRULE:FREQ=MONTHLY;BYDAY=MO,TU,WE,TH,FR;BYSETPOS=-1',
    ]);
    await link();
    const lastYear = () => Math.max(...events.eventsOfCategory(work).map(({ start }) => start?.year ?? 0));
    expect(lastYear()).toBe(2027);
    vi.setSystemTime(Date.UTC(2027, 5, 18));
    // Nothing has changed on the server, so `force` is what makes the calendar be fetched. The
    // last year stays two ahead of the clock: 2027 for 2025, 2029 for 2027.
    await update({ force: true });
    expect(lastYear()).toBe(2029);
  });

  test('an event far ahead stays as long as the server has it', async () => {
    const later = (title: string) => ['UID:maths', `SUMMARY:${title}`, 'DTSTART:20251118T090000'];
    await server.putEvent(`${work}maths.ics`, maths);
    await link();
    // The first round moves a near event from June to November, the second changes one that is far
    // ahead already. Both times the event must neither vanish nor double.
    for (const title of ['期末考试', '补考']) {
      await server.putEvent(`${work}maths.ics`, later(title));
      await update({ force: true });
      expect(titles()).toEqual([title]);
    }
    await server.ask('DELETE', `${work}maths.ics`);
    await update();
    expect(titles()).toEqual([]);
  });

  test.each<readonly [string, Manner]>([
    ['calendar-query', 503],
    ['calendar-query', 'cut'],
    ['calendar-multiget', 503],
    ['calendar-multiget', 'lost'],
  ])('after a %s that ends with %s, the rest comes the next time', async (question, manner) => {
    await server.putEvent(`${work}maths.ics`, maths);
    await server.putEvent(`${work}reading.ics`, reading);
    await link();
    await server.ask('DELETE', `${work}maths.ics`);
    await server.putEvent(`${work}trip.ics`, trip);
    // Changes can also be asked for with a sync-collection report. It is disturbed in the same
    // way, or the update could succeed without the question under test.
    server.mannerOf = ({ body }) =>
      body.includes(question) || body.includes('sync-collection') ? manner : 'pass';
    await expect(update()).rejects.toThrow();
    // Neither the deletion nor the new trip shows: what a failed run leaves behind is what was
    // there before it.
    expect(titles()).toEqual(['数学', '晨读']);
    server.mannerOf = () => 'pass';
    // Without `force`: had the failed run marked the calendar as up to date, this one would pass
    // over it.
    await update();
    expect(titles()).toEqual(['出差', '晨读']);
  });

  test('a server that cannot search lists all that it has', async () => {
    await server.putEvent(`${work}maths.ics`, maths);
    // The search alone is refused, so the event can be there only if it was asked for in another
    // way.
    server.mannerOf = ({ body }) => (body.includes('calendar-query') ? 501 : 'pass');
    await link();
    expect(titles()).toEqual(['数学']);
  });

  test('what waits to be sent is left alone', async () => {
    for (const lines of [maths, reading, trip]) {
      // The file is named after the UID: 'UID:maths' without its first four characters gives
      // maths.ics.
      await server.putEvent(`${work}${lines[0]?.slice(4)}.ics`, lines);
    }
    await link();
    const find = (title: string) => events.events.find(event => event.title === title)?.id ?? '';
    await events.saveEvent(find('数学'), event => event.copyWith({ title: '高等数学' }));
    await events.deleteEvent(find('晨读'));
    const created = new CalendarEvent({
      id: 'new',
      categoryId: work,
      title: '牙医',
      start: DateTime.wall(2025, 6, 19),
    });
    await events.addEvent(created);
    // The server has the new event, and its answer was lost.
    await server.putEvent(`${work}new.ics`, ['UID:new', 'SUMMARY:牙医', 'DTSTART:20250619T000000']);
    await server.putEvent(`${work}maths.ics`, ['UID:maths', 'SUMMARY:物理', 'DTSTART:20250618T090000']);
    // Even a forced run keeps the title set here over 物理, does not bring back the deleted 晨读, and
    // does not double 牙医, which the server holds under the UID of the local event. The second
    // round shows that the first has left nothing behind that changes this.
    for (const _ of ['once', 'again']) {
      await update({ force: true });
      expect(titles()).toEqual(['出差', '牙医', '高等数学']);
    }
  });

  test.each([
    ['the calendar', () => calendarDeleter(services).deleteCalendarCategory(work, { accountId: 'nas' })],
    ['the account', () => calendarDeleter(services).deleteAccount('nas')],
  ])('nothing comes back when %s is deleted while it is fetched', async (_, deletion) => {
    await link();
    await server.putEvent(`${work}maths.ics`, maths);
    let deleted: Promise<unknown> | undefined;
    // The deletion starts while the events are being asked for, and the answer is held back for
    // 0.1 s, so that it arrives for something that is being deleted.
    server.mannerOf = ({ body }) => {
      if (!body.includes('multiget')) return 'pass';
      deleted = deletion();
      return 'after0.1s';
    };
    await update();
    await deleted;
    expect([calendar(), events.eventsOfCategory(work)]).toEqual([null, []]);
    expect(services.get(syncMarksKey).accountSyncProgress('nas')).toBe(null);
  });

  test('an account that is changed while it is fetched is fetched as it is then', async () => {
    await link();
    const url = `${server.url}/anna`;
    // The handler replaces itself first, so the account is changed during the first request only.
    // `refreshCalendars` then finds another url stored than the one it began with and starts again
    // from the stored account, whose empty `homeSet` makes it search for the home anew.
    server.mannerOf = () => {
      server.mannerOf = () => 'pass';
      void calendars.updateAccount('nas', one => one.copyWith({ url, homeSet: '' }));
      return 'after0.1s';
    };
    await update();
    expect([account().url, account().homeSet, names()]).toEqual([url, `${server.url}/anna/`, ['work']]);
  });

  test('a calendar that the server no longer has goes with its events', async () => {
    await server.makeCalendar('/anna/old/');
    await server.putEvent('/anna/old/maths.ics', maths);
    await link();
    await server.ask('DELETE', '/anna/old/');
    // A list that breaks off must not be taken for one without the calendars behind the break:
    // only a whole answer may remove `old` and its event.
    server.mannerOf = ({ target }) => (target.startsWith('PROPFIND') ? 'cut' : 'pass');
    await expect(update()).rejects.toThrow();
    expect([names(), events.events.length]).toEqual([['old', 'work'], 1]);
    server.mannerOf = () => 'pass';
    await update();
    expect([names(), events.events.length]).toEqual([['work'], 0]);
  });

  test.each([
    [{ password: 'wrong' }, '无法获取用户身份信息（Principal）。请确认服务器地址、用户名和密码填写无误。'],
    [
      { url: 'http://127.0.0.1:1' },
      '无法获取用户身份信息（Principal）。请确认服务器地址、用户名和密码填写无误。',
    ],
    [{ url: 'http://' }, '验证异常：服务器地址格式不正确。'],
  ])('signing in with %o', async (typed, message) => {
    const given = new CalendarAccount({
      type: 'caldav',
      displayName: '家',
      url: server.url,
      ...server.user,
      ...typed,
    });
    // The rejection is caught as a value, because the text for the user is made from the error in
    // a second step.
    const failure = await sync.signIn(given).catch(error => error);
    expect(await sync.describeError('caldav', failure)).toBe(message);
  });
});
