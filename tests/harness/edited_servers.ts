import { TestCalendars } from '../../host/testing/test_calendars.ts';
import { systemAccount } from '../../src/accounts/device/system_account.ts';
import { readGoogleEvents } from '../../src/accounts/google/event_from_google.ts';
import { eventFromGraph } from '../../src/accounts/outlook/graph_event.ts';
import { DateTime } from '../../src/base/time/date_time.ts';
import { CalendarAccount } from '../../src/events/calendars/calendar_account.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { parseIcsText } from '../../src/exchange/ics/read/read_ics.ts';
import { CalDavServer } from '../servers/caldav_server.ts';
import type { GoogleEvent } from '../servers/google_events.ts';
import { GoogleServer } from '../servers/google_server.ts';
import { GraphServer } from '../servers/graph_server.ts';
import type { EditedServer } from './edit_calendar.ts';

const timeZone = 'Asia/Shanghai';
/**
 * The keys are the values that makeEvent takes as repeats. Event 1 repeated daily runs from 21 to
 * 29 June, while the weekly rule has no end.
 */
const rules = { daily: 'RRULE:FREQ=DAILY;COUNT=9', weekly: 'RRULE:FREQ=WEEKLY' };

/** How each server is started, by the type of its accounts. */
export const editedServers = {
  caldav: startCalDav,
  google: startGoogle,
  outlook: startOutlook,
  system: startDesktop,
};

/**
 * Marks are whole lines of iCalendar text here, so finding one again is a search for that line.
 */
async function startCalDav(): Promise<EditedServer> {
  const server = await CalDavServer.start();
  const calendars = ['/anna/work/', '/anna/home/'];
  for (const path of calendars) await server.makeCalendar(path);
  const written = new Set<string>();
  return {
    calendars,
    splitsSeries: true,
    // Only passes the function on, so a test can change the manner while the server runs.
    set mannerOf(manner: EditedServer['mannerOf']) {
      server.mannerOf = manner;
    },
    newAccount: () =>
      new CalendarAccount({ type: 'caldav', displayName: '家', url: server.url, ...server.user }),
    // The number becomes the last digit of the date, so it must be a single digit: 3 gives
    // 20250623. The guest counts as written from the start, so an edit that drops the guest shows
    // up as lost.
    async makeEvent(number, repeats) {
      const guest = `ATTENDEE:mailto:${number}@example.com`;
      written.add(guest);
      await server.putEvent(`${calendars[0]}${number}.ics`, [
        `UID:${number}`,
        `SUMMARY:${number}`,
        `DTSTART;TZID=${timeZone}:2025062${number}T090000`,
        'DURATION:PT1H',
        guest,
        ...(repeats ? [rules[repeats]] : []),
      ]);
    },
    // Tries both calendars, since the event may have been moved out of the first one. The line
    // goes after the first BEGIN:VEVENT of the file only.
    async addTo(number, added) {
      const line = `COMMENT:${added}`;
      for (const folder of calendars) {
        const isAdded = await server.editEvent(`${folder}${number}.ics`, text =>
          text.replace('BEGIN:VEVENT', `BEGIN:VEVENT\r\n${line}`),
        );
        // Recorded only after a successful edit; otherwise read would report a line as lost that
        // was never there.
        if (isAdded) written.add(line);
      }
    },
    async read() {
      const texts = await Promise.all(calendars.map(path => server.textOf(path)));
      const events = texts.flatMap((one, at) => parseIcsText(one, { categoryId: calendars[at] }).events);
      // The recurrence id is part of the name, so a day changed alone does not count as a copy of
      // its series. The same event in both calendars does.
      const names = events.map(({ icsUid, recurrenceId }) => `${icsUid} ${recurrenceId}`);
      const text = texts.join('');
      // In twice, each copy after the first is listed: 1, 2, 1 gives one 1. A written line may
      // stand in either calendar, but must be unchanged up to its line break, so "COMMENT:a" is
      // not found in "COMMENT:ab".
      return {
        events,
        strays: straysIn(text),
        twice: names.filter((name, at) => names.indexOf(name) !== at),
        lost: [...written].filter(line => !text.includes(`${line}\r\n`)),
      };
    },
    [Symbol.asyncDispose]: () => server[Symbol.asyncDispose](),
  };
}

/**
 * Marks are private extended properties here, with the mark as the key. This is the one starter
 * that does not set splitsSeries.
 */
async function startGoogle(): Promise<EditedServer> {
  const server = await GoogleServer.start();
  // The order matters: calendars is mapped from this list, and read pairs the two by index.
  const ids = [server.user, 'home'];
  server.makeCalendar('home');
  const calendars = ids.map(id => `google:${encodeURIComponent(id)}`);
  const written = new Set<string>();
  // Falls back to an empty object, so callers can spread it or list its keys when an event has no
  // notes.
  const notesOf = ({ extendedProperties }: GoogleEvent): object =>
    (extendedProperties as { readonly private?: object } | undefined)?.private ?? {};
  const moment = (day: number, hour: string) => ({ dateTime: `2025-06-2${day}T${hour}:00:00`, timeZone });
  return {
    addresses: server.addresses,
    calendars,
    set mannerOf(manner: EditedServer['mannerOf']) {
      server.mannerOf = manner;
    },
    newAccount: () => {
      const email = server.user;
      return new CalendarAccount({ type: 'google', displayName: 'Google', email, ...server.giveTokens() });
    },
    async makeEvent(number, repeats) {
      server.put({
        id: `event${number}`,
        summary: `${number}`,
        start: moment(number, '09'),
        end: moment(number, '10'),
        ...(repeats && { recurrence: [rules[repeats]] }),
      });
    },
    async addTo(number, added) {
      const id = `event${number}`;
      for (const calendar of ids) {
        const event = server.list(calendar).find(one => one.id === id);
        if (!event) continue;
        written.add(added);
        // The notes that are there are spread first, so that earlier marks stay beside the new
        // one.
        server.put({ id, extendedProperties: { private: { ...notesOf(event), [added]: 'yes' } } }, calendar);
      }
    },
    // The day given as today is fixed, so the result does not depend on when the test runs.
    async read() {
      const read = (id: string, at: number) =>
        readGoogleEvents(server.all(id), {
          categoryId: calendars[at] ?? '',
          today: DateTime.wall(2025, 6, 20),
        });
      const there = ids.flatMap(id => server.list(id));
      // A day that was changed alone may be called as its series.
      const whole = there.filter(({ recurringEventId }) => !recurringEventId);
      // Only titles such as "3" or "new 3" count, and these two are different names. Other titles
      // are left out of the search for copies.
      const names = whole.flatMap(({ summary }) => /^(?:new )?\d+$/.exec(summary ?? '') ?? []);
      const kept = new Set(there.flatMap(event => Object.keys(notesOf(event))));
      return {
        events: (await Promise.all(ids.map(read))).flat(),
        twice: names.filter((name, at) => names.indexOf(name) !== at),
        lost: [...written].filter(text => !kept.has(text)),
      };
    },
    [Symbol.asyncDispose]: () => server[Symbol.asyncDispose](),
  };
}

/**
 * The server gives out the ids, so ids maps the number of an event to its id, and makeEvent must
 * come before addTo.
 */
async function startOutlook(): Promise<EditedServer> {
  const server = await GraphServer.start();
  const ids: string[] = [];
  const written = new Map<string, readonly string[]>();
  return {
    addresses: server.addresses,
    calendars: ['work'],
    splitsSeries: true,
    set mannerOf(manner: EditedServer['mannerOf']) {
      server.mannerOf = manner;
    },
    newAccount: () =>
      new CalendarAccount({ type: 'outlook', displayName: 'Outlook', ...server.giveTokens() }),
    // Both kinds of series end after nine times here. The weekly pattern names Saturday, which 21
    // June 2025 is, so event 1 starts on a day of its own pattern.
    async makeEvent(number, repeats) {
      const day = `2025-06-2${number}`;
      const range = { type: 'numbered', startDate: day, numberOfOccurrences: 9 };
      ids[number] = server.put({
        subject: `${number}`,
        start: { dateTime: `${day}T09:00:00`, timeZone },
        end: { dateTime: `${day}T10:00:00`, timeZone },
        categories: [],
        ...(repeats && {
          recurrence: { pattern: { type: repeats, interval: 1, daysOfWeek: ['saturday'] }, range },
        }),
      });
    },
    // Sends the whole list of categories, not just the new one: after "a", adding "b" sends both.
    // Without the earlier ones, this change itself would drop them.
    async addTo(number, added) {
      const id = ids[number] ?? '';
      const categories = [...(written.get(id) ?? []), added];
      written.set(id, categories);
      server.change(id, { categories });
    },
    async read() {
      const there = server.list();
      const whole = there.filter(({ seriesMasterId }) => !seriesMasterId);
      const names = whole.flatMap(({ subject }) => /^(?:new )?\d+$/.exec(String(subject)) ?? []);
      // A mark counts as kept on whichever event it stands, also on a single day of a series.
      const kept = there.flatMap(({ categories }) => categories as readonly string[]);
      return {
        events: there.flatMap(
          event => eventFromGraph(new CalendarEvent({ categoryId: 'work' }), event) ?? [],
        ),
        twice: names.filter((name, at) => names.indexOf(name) !== at),
        lost: [...written.values()].flat().filter(text => !kept.includes(text)),
      };
    },
    [Symbol.asyncDispose]: () => server[Symbol.asyncDispose](),
  };
}

/**
 * Works on calendars of the device instead of a server. Every call of newAccount gives the same
 * account.
 */
async function startDesktop(): Promise<EditedServer> {
  const deviceCalendars = new TestCalendars();
  deviceCalendars.make('work');
  const written: string[] = [];
  const uidOf = (number: number) => `UID:event${number}`;
  return {
    deviceCalendars,
    calendars: ['work'],
    splitsSeries: true,
    // Nothing gets lost on the way, but a program may end amid its steps.
    set mannerOf(manner: EditedServer['mannerOf']) {
      // The manner is asked anew at each call, not once when it is set. All manners but "lost" let
      // the step pass.
      deviceCalendars.mannerOf = () => (manner() === 'lost' ? 'broken' : 'pass');
    },
    newAccount: () => systemAccount,
    async makeEvent(number, repeats) {
      deviceCalendars.put(
        'work',
        uidOf(number),
        `SUMMARY:${number}`,
        `DTSTART;TZID=${timeZone}:2025062${number}T090000`,
        'DURATION:PT1H',
        ...(repeats ? [rules[repeats]] : []),
      );
    },
    async addTo(number, added) {
      // The line break after the UID keeps event1 from matching event10. A day changed alone has
      // the same UID, so it is told apart by its RECURRENCE-ID.
      const isSeries = (text: string) =>
        text.includes(`${uidOf(number)}\r\n`) && !text.includes('RECURRENCE-ID');
      const event = deviceCalendars.textsOf('work').find(isSeries);
      if (!event) return;
      const line = `COMMENT:${added}`;
      written.push(line);
      // The text ends with a line break, so splitting leaves an empty last part. The slice drops
      // BEGIN:VEVENT, END:VEVENT and that part, as put takes only the lines between.
      deviceCalendars.put('work', line, ...event.split('\r\n').slice(1, -2));
    },
    async read() {
      const text = deviceCalendars.textsOf('work').join('');
      // The texts are bare events, and the parser gets them inside a calendar.
      const { events } = parseIcsText(`BEGIN:VCALENDAR\r\n${text}END:VCALENDAR`, { categoryId: 'work' });
      const names = events.map(({ icsUid, recurrenceId }) => `${icsUid} ${recurrenceId}`);
      return {
        events,
        strays: straysIn(text),
        twice: names.filter((name, at) => names.indexOf(name) !== at),
        lost: written.filter(line => !text.includes(`${line}\r\n`)),
      };
    },
    async [Symbol.asyncDispose]() {},
  };
}

/**
 * Days that a series leaves out, or that were changed alone, and that are named by another hour than the series has.
 */
function straysIn(text: string): readonly string[] {
  // Joins folded lines first, since a long list of dates may go on in the next line. The part
  // before the first event is dropped.
  const events = text
    .replaceAll(/\r\n[ \t]/g, '')
    .split('BEGIN:VEVENT')
    .slice(1);
  // Skips parameters such as TZID and takes the value at the end of the line, or an empty text if
  // the property is absent.
  const valueIn = (event: string, name: string) =>
    new RegExp(`^${name}[;:].*?:?([\\dTZ,]+)\\r$`, 'm').exec(event)?.[1] ?? '';
  // Cuts off the eight digits of the date: 20250621T090000 leaves T090000. Hours are compared as
  // text, including a final Z.
  const hourOf = (value: string) => value.slice(8);
  return events.flatMap(event => {
    const uid = /^UID:(.*)\r$/m.exec(event)?.[1];
    // Without a series of the same UID there is no hour to compare with, and the event yields
    // nothing. With a series at T090000, an EXDATE of 20250623T100000 is reported.
    const series = events.find(one => one.includes(`UID:${uid}\r`) && /^RRULE/m.test(one));
    const hour = series && hourOf(valueIn(series, 'DTSTART'));
    const named = ['EXDATE', 'RECURRENCE-ID'].flatMap(name =>
      valueIn(event, name).split(',').filter(Boolean),
    );
    return hour === undefined
      ? []
      : named.filter(value => hourOf(value) !== hour).map(value => `stray ${uid} ${value}`);
  });
}
