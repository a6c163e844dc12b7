/*
 * Runs the device calendars against a real calendar server that the test starts on a session bus
 * of its own, and is left out where that server is not installed. One story goes through create,
 * read, change and remove. Its steps build on each other: each write finds what the earlier ones
 * left, so their order matters. A second, shorter test has no bus and checks how the same class
 * reports that.
 */
import { Message } from 'dbus-next';
import { expect, test, vi } from 'vitest';
import { HttpError } from '../../src/platform/http.ts';
import { CalendarDesktop } from '../../tests/servers/calendar_desktop.ts';
import { openSessionBus } from '../device/session_bus.ts';
import { DesktopCalendars } from './desktop_calendars.ts';

const isMissing = !CalendarDesktop.isInstalled;
if (isMissing) console.warn('Left out: evolution-data-server is not installed');

const eventOf = (...lines: readonly string[]) => ['BEGIN:VEVENT', ...lines, 'END:VEVENT', ''].join('\r\n');
const zone = 'TZID=Europe/Berlin';
const series = eventOf(
  'UID:a',
  'SUMMARY:晨读',
  `DTSTART;${zone}:20260301T090000`,
  'RRULE:FREQ=DAILY;COUNT=5',
);
/**
 * Shares the UID of the series. RECURRENCE-ID names the day by its first start, 09:00 on 2 March,
 * and DTSTART moves it to 11:00.
 */
const day = eventOf('UID:a', `RECURRENCE-ID;${zone}:20260302T090000`, `DTSTART;${zone}:20260302T110000`);

test.skipIf(isMissing)('a series with a changed day is written, read, changed and removed', async () => {
  await using desktop = await CalendarDesktop.start({
    work: [
      'DisplayName=工作',
      'Parent=local-stub',
      '[Calendar]',
      'BackendName=local',
      'Color=rgb(53,132,228)',
    ],
    // The server of this calendar cannot be reached.
    away: [
      ...['DisplayName=家', 'Parent=caldav-stub', '[Calendar]', 'BackendName=caldav'],
      ...['[Authentication]', 'Host=127.0.0.1', 'Port=1', '[WebDAV Backend]', 'ResourcePath=/anna/home/'],
    ],
  });
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', desktop.address);
  const calendars = new DesktopCalendars();
  expect(await calendars.areThere()).toBe(true);
  // Has to come before `list`: asking whether calendars are there must not start the server.
  expect(await programsOnBus()).not.toContain('org.gnome.evolution.dataserver.Sources5');
  const listed = await calendars.list();
  // With no security method the address begins with http, and host, port and path follow. The
  // state is null as nothing answers there, yet the calendar is still listed.
  const away = { address: 'http://127.0.0.1:1/anna/home/', state: null };
  expect(listed.find(({ id }) => id === 'away')).toMatchObject(away);
  const work = listed.find(({ name }) => name === '工作');
  // 53, 132 and 228 are 35, 84 and e4 in hexadecimal. Without a host the address is empty.
  expect(work).toMatchObject({ color: '#3584e4', address: '', state: { isWritable: true } });
  const { id = '', state } = work ?? {};

  const steps = [{ kind: 'create', text: series } as const, { kind: 'changeDay', text: day } as const];
  expect(await calendars.write(id, steps)).toBe(true);
  // The UID is there already, so the same steps are refused with false instead of an error.
  expect(await calendars.write(id, steps)).toBe(false);
  expect((await calendars.list()).find(one => one.id === id)?.state?.revision).not.toBe(state?.revision);
  const events = await calendars.readEvents(id, 'a');
  // The series and its changed day are two events, and reading without a UID finds the same two.
  expect([events.length, await calendars.readEvents(id)]).toEqual([2, events]);

  const later = { kind: 'change', text: series.replace('晨读', '晚读') } as const;
  const seen = { uid: 'a', events };
  expect(await calendars.write(id, [later], seen)).toBe(true);
  // `seen` holds the events from before the first change. They no longer match what is stored, so
  // the second write is turned down.
  expect(await calendars.write(id, [later], seen)).toBe(false);
  expect((await calendars.readEvents(id)).join('')).toMatch(/晚读[\s\S]*RECURRENCE-ID/);
  // Takes out the changed day alone; the next line still finds the series. An empty `day` then
  // removes all of it.
  await calendars.write(id, [{ kind: 'remove', uid: 'a', day: '20260302T090000' }]);
  expect(await calendars.readEvents(id, 'a')).toHaveLength(1);
  await calendars.write(id, [{ kind: 'remove', uid: 'a', day: '' }]);
  expect(await calendars.readEvents(id, 'a')).toEqual([]);
  expect(await calendars.readTimeZone(id, 'Nowhere')).toBe(null);
  await expect(calendars.readEvents('birthdays2')).rejects.toThrow('No such source');
});

async function programsOnBus(): Promise<unknown> {
  const session = await openSessionBus();
  const [destination, path] = ['org.freedesktop.DBus', '/org/freedesktop/DBus'];
  // The bus answers this itself, so the question starts no program.
  const question = new Message({ destination, path, interface: destination, member: 'ListNames' });
  const answer = await session?.call(question).finally(() => session.disconnect());
  return answer?.body[0];
}

test('without a desktop there are none', async () => {
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', '');
  // `areThere` turns the failure into false, while `list` passes it on.
  expect(await new DesktopCalendars().areThere()).toBe(false);
  await expect(new DesktopCalendars().list()).rejects.toThrow(HttpError);
});
