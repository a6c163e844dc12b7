import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { Deadline, deadlyDevice } from '../../../tests/harness/deadly_device.ts';
import { CalDavServer } from '../../../tests/servers/caldav_server.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { parseIcsText } from '../../exchange/ics/read/read_ics.ts';
import type { Device } from '../../platform/device.ts';
import { CalDavHttp } from '../caldav/caldav_http.ts';
import { accountSyncKey } from '../sync/account_sync.ts';
import { CalDavSide } from './caldav_side.ts';
import { EventTransfer } from './event_transfer.ts';

const isMissing = !CalDavServer.isInstalled;
if (isMissing) console.warn('Left out: radicale is not installed');

const own = 'default_category_work';
const work = '/anna/work/';
const club = '/anna/club/';

/** Mondays at nine; the second one is cancelled, the third one is on Tuesday. */
const weekly = [
  [
    'UID:series',
    'SUMMARY:例会',
    'CATEGORIES:工作',
    'DTSTART;TZID=Asia/Shanghai:20250623T090000',
    'DURATION:PT1H',
    'RRULE:FREQ=WEEKLY;COUNT=6',
    'EXDATE;TZID=Asia/Shanghai:20250630T090000',
  ],
  [
    'UID:series',
    'SUMMARY:例会',
    'RECURRENCE-ID;TZID=Asia/Shanghai:20250707T090000',
    'DTSTART;TZID=Asia/Shanghai:20250708T090000',
    'DURATION:PT1H',
  ],
];

describe.skipIf(isMissing)('moves between accounts', () => {
  /** Each has one calendar. */
  let servers: Readonly<Record<string, CalDavServer>>;
  let device: TestDevice;
  let services: Services;
  let transfer: EventTransfer;

  beforeAll(async () => {
    servers = { [work]: await CalDavServer.start(), [club]: await CalDavServer.start() };
  });
  afterAll(async () => {
    for (const server of Object.values(servers)) await server[Symbol.asyncDispose]();
  });
  beforeEach(async () => {
    for (const level of ['info', 'warn', 'error'] as const)
      vi.spyOn(console, level).mockImplementation(() => {});
    device = await createTestDevice();
    await clear();
  });
  afterEach(async () => {
    await device.dispose();
  });

  async function start(on: Device = device): Promise<void> {
    services = await startServices(on);
    transfer = new EventTransfer(services);
    const http = new CalDavHttp(on.http);
    transfer.addProvider('caldav', async needs => new CalDavSide(http, on.clock, needs));
  }

  async function clear(): Promise<void> {
    for (const [path, server] of Object.entries(servers)) {
      await server.clear().catch(() => {});
      await server.makeCalendar(path);
    }
  }

  async function link(): Promise<void> {
    const calendars = services.get(calendarAccountManagerKey);
    for (const [path, { url, user }] of Object.entries(servers)) {
      await calendars.addAccount(
        new CalendarAccount({ id: path, type: 'caldav', displayName: path, url, ...user }),
      );
    }
    await update();
  }

  async function update(): Promise<void> {
    for (const path of Object.keys(servers)) {
      const account = services.get(calendarAccountManagerKey).findAccount(path);
      if (account) await services.get(accountSyncKey).syncAccountOnce(account, { force: true });
    }
  }

  const eventsNow = () => services.get(eventManagerKey).events.filter(({ title }) => title === '例会');
  const series = () =>
    eventsNow().find(({ recurrenceId, icsUid }) => recurrenceId === '' && !icsUid.includes('_'));
  const there = async (path: string) =>
    parseIcsText((await servers[path]?.textOf(path)) ?? '').events.map(({ start }) => start?.formatDateKey());

  test('a series goes with its cancelled and its changed days, and all its lines', async () => {
    await servers[work]?.putEvent(`${work}series.ics`, ...weekly);
    await start();
    await link();
    const event = series();
    if (!event) throw new Error('Not fetched');
    await transfer.transferEvent(event, event.copyWith({ categoryId: club, title: '例会' }));
    expect(await there(work)).toEqual([]);
    expect(await there(club)).toEqual(['2025-06-23', '2025-07-08']);
    expect(await servers[club]?.textOf(club)).toContain('CATEGORIES:工作');
    const moved = eventsNow();
    expect(moved.map(({ categoryId }) => categoryId)).toEqual([club, club]);
    await update();
    expect(eventsNow().map(({ id }) => id)).toEqual(moved.map(({ id }) => id));
  });

  const single = [
    ['UID:series', 'SUMMARY:例会', 'DTSTART;TZID=Asia/Shanghai:20250623T090000', 'DURATION:PT1H'],
  ];

  async function fill(from: string, events: readonly (readonly string[])[]): Promise<void> {
    await servers[work]?.putEvent(`${work}series.ics`, ...events);
    await start();
    await link();
    if (from !== own) return;
    // The same, as the app's own calendar has it.
    const event = series();
    if (event) await transfer.transferEvent(event, event.copyWith({ categoryId: own }));
  }

  const days = { single: ['2025-06-23'], series: ['2025-06-23', '2025-07-08'] };

  test.each([
    [own, club, 'single'],
    [own, club, 'series'],
    [work, own, 'series'],
    [work, club, 'single'],
    [work, club, 'series'],
  ] as const)(
    'killed at any wait, there is one in the end: %s to %s, %s',
    async (from, to, kind) => {
      let last = 0;
      for (let isOver = false; !isOver; last++) {
        await clear();
        await device.dispose();
        device = await createTestDevice();
        await fill(from, kind === 'single' ? single : weekly);
        const expected = eventsNow()
          .map(({ start }) => start?.formatDateKey())
          .sort();
        expect(expected).toEqual(days[kind]);

        device = await device.reopen();
        const deadline = new Deadline(last);
        await start(deadlyDevice(device, deadline));
        const event = series();
        if (!event) throw new Error('Not there');
        const edited = event.copyWith({ categoryId: to });
        deadline.start();
        const moved = transfer.transferEvent(event, edited).then(() => true);
        isOver = (await Promise.race([moved, deadline.dead])) === true;

        device = await device.reopen();
        await start();
        expect(eventsNow().length, `at wait ${last}`).toBeGreaterThan(0);
        await transfer.resumeTransfers();
        const left = eventsNow().find(({ id }) => id === event.id);
        if (left) await transfer.transferEvent(left, left.copyWith({ categoryId: to }), { resume: true });
        await update();
        const where = eventsNow().map(({ categoryId, start }) => `${categoryId} ${start?.formatDateKey()}`);
        expect(where.sort(), `at wait ${last}`).toEqual(days[kind].map(day => `${to} ${day}`));
        for (const path of [work, club]) {
          expect((await there(path)).sort(), `${path} at wait ${last}`).toEqual(
            path === to ? days[kind] : [],
          );
        }
      }
      process.stdout.write(`${from} to ${to}, ${kind}: ${last} waits\n`);
    },
    600_000,
  );
});
