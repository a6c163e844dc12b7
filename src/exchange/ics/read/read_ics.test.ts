import { expect, test } from 'vitest';
import { setDeviceTimeZone } from '../../../base/time/device_zone.ts';
import { utcRules } from '../../../base/time/zone_rules.ts';
import { findZone } from '../../../calendar_core/time/zone_database.ts';
import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { occurrencesOf } from '../../../events/range/occurrences.ts';
import { seriesContext } from '../../../events/series/fixtures/series.ts';
import { parseIcsText } from './read_ics.ts';
import { parseIcsBytesInBackground } from './read_in_background.ts';

const { expander } = seriesContext;

/** Each group of lines is an event called x. */
function fileOf(...events: readonly (readonly string[])[]): string {
  const lines = events.flatMap(event => ['BEGIN:VEVENT', 'SUMMARY:x', ...event, 'END:VEVENT']);
  return ['BEGIN:VCALENDAR', ...lines, 'END:VCALENDAR'].join('\r\n');
}

function timesOf({ start, startTimezone, end, endTimezone }: CalendarEvent): string {
  const time = (value: typeof start) => value?.toIso().slice(0, 16);
  return `${time(start)} ${startTimezone}, ${time(end)} ${endTimezone}`;
}

test.each([
  [
    'DTSTART;TZID=Europe/Berlin:20240105T090000',
    'DTEND:20240105T100000',
    '09:00 Europe/Berlin, 10:00 Europe/Berlin',
  ],
  ['DTSTART:20240105T080000Z', 'DTEND;TZID=Asia/Tokyo:20240105T180000', '08:00 UTC, 18:00 Asia/Tokyo'],
  [
    'DTSTART;TZID=Europe/Berlin:20240105T090000',
    'DTEND:20240105T090000Z',
    '09:00 Europe/Berlin, 10:00 Europe/Berlin',
  ],
  ['DTSTART:20240105T090000', 'DTEND:20240105T235900Z', '09:00 null, 23:59 UTC'],
  [
    'DTSTART;TZID=GMT+08:00:20240105T090000',
    'DTEND;TZID=GMT+08:00:20240105T100000',
    '09:00 UTC+08:00, 10:00 UTC+08:00',
  ],
  ['DTSTART;TZID=Asia/Tokyo:20240105T090000', 'DTEND:20231230T100000Z', '09:00 Asia/Tokyo, 09:00 Asia/Tokyo'],
  ['DTSTART;TZID="UTC+8":20240105T090000', 'DURATION:PT1H30M', '09:00 UTC+08:00, 10:30 UTC+08:00'],
  ['DTSTART:20240105T090000', 'DTEND:later', '09:00 null, 09:00 null'],
])('%s with %s', (start, end, times) => {
  const [event] = parseIcsText(fileOf([start, end])).events;
  expect(event && timesOf(event).replaceAll('2024-01-05T', '')).toBe(times);
});

test.each([
  ['DTSTART;VALUE=DATE:20240309', 'DTEND;VALUE=DATE:20240311', '2024-03-09', '2024-03-10'],
  ['DTSTART;VALUE=DATE:20241103', 'DTEND;VALUE=DATE:20241104', '2024-11-03', '2024-11-03'],
  ['DTSTART:20241103', 'DTEND:20241103', '2024-11-03', '2024-11-03'],
  ['DTSTART;VALUE=DATE:20241102', 'DURATION:P3D', '2024-11-02', '2024-11-04'],
])('%s with %s lasts whole days, also where clocks change', (first, end, start, last) => {
  setDeviceTimeZone(findZone('America/New_York') ?? utcRules);
  const [event] = parseIcsText(fileOf([first, end])).events;
  expect(event).toMatchObject({ allDay: true });
  expect([event?.start, event?.end].map(day => day?.toIso())).toEqual(
    [start, last].map(day => `${day}T00:00:00.000`),
  );
});

test('an event without a title counts when it says anything else, and links and guests join its text', () => {
  const texts = [
    ['SUMMARY:', 'LOCATION:教一101', 'DESCRIPTION:带电脑', 'ATTACH:https://x.cn/a.pdf', 'ATTACH:CID:1'],
    ['SUMMARY: ', 'LOCATION:'],
    [
      ...['SUMMARY:周会', 'DESCRIPTION:<b>议程</b><br>见附件', 'URL;VALUE=URI:https://meet.cn/1'],
      ...['ATTENDEE;CN="王磊";ROLE=CHAIR:mailto:a@x.cn', 'ATTENDEE:mailto:b@x.cn'],
    ],
  ];
  const { events } = parseIcsText(
    texts.map(lines => ['BEGIN:VEVENT', 'DTSTART:20240105', ...lines, 'END:VEVENT'].join('\n')).join('\n'),
  );
  expect(events.map(({ title, location, description }) => [title, location, description])).toEqual([
    ['', '教一101', '带电脑\nhttps://x.cn/a.pdf'],
    ['周会', '', '议程\n见附件\nhttps://meet.cn/1\n参加者：王磊、b@x.cn'],
  ]);
});

test('a changed or cancelled day takes its own day out of the series, whatever else is broken', () => {
  const series = ['UID;X="a:b":1', 'DTSTART;TZID=Asia/Shanghai:20240101T073000', 'RRULE:FREQ=DAILY;COUNT=9'];
  const { events } = parseIcsText(
    fileOf(
      [
        'UID:1',
        'RECURRENCE-ID:20240102T233000Z',
        'STATUS:MAYBE',
        'DTSTART;TZID=Asia/Shanghai:20240103T200000',
        'RRULE:FREQ=DAILY;COUNT=9',
      ],
      [...series, 'EXDATE;VALUE=DATE:20240105', 'STATUS:'],
      ['UID:1', 'RECURRENCE-ID;VALUE=DATE:20240107', 'STATUS:CANCELLED', 'DTSTART:never'],
      ['UID:2', 'DTSTART:never', 'no property', 'BEGIN:VTODO'],
    ).replace('END:VCALENDAR', ''),
  );
  expect(events.map(event => [event.recurrenceId, timesOf(event), event.recurrence?.frequency])).toEqual([
    ['20240102T233000Z', '2024-01-03T20:00 Asia/Shanghai, 2024-01-03T20:00 Asia/Shanghai', undefined],
    ['', '2024-01-01T07:30 Asia/Shanghai, 2024-01-01T07:30 Asia/Shanghai', 'daily'],
  ]);
  expect(events[1]?.exDates?.map(date => date.toIso().slice(0, 16))).toEqual([
    '2024-01-05T07:30',
    '2024-01-03T07:30',
    '2024-01-07T07:30',
  ]);
});

test('of lessons that all have one uid, a changed or cancelled day takes out only the one that began then', () => {
  const lessons = ['04T080000', '04T100000'].map(start => [
    ...['UID:1', `DTSTART;TZID=Asia/Shanghai:202701${start}`, 'RRULE:FREQ=WEEKLY;COUNT=4'],
  ]);
  const { events } = parseIcsText(
    fileOf(
      ['UID:1', 'RECURRENCE-ID:20270111T000000Z', 'STATUS:CANCELLED'],
      ...lessons,
      ['UID:1', 'RECURRENCE-ID:20270118T020000Z', 'DTSTART;TZID=Asia/Shanghai:20270119T100000'],
      ['UID:1', 'RECURRENCE-ID;VALUE=DATE:20270125', 'STATUS:CANCELLED'],
    ),
  );
  expect(events.map(({ exDates }) => exDates?.map(({ day }) => day))).toEqual([
    [11, 25],
    [18, 25],
    undefined,
  ]);
});

test('a day that the file names once more is there once, and with its own end', () => {
  const { events, singleDayRules } = parseIcsText(
    fileOf([
      ...[
        'UID:1',
        'DTSTART:20240101T090000',
        'DTEND:20240101T100000',
        'RRULE:FREQ=WEEKLY',
        'EXDATE:20240122T090000',
      ],
      'RDATE;VALUE=PERIOD:20240101T090000/PT3H,20240108T090000/PT3H,20240122T090000/PT3H,20240122T140000/PT3H',
    ]),
  );
  expect(singleDayRules).toBe(0);
  expect(events.map(event => `${timesOf(event)} ${event.recurrenceId}`)).toEqual([
    '2024-01-01T09:00 null, 2024-01-01T10:00 null ',
    '2024-01-08T09:00 null, 2024-01-08T12:00 null 20240108T090000',
    '2024-01-22T14:00 null, 2024-01-22T17:00 null 20240122T140000',
  ]);
  expect(events[0]?.exDates?.map(date => date.formatDateKey())).toEqual(['2024-01-22', '2024-01-08']);
});

test.each([
  ['FREQ=HOURLY;INTERVAL=8', { frequency: 'daily', interval: 1, until: null }],
  ['FREQ=MINUTELY;INTERVAL=2880;COUNT=3', { interval: 2, count: 3 }],
  ['FREQ=HOURLY;INTERVAL=8;COUNT=4;BYDAY=MO,TU', { frequency: 'weekly', byWeekdays: ['mo', 'tu'], count: 2 }],
  ['FREQ=DAILY;BYHOUR=9,10,11,12,13', { frequency: 'daily' }],
  ['FREQ=SOMETIMES', null],
])('%s', (rule, recurrence) => {
  const { events, singleDayRules } = parseIcsText(fileOf(['DTSTART:20240101T090000', `RRULE:${rule}`]));
  expect([events.length, singleDayRules]).toEqual([1, recurrence ? 0 : 1]);
  if (recurrence) expect(events[0]?.recurrence).toMatchObject(recurrence);
});

test.each<readonly [string, events: readonly (readonly string[])[], days: string]>([
  [
    'twice a day',
    [['DTSTART:20270104T080000', 'RRULE:FREQ=DAILY;BYHOUR=8,20;COUNT=4', 'EXDATE:20270105T080000']],
    '04 08:00, 04 20:00, 05 20:00',
  ],
  [
    'days that a rule takes out',
    [['DTSTART:20270104T080000', 'RRULE:FREQ=DAILY;COUNT=5', 'EXRULE:FREQ=DAILY;INTERVAL=2;COUNT=2']],
    '05 08:00, 07 08:00, 08 08:00',
  ],
  [
    'a second rule',
    [['DTSTART:20270104T080000', 'RRULE:FREQ=DAILY;COUNT=2', 'RRULE:FREQ=WEEKLY;COUNT=2;BYDAY=MO,FR']],
    '04 08:00, 05 08:00, 08 08:00',
  ],
  [
    'a day that all later ones follow',
    [
      [
        'UID:a',
        'DTSTART:20270104T080000',
        'RRULE:FREQ=YEARLY;BYYEARDAY=4,5,6,7,8,9;COUNT=6',
        'EXDATE:20270108T080000',
      ],
      ['UID:a', 'RECURRENCE-ID;RANGE=THISANDFUTURE:20270106T080000', 'DTSTART:20270107T090000'],
    ],
    '04 08:00, 05 08:00, 07 09:00, 08 09:00, 10 09:00',
  ],
])('what the app has no rule for comes as single days: %s', (_, events, days) => {
  const read = parseIcsText(fileOf(...events));
  const shown = read.events.flatMap(event =>
    occurrencesOf(event, { first: 0, last: 30_000 }, expander).map(({ start }) =>
      start?.toIso().slice(8, 16),
    ),
  );
  expect(shown.join(', ').replaceAll('T', ' ')).toBe(days);
  expect(read.singleDayRules).toBeGreaterThan(0);
});

test('texts come letter by letter, and alarms as reminders', () => {
  const [event] = parseIcsText(
    fileOf([
      ...['DTSTART:20240105', String.raw`DESCRIPTION:C:\\new\, "a"\; b\n`, String.raw`LOCATION:\n`],
      ...['BEGIN:VALARM', 'TRIGGER:-PT15M', 'ACTION:AUDIO', 'X-CVCAL-CONTINUOUS:TRUE', 'END:VALARM'],
      ...[
        'BEGIN:VALARM',
        'TRIGGER;RELATED=END:-PT10M',
        'REPEAT:2',
        'DURATION:-PT5M',
        'DESCRIPTION:a\\,b',
        'END:VALARM',
      ],
      ...['BEGIN:VALARM', 'TRIGGER:PT0S', 'END:VALARM'],
      ...['BEGIN:VALARM', 'TRIGGER;VALUE=DATE-TIME:20240105T010000Z', 'END:VALARM'],
      ...['BEGIN:VALARM', 'TRIGGER:-PT15M', 'ACTION:NONE', 'END:VALARM'],
      ...['BEGIN:VALARM', 'TRIGGER:soon', 'END:VALARM'],
    ]),
    { categoryId: 'work', remoteId: 'feed' },
  ).events;
  expect(event).toMatchObject({
    ...{ categoryId: 'work', remoteId: 'feed', description: 'C:\\new, "a"; b\n', location: '' },
    reminders: [
      { trigger: { type: 'beforeStart', offset: 900e6 }, action: 'audio', continuous: true },
      {
        trigger: { type: 'beforeEnd', offset: 600e6 },
        repeatCount: 2,
        repeatInterval: 300e6,
        description: 'a,b',
      },
      { trigger: { type: 'afterStart', offset: 0 }, action: 'notification', description: null },
      { trigger: { type: 'absoluteTime', absoluteTime: { kind: 'utc', hour: 1 } } },
    ],
  });
});

test('a calendar may be empty, any other text is none', async () => {
  expect(parseIcsText(fileOf()).events).toEqual([]);
  expect(parseIcsText('\ufeffBEGIN:VEVENT\nSUMMARY:x\nDTSTART:20240105\nEND:VEVENT').events).toHaveLength(1);
  expect(
    parseIcsText(fileOf().replace('END', 'BEGIN:VTODO\r\nSUMMARY:x\r\nEND:VTODO\r\nEND')).events,
  ).toEqual([]);
  const page = new TextEncoder().encode('<html>404</html>');
  await expect(parseIcsBytesInBackground(page)).rejects.toThrow(
    '日历内容解析失败，可能是格式错误或文件已损坏。',
  );
});
