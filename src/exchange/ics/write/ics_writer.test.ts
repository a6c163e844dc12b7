import ICAL from 'ical.js';
import { expect, test } from 'vitest';
import { ManualClock } from '../../../../host/testing/manual_clock.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { deviceTimeZone } from '../../../base/time/device_zone.ts';
import { RecurrenceRule } from '../../../calendar_core/recurrence/recurrence_rule.ts';
import {
  endTimezoneOf,
  pickEndTimezoneDefinition,
} from '../../../calendar_core/recurrence/repeating_item.ts';
import { zonedWallTimeToUtc } from '../../../calendar_core/time/zone_conversion.ts';
import { CalendarAccount } from '../../../events/calendars/calendar_account.ts';
import { CalendarEvent, type EventFields } from '../../../events/model/calendar_event.ts';
import { seriesUidOf } from '../../../events/series/detached_exceptions.ts';
import { at, seriesContext } from '../../../events/series/fixtures/series.ts';
import { parseIcsText } from '../read/read_ics.ts';
import { generatedEvents } from './fixtures/generated_events.ts';
import { IcsWriter } from './ics_writer.ts';

const writer = new IcsWriter(new ManualClock(Date.UTC(2026, 0, 5)));
const { expander } = seriesContext;
const horizon = DateTime.wall(2030);
const generated = generatedEvents(500);
const generatedText = writer.writeCalendarOfEvents(generated);

/** The first days on which an event takes place, as moments where it has a zone. */
function occurrencesOf(event: CalendarEvent): readonly string[] {
  const { start, startTimezone, startTimezoneDefinition } = event;
  if (!start) return [];
  return [start, ...expander.expandOccurrences(event, start, horizon)]
    .slice(0, 50)
    .filter(date => !expander.isSkippedOccurrenceDate(event, date))
    .map(date => momentText(event, date, startTimezone, startTimezoneDefinition));
}

function momentText(
  { allDay }: CalendarEvent,
  time: DateTime,
  zone: string | null,
  definition: string | null,
): string {
  if (allDay) return time.formatDateKey();
  return (zone ? zonedWallTimeToUtc(time, zone, definition) : time).toIso().replace('.000', '');
}

function event(fields: Partial<EventFields>): CalendarEvent {
  return new CalendarEvent({
    id: '1',
    start: at('2026-03-02T09:00'),
    end: at('2026-03-02T10:00'),
    ...fields,
  });
}

/** The lines of a file without its head, and without what they begin with in every event. */
function linesOf(text: string): readonly string[] {
  const lines = text.split('\r\n').slice(4, -2);
  return lines.filter(line => !/^(BEGIN:VEVENT|DTSTAMP:20260105T000000Z|END:VEVENT)$/.test(line));
}

test.each<[string, Partial<EventFields>, readonly string[]]>([
  [
    'texts stay one line each',
    {
      icsUid: 'a\r\nSUMMARY:b',
      title: 'A;B,C\\n',
      description: '一\r\n二\rEND:VEVENT\n\t三\u0000',
      location: '三号楼',
    },
    [
      'UID:aSUMMARY:b',
      'ORGANIZER:mailto:me@example.com',
      'DTSTART:20260302T090000',
      'DTEND:20260302T100000',
      String.raw`SUMMARY:A\;B\,C\\n`,
      String.raw`DESCRIPTION:一\n二\nEND:VEVENT\n${'\t'}三`,
      'LOCATION:三号楼',
    ],
  ],
  [
    'a day on which clocks change',
    { allDay: true, start: at('2024-03-10'), end: at('2024-03-10'), startTimezone: 'America/New_York' },
    [
      'UID:1',
      'ORGANIZER:mailto:me@example.com',
      'DTSTART;VALUE=DATE:20240310',
      'DTEND;VALUE=DATE:20240311',
      'SUMMARY:',
    ],
  ],
  [
    'from one zone to another',
    { startTimezone: 'GMT', endTimezone: '机场 "T2"' },
    [
      'UID:1',
      'ORGANIZER:mailto:me@example.com',
      'DTSTART:20260302T090000Z',
      `DTEND;TZID="机场 ^'T2^'":20260302T100000`,
      'SUMMARY:',
    ],
  ],
])('%s', (_, fields, lines) => {
  expect(linesOf(writer.writeCalendar(event(fields), { organizer: 'me@example\r\n.com' }))).toEqual(lines);
});

test('events without a start have no place in a file', () => {
  const undated = event({ start: null, end: null });
  expect(() => writer.writeCalendar(undated)).toThrow('without a start');
  expect(writer.writeCalendarOfEvents([undated])).not.toContain('VEVENT');
});

test('a series leaves with its cancelled and its changed days', () => {
  const series = event({
    icsUid: 'series',
    title: '例会',
    startTimezone: 'UTC+08:00',
    recurrence: new RecurrenceRule({ frequency: 'weekly' }),
    // A day may have been excluded without its time.
    exDates: [at('2026-03-09'), at('2026-03-16T09:00')],
  });
  const changed = event({
    ...{
      icsUid: 'series_EXCLUDE_DATE_20260316',
      recurrenceId: '20260316',
      recurrenceIdDate: at('2026-03-16'),
    },
    title: '团建',
    ...{ allDay: true, start: at('2026-03-17'), end: at('2026-03-18') },
  });
  const copy = event({ id: 'copy', icsUid: 'series', title: '复制的' });
  const alone = event({ icsUid: 'other', recurrenceId: '20260305', recurrenceIdDate: at('2026-03-05') });
  const text = writer.writeCalendarOfEvents([changed, series, copy, alone], { name: '工作, 上海' });
  expect(linesOf(text)).toEqual([
    String.raw`X-WR-CALNAME:工作\, 上海`,
    `X-WR-TIMEZONE:${deviceTimeZone().name}`,
    'BEGIN:VTIMEZONE',
    'TZID:UTC+08:00',
    'BEGIN:STANDARD',
    'DTSTART:16010101T000000',
    'TZOFFSETFROM:+0800',
    'TZOFFSETTO:+0800',
    'END:STANDARD',
    'END:VTIMEZONE',
    'UID:series',
    'RECURRENCE-ID;TZID="UTC+08:00":20260316T090000',
    'DTSTART;VALUE=DATE:20260317',
    'DTEND;VALUE=DATE:20260319',
    'SUMMARY:团建',
    'UID:series',
    'DTSTART;TZID="UTC+08:00":20260302T090000',
    'DTEND;TZID="UTC+08:00":20260302T100000',
    'SUMMARY:例会',
    'RRULE:FREQ=WEEKLY',
    'EXDATE;TZID="UTC+08:00":20260309T090000',
    'UID:copy',
    'DTSTART:20260302T090000',
    'DTEND:20260302T100000',
    'SUMMARY:复制的',
    'UID:other_EXCLUDE_DATE_20260305',
    'DTSTART:20260302T090000',
    'DTEND:20260302T100000',
    'SUMMARY:',
  ]);
});

test('what was added to a series beside one of its days leaves with that day', () => {
  const rule = 'DTSTART:20260302T090000\r\nRRULE:FREQ=DAILY;COUNT=2\r\nRDATE:20260303T150000';
  const text = `BEGIN:VCALENDAR\r\nBEGIN:VEVENT\r\nUID:a\r\nSUMMARY:吃药\r\n${rule}\r\nEND:VEVENT\r\nEND:VCALENDAR`;
  const { events } = parseIcsText(text);
  const again = parseIcsText(writer.writeCalendarOfEvents(events)).events;
  expect(again.flatMap(occurrencesOf)).toEqual(events.flatMap(occurrencesOf));
});

test('events on a server of DingTalk name no organizer', () => {
  const account = new CalendarAccount({ type: 'caldav', displayName: '', email: 'me@example.com' });
  const organizerAt = (url: string) =>
    /ORGANIZER.*/.exec(writer.writeCalendarForAccount(event({}), account.copyWith({ url })))?.[0];
  expect(organizerAt('https://dav.example.com/dingtalk.com')).toBe('ORGANIZER:mailto:me@example.com');
  expect(organizerAt('https://calendar.dingtalk.com/dav')).toBeUndefined();
});

test('500 events come back as they were', () => {
  const contentOf = (event: CalendarEvent) => ({
    title: event.title,
    description: event.description ?? '',
    location: event.location ?? '',
    reminders: event.reminders,
    end: event.end && momentText(event, event.end, endTimezoneOf(event), pickEndTimezoneDefinition(event)),
    occurrences: occurrencesOf(event),
  });
  const read = parseIcsText(generatedText).events;
  expect(read.map(contentOf)).toEqual(generated.map(contentOf));
  expect(writer.writeCalendarOfEvents(read)).toBe(generatedText);
});

test('another program reads the same titles and times', () => {
  const calendar = new ICAL.Component(ICAL.parse(generatedText));
  const read = calendar
    .getAllSubcomponents('vevent')
    .map(component => new ICAL.Event(component, { exceptions: [] }));
  expect(read.map(({ summary }) => summary)).toEqual(generated.map(({ title }) => title));

  const firstOf = (times: readonly string[]) => [...times].sort().slice(0, 40);
  for (const series of read.filter(event => !event.isRecurrenceException())) {
    const changed = read.filter(event => event.uid === series.uid && event !== series);
    const own = generated.filter(event => series.uid === (seriesUidOf(event) || event.id));
    if (own.some(countsFromEndOfMonths)) continue;
    expect(firstOf(timesOf(series, changed)), series.uid).toEqual(firstOf(own.flatMap(occurrencesOf)));
  }
});

/** ical.js takes such days from another month of the year. */
function countsFromEndOfMonths({ recurrence }: CalendarEvent): boolean {
  const { frequency, monthlyType } = recurrence ?? {};
  return (
    frequency === 'yearly' && monthlyType?.type === 'MonthlyDay' && monthlyType.days.some(day => day < 0)
  );
}

function timesOf(series: ICAL.Event, changed: readonly ICAL.Event[]): readonly string[] {
  const textOf = (time: ICAL.Time) =>
    time.isDate || time.zone === ICAL.Timezone.localTimezone
      ? time.toString()
      : new Date(time.toUnixTime() * 1000).toISOString().replace('.000', '');
  if (!series.isRecurring()) return [textOf(series.startDate)];
  for (const event of changed) series.relateException(event);
  const times: string[] = [];
  const days = series.iterator();
  for (let day = days.next(); day && day.year < horizon.year && times.length < 50; day = days.next()) {
    times.push(textOf(series.getOccurrenceDetails(day).startDate));
  }
  return times;
}
