/*
 * Checks that an edit of a calendar file touches the lines it concerns and leaves the rest as they
 * were. The helpers editEvent and remove first read the file to learn which other events it holds,
 * then hand editIcsText the events before and after. The result is judged in two ways:
 * changedLines compares the raw lines, and said compares what the events mean once the new text is
 * read again. Real files from the fixtures go through two broad edits, while small files built by
 * fileOf cover single cases in detail.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { feedOf } from '../../../../tests/harness/feed_server.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { microsPerHour } from '../../../base/time/duration.ts';
import { RecurrenceRule } from '../../../calendar_core/recurrence/recurrence_rule.ts';
import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../../../events/model/event_reminder.ts';
import { outsideLink } from '../../../events/series/detached_exceptions.ts';
import { at, daysOf } from '../../../events/series/fixtures/series.ts';
import { decodeIcsBytes } from '../read/decode_ics.ts';
import { parseIcsText } from '../read/read_ics.ts';
import { IcsWriter } from '../write/ics_writer.ts';
import { copyIcsText, editIcsText } from './edit_ics_text.ts';
import type { EventName } from './event_file.ts';
import { splitTurns } from './split_turns.ts';

const instant = DateTime.utc(2027, 1, 2, 3, 4, 5).instant;

type Edit = (event: CalendarEvent) => CalendarEvent;

interface Change {
  /** Null when the file may say the change already. */
  readonly previous: CalendarEvent | null;
  readonly record: CalendarEvent;
  readonly instant: number;
}

/**
 * An event without a uid goes by its id. An empty recurrenceId names the series itself, or an
 * event that does not repeat.
 */
const isNamed = (one: CalendarEvent, { uid, recurrenceId }: EventName) =>
  (one.icsUid || one.id) === uid && one.recurrenceId === recurrenceId;

/** Changes one event of a file, while all others of its series stay as they are. */
function editEvent(text: string, { previous, record, instant }: Change): string | null {
  const { icsUid, recurrenceId } = previous ?? record;
  const there = parseIcsText(text, { keepsUntitled: true }).events.filter(one => one.icsUid === icsUid);
  const others = there.filter(one => !isNamed(one, { uid: icsUid, recurrenceId }));
  // Without a previous state only the other events are given as known, so the editor has to find
  // out from the file itself whether the change is there.
  const known = previous ? [previous, ...others] : others;
  const before = there.find(one => isNamed(one, { uid: icsUid, recurrenceId }));
  // Only an edit of the series itself shifts its changed days. A start that goes from 4 January
  // 09:00 to 5 January 10:00 gives 1, so the day named 8 January is linked to 9 January. For a
  // single changed day, or when the event is not in the file, it is 0.
  const days = recurrenceId === '' && before?.start ? (record.start?.daysSince(before.start) ?? 0) : 0;
  // Changed days go along with their series.
  const moved = others.map(day =>
    day.recurrenceIdDate ? day.copyWith(outsideLink(record, day.recurrenceIdDate.addDays(days))) : day,
  );
  return editIcsText(text, { previous: known, wanted: [record, ...moved], instant });
}

function remove(text: string, name: EventName, instant: number): string | null {
  const there = parseIcsText(text, { keepsUntitled: true }).events;
  // An empty recurrenceId leaves nothing, so a series goes together with its changed days.
  // Otherwise only the named event drops out.
  const isLeft = (one: CalendarEvent) => name.recurrenceId !== '' && !isNamed(one, name);
  return editIcsText(text, { previous: there, wanted: there.filter(isLeft), instant });
}

/** All that a file says of an event. */
function said(event: CalendarEvent): string {
  const { icsUid, title, description, location, start, startTimezone, end, allDay, recurrence } = event;
  const days = event.exDates?.map(({ epochDay }) => epochDay).sort();
  // Only the triggers are compared, as an alarm in a file gets a description that the reminder in
  // the app may lack.
  const reminders = event.reminders?.map(({ trigger }) => trigger) ?? [];
  return JSON.stringify([
    icsUid,
    [title, description || '', location || ''],
    [start, startTimezone, end, allDay, recurrence, days],
    reminders,
  ]);
}

/** The lines of a file without what each edit changes, and without the rules of zones. */
function linesOf(text: string): readonly string[] {
  const always = /^(?:DTSTAMP|LAST-MODIFIED|SEQUENCE)[;:]/;
  // Folded lines are joined first, as a changed text may break at other places. Of a zone only the
  // STANDARD and DAYLIGHT parts are cut out, so a zone that an edit adds still shows by its TZID
  // line.
  return text
    .replace(/\r?\n[ \t]/g, '')
    .replace(/BEGIN:(STANDARD|DAYLIGHT)[\s\S]*?END:\1\r?\n/g, '')
    .split(/\r?\n/)
    .filter(line => !always.test(line));
}

/**
 * Lines are compared by whether they occur at all, not by place or number. A second alarm
 * therefore shows only its TRIGGER and DESCRIPTION, as its BEGIN, ACTION and END lines are in the
 * file already.
 */
function changedLines(before: string, after: string): readonly string[] {
  const [old, now] = [linesOf(before), linesOf(after)];
  return [
    ...old.filter(line => !now.includes(line)).map(line => `- ${line}`),
    ...now.filter(line => !old.includes(line)).map(line => `+ ${line}`),
  ];
}

const readServerFile = (text: string) => parseIcsText(text, { keepsUntitled: true });
const fixtures = new URL('../read/fixtures/', import.meta.url);
/** No server keeps such files, without uids or with several calendars in one; others are shown day by day. */
const unusual =
  /broken|bysetpos|lessons_one_by_one|moon_phases|swedish|owa_city_lists|friday_13|this_and_future|rdate_period/;
const realFiles = readdirSync(fixtures, { recursive: true, encoding: 'utf8' })
  .filter(file => file.endsWith('.ics') && !unusual.test(file))
  .sort();

test.each(realFiles)('%s keeps all lines that an edit does not concern', file => {
  const text = decodeIcsBytes(readFileSync(new URL(file, fixtures)));
  const read = (file: string) => readServerFile(file).events;
  const events = read(text);
  const later = (time: DateTime | null) => time?.add(microsPerHour) ?? null;
  // Each edit comes with the lines it may change. The location holds separators, a line break, a
  // backslash before an n and an emoji, and nine copies make it long enough to be folded. The
  // shift by an hour may also reach RRULE, EXDATE and RECURRENCE-ID, since these depend on the
  // start of the series.
  const edits: readonly (readonly [Edit, RegExp])[] = [
    [event => event.copyWith({ location: '三楼；"A;B,C"\n\\n 🎄'.repeat(9) }), /LOCATION|GEO|X-APPLE-STRUCT/],
    [
      event => (event.allDay ? event : event.copyWith({ start: later(event.start), end: later(event.end) })),
      /DTSTART|DTEND|RRULE|EXDATE|RECURRENCE-ID/,
    ],
  ];
  for (const event of events.slice(0, 9)) {
    for (const [edit, concerned] of edits) {
      const record = edit(event);
      const edited = editEvent(text, { previous: event, record, instant }) ?? '';
      const others = changedLines(text, edited).filter(line => !concerned.test(line));
      expect(others).toEqual([]);
      const expected = events.map(one => said(one === event ? record : one));
      expect(read(edited).map(said).sort()).toEqual(expected.sort());
    }
  }
});

/**
 * Two zones that the file defines by its own rules. Werkzeit stays at +05:30 all year. The other
 * has +01:00 in its name, yet is at +02:00 from the last Sunday of March to the last Sunday of
 * October.
 */
const zone = [
  ...['BEGIN:VTIMEZONE', 'TZID:Werkzeit', 'BEGIN:STANDARD', 'DTSTART:16010101T000000'],
  ...['TZOFFSETFROM:+0530', 'TZOFFSETTO:+0530', 'END:STANDARD', 'END:VTIMEZONE'],
  ...['BEGIN:VTIMEZONE', 'TZID:(UTC+01:00) Amsterdam\\, Berlin', 'BEGIN:STANDARD', 'DTSTART:16010101T030000'],
  ...['TZOFFSETFROM:+0200', 'TZOFFSETTO:+0100', 'RRULE:FREQ=YEARLY;BYDAY=-1SU;BYMONTH=10', 'END:STANDARD'],
  ...['BEGIN:DAYLIGHT', 'DTSTART:16010101T020000', 'TZOFFSETFROM:+0100', 'TZOFFSETTO:+0200'],
  ...['RRULE:FREQ=YEARLY;BYDAY=-1SU;BYMONTH=3', 'END:DAYLIGHT', 'END:VTIMEZONE'],
];
/**
 * Weekdays at 09:00 from Monday 4 January, without Wednesday the 6th. UNTIL is 01:00 UTC, which is
 * 09:00 in China, so 30 June is still included. The guest, the HTML notes and the alarm's own id
 * are lines by which an edit shows what it keeps and what it drops.
 */
const meeting = [
  'UID:a',
  'SUMMARY:例会',
  'DTSTART;TZID=China Standard Time:20270104T090000',
  'DTEND;TZID=China Standard Time:20270104T100000',
  'RRULE:FREQ=DAILY;UNTIL=20270630T010000Z;BYDAY=MO,TU,WE,TH,FR',
  'EXDATE;TZID=China Standard Time:20270106T090000',
  'ATTENDEE;CN=李雷:mailto:li@example.com',
  'DESCRIPTION:议程',
  'X-ALT-DESC;FMTTYPE=text/html:<b>议程</b>',
  ...['BEGIN:VALARM', 'ACTION:DISPLAY', 'TRIGGER:-PT10M', 'X-WR-ALARMUID:1', 'END:VALARM'],
];
const movedDay = [
  'UID:a',
  'RECURRENCE-ID;TZID=China Standard Time:20270108T090000',
  'SUMMARY:例会（改）',
  'DTSTART;TZID=China Standard Time:20270108T140000',
  'DTEND;TZID=China Standard Time:20270108T150000',
];
/**
 * DTEND of whole days is the day after the last, so the trip lasts from 4 to 6 January.
 */
const trip = ['UID:a', 'SUMMARY:出差', 'DTSTART;VALUE=DATE:20270104', 'DTEND;VALUE=DATE:20270107'];
const oddZone = ['UID:a', 'SUMMARY:电话', 'DTSTART;TZID=Werkzeit:20270104T090000', 'DURATION:PT1H'];
/**
 * As a parameter the name needs quotes because of its comma and colon, whereas the TZID line of
 * the zone escapes the comma with a backslash.
 */
const amsterdam = 'TZID="(UTC+01:00) Amsterdam, Berlin"';
const amsterdamCall = [
  'UID:a',
  'SUMMARY:视频会',
  `DTSTART;${amsterdam}:20270705T100000`,
  `DTEND;${amsterdam}:20270705T110000`,
];
const monthEnd = ['UID:a', 'SUMMARY:结账', 'DTSTART:20270131T090000', 'RRULE:FREQ=MONTHLY;BYMONTHDAY=-1'];
/**
 * The last weekday of three months: 29 January, 26 February and 31 March 2027. The tests below
 * rename and delete these days one at a time while the rule stays in the file.
 */
const lastWorkday = [
  'UID:a',
  'SUMMARY:月报',
  'DTSTART;TZID=Asia/Shanghai:20270129T170000',
  'DURATION:PT1H',
  'RRULE:FREQ=MONTHLY;BYDAY=MO,TU,WE,TH,FR;BYSETPOS=-1;COUNT=3',
  'ATTENDEE:mailto:li@example.com',
];
const renamedWorkday = (day: string) => [
  'UID:a',
  'SUMMARY:季报',
  `RECURRENCE-ID;TZID=Asia/Shanghai:2027${day}T170000`,
  `DTSTART;TZID=Asia/Shanghai:2027${day}T170000`,
  'DURATION:PT1H',
];

/**
 * A line written by an edit has this zone in quotes, while the meeting's own lines have none, so
 * the expected lists show which lines were written anew.
 */
const cst = 'TZID="China Standard Time"';
const oldRule = '- RRULE:FREQ=DAILY;UNTIL=20270630T010000Z;BYDAY=MO,TU,WE,TH,FR';

// Each row gives a name, the title of the event to edit, the events of the file, the edit and the
// lines that must differ. Some values change form on the way: an end on 31 May is written as UNTIL
// 15:59:59 UTC, the last second of that day at UTC+8, and for whole days an end on 7 January
// becomes DTEND 8 January. New notes also drop the HTML copy, which would go on showing the old
// text.
test.each<
  [string, title: string, lines: readonly (readonly string[])[], edit: Edit, changed: readonly string[]]
>([
  [
    'notes',
    '例会',
    [meeting],
    event => event.copyWith({ description: '一\n二；三;四' }),
    ['- DESCRIPTION:议程', '- X-ALT-DESC;FMTTYPE=text/html:<b>议程</b>', '+ DESCRIPTION:一\\n二；三\\;四'],
  ],
  [
    'the end of a rule',
    '例会',
    [meeting],
    event => event.copyWith({ recurrence: event.recurrence?.copyWith({ until: at('2027-05-31') }) }),
    [oldRule, '+ RRULE:FREQ=DAILY;BYDAY=MO,TU,WE,TH,FR;UNTIL=20270531T155959Z'],
  ],
  [
    'another rhythm',
    '例会',
    [meeting],
    event => event.copyWith({ recurrence: new RecurrenceRule({ frequency: 'weekly' }) }),
    [oldRule, '+ RRULE:FREQ=WEEKLY'],
  ],
  [
    'no repeat',
    '例会',
    [meeting],
    event => event.copyWith({ recurrence: null, exDates: null }),
    [oldRule, '- EXDATE;TZID=China Standard Time:20270106T090000'],
  ],
  [
    'a day that does not take place',
    '例会',
    [meeting, movedDay],
    event => event.copyWith({ exDates: [...(event.exDates ?? []), at('2027-01-11T09:00')] }),
    [`+ EXDATE;${cst}:20270111T090000`],
  ],
  [
    'a series that moves by a day and an hour',
    '例会',
    [meeting, movedDay],
    event => moved(event, 25),
    [
      '- DTSTART;TZID=China Standard Time:20270104T090000',
      '- DTEND;TZID=China Standard Time:20270104T100000',
      oldRule,
      '- EXDATE;TZID=China Standard Time:20270106T090000',
      '- RECURRENCE-ID;TZID=China Standard Time:20270108T090000',
      `+ DTSTART;${cst}:20270105T100000`,
      `+ DTEND;${cst}:20270105T110000`,
      '+ RRULE:FREQ=DAILY;BYDAY=MO,TU,WE,TH,FR;UNTIL=20270630T155959Z',
      `+ EXDATE;${cst}:20270107T100000`,
      `+ RECURRENCE-ID;${cst}:20270109T100000`,
    ],
  ],
  [
    'a changed day',
    '例会（改）',
    [meeting, movedDay],
    event => event.copyWith({ end: at('2027-01-08T16:00') }),
    ['- DTEND;TZID=China Standard Time:20270108T150000', `+ DTEND;${cst}:20270108T160000`],
  ],
  [
    'one more alarm',
    '例会',
    [meeting],
    event => event.copyWith({ reminders: [...(event.reminders ?? []), fiveMinutes] }),
    ['+ TRIGGER:-PT5M', '+ DESCRIPTION:例会'],
  ],
  [
    'one day more',
    '出差',
    [trip],
    event => event.copyWith({ end: at('2027-01-07') }),
    ['- DTEND;VALUE=DATE:20270107', '+ DTEND;VALUE=DATE:20270108'],
  ],
  [
    'days that become a time in a zone',
    '出差',
    [trip],
    event =>
      event.copyWith({
        allDay: false,
        start: at('2027-01-04T08:00'),
        end: at('2027-01-04T09:00'),
        startTimezone: 'Asia/Tokyo',
      }),
    [
      '- DTSTART;VALUE=DATE:20270104',
      '- DTEND;VALUE=DATE:20270107',
      '+ TZID:Asia/Tokyo',
      '+ DTSTART;TZID=Asia/Tokyo:20270104T080000',
      '+ DTEND;TZID=Asia/Tokyo:20270104T090000',
    ],
  ],
  [
    'an event with a length, in a zone that only its file knows',
    '电话',
    [oddZone],
    event => moved(event, 1),
    ['- DTSTART;TZID=Werkzeit:20270104T090000', '+ DTSTART;TZID=Werkzeit:20270104T100000'],
  ],
  [
    'an event in a zone that reads as an offset and has summer time',
    '视频会',
    [amsterdamCall],
    event => event.copyWith({ start: at('2027-07-05T13:00'), end: at('2027-07-05T14:00') }),
    [
      `- DTSTART;${amsterdam}:20270705T100000`,
      `- DTEND;${amsterdam}:20270705T110000`,
      `+ DTSTART;${amsterdam}:20270705T130000`,
      `+ DTEND;${amsterdam}:20270705T140000`,
    ],
  ],
  [
    'one day of a rule that the app does not know',
    '月报',
    [lastWorkday],
    event => event.copyWith({ title: '季报' }),
    [
      '+ SUMMARY:季报',
      '+ RECURRENCE-ID;TZID=Asia/Shanghai:20270129T170000',
      '+ DTEND;TZID=Asia/Shanghai:20270129T180000',
    ],
  ],
])('an edit changes its own lines: %s', (_, title, lines, edit, changed) => {
  const text = fileOf(...lines);
  const { events } = readServerFile(text);
  const event = events.find(one => one.title === title) ?? named(text, title);
  const record = edit(event);
  const edited = editEvent(text, { previous: event, record, instant }) ?? '';
  expect(changedLines(text, edited)).toEqual(changed);
  const expected = events.map(one => said(one === event ? record : one));
  expect(readServerFile(edited).events.map(said).sort()).toEqual(expected.sort());
  // What has arrived without an answer is sent again, and nothing is left to do.
  for (const previous of [event, null]) {
    // The instant differs from that of the first edit, so even a new time stamp on unchanged
    // content would fail here.
    expect(editEvent(edited, { previous, record, instant: 0 })).toBe(edited);
  }
});

test('a rule that follows its start is written anew when another day has to be named', () => {
  const text = fileOf(monthEnd);
  const event = named(text, '结账');
  const previous = event.copyWith({ recurrence: new RecurrenceRule({ frequency: 'monthly' }) });
  const record = moved(previous, -24);
  const edited = editEvent(text, { previous, record, instant }) ?? '';
  // Starting on the 30th, the rule takes the last that exists of 28, 29 and 30: the 30th in March,
  // the 28th in February 2027.
  expect(edited).toContain('RRULE:FREQ=MONTHLY;BYMONTHDAY=28,29,30;BYSETPOS=-1');
  expect(editEvent(edited, { previous: null, record, instant: 0 })).toBe(edited);
});

test('of a series that begins twice a day, one time is changed or deleted alone', () => {
  const rule = 'RRULE:FREQ=DAILY;BYHOUR=8,20;COUNT=4';
  const text = fileOf(['UID:a', 'SUMMARY:吃药', 'DTSTART:20270104T080000', rule]);
  const shownIn = (file: string) =>
    readServerFile(file).events.map(({ title, start }) => `${title} ${start?.day} ${start?.hour}`);
  // The rule gives 08:00 and 20:00 on 4 and 5 January, each read as an event of its own, so index
  // 1 is the evening of the 4th.
  const late = readServerFile(text).events[1];
  if (!late) throw new Error('No evening');
  const record = late.copyWith({ title: '已改' });
  const edited = editEvent(text, { previous: late, record, instant }) ?? '';
  expect(shownIn(edited).sort()).toEqual(['吃药 4 8', '吃药 5 20', '吃药 5 8', '已改 4 20']);
  // The name has to carry the hour, as both times fall on the same day. The renamed evening must
  // outlast this.
  const rest = remove(edited, { uid: 'a', recurrenceId: '20270104T080000' }, instant) ?? '';
  expect(shownIn(rest).sort()).toEqual(['吃药 5 20', '吃药 5 8', '已改 4 20']);
});

test('of days that were added one by one, each stays away once it is deleted', () => {
  const added = 'RDATE:20270105T080000,20270105T200000';
  let text = fileOf(['UID:a', 'SUMMARY:吃药', 'DTSTART:20270104T080000', added]);
  for (const recurrenceId of ['20270105T080000', '20270105T200000']) {
    // Each removal works on the result of the one before, so the second must not bring the first
    // day back.
    text = remove(text, { uid: 'a', recurrenceId }, instant) ?? '';
  }
  expect(readServerFile(text).events.map(({ start }) => start)).toEqual([at('2027-01-04T08:00')]);
});

test('later days that follow a changed one are a series of their own, and a change of either leaves the other', () => {
  const text = fileOf(
    [
      'UID:a',
      'SUMMARY:例会',
      'DTSTART:20270104T080000',
      'RRULE:FREQ=DAILY;COUNT=6',
      'EXDATE:20270108T080000',
    ],
    [
      'UID:a',
      'SUMMARY:周会',
      'RECURRENCE-ID;RANGE=THISANDFUTURE:20270106T080000',
      'DTSTART:20270106T100000',
      'X-ROOM:3',
    ],
    ['UID:a', 'SUMMARY:改期', 'RECURRENCE-ID:20270107T080000', 'DTSTART:20270107T150000'],
  );
  const shownIn = (...texts: readonly string[]) =>
    texts
      .flatMap(one => readServerFile(one).events)
      .flatMap(event =>
        daysOf(event, at('2027-02-01')).map(day => `${day.slice(8)} ${event.start?.hour} ${event.title}`),
      )
      .sort();
  // COUNT=6 gives 4 to 9 January. From the 6th on the later series runs at 10:00, the 7th was
  // moved to 15:00 and the 8th is excluded.
  const days = ['04 8 例会', '05 8 例会', '06 10 周会', '07 15 改期', '09 10 周会'];
  const files = splitTurns(text, instant);
  expect([shownIn(text), shownIn(...files), files.length]).toEqual([days, days, 2]);
  expect(files[1]).toContain('X-ROOM:3');
  const [first = '', later = ''] = files;
  const previous = named(later, '周会');
  const edited = editEvent(later, { previous, record: moved(previous, 1), instant }) ?? '';
  // Only the days of the later series go from 10 to 11. The day at 15:00 stays, so it still has to
  // replace the usual 7 January after the move.
  expect(shownIn(first, edited)).toEqual(days.map(day => day.replace('10 周会', '11 周会')));
});

test('a time in a zone with summer time is the same here and in its file', () => {
  const text = fileOf(amsterdamCall);
  const event = named(text, '视频会');
  const utc = (one: CalendarEvent) => one.deviceStart()?.toUtc().toIso();
  const written = new IcsWriter({ instant }).writeCalendarOfEvents([event]);
  // 10:00 at the summer offset of +02:00 is 08:00 UTC, whereas the +01:00 in the zone's name would
  // give 09:00.
  expect([event, named(written, '视频会')].map(utc)).toEqual(Array(2).fill('2027-07-05T08:00:00.000Z'));
});

test.each<[string, change: (event: CalendarEvent) => CalendarEvent, message: string]>([
  [
    'statutory days',
    event => event.copyWith({ recurrence: event.recurrence?.copyWith({ skipHolidays: true }) }),
    '这个日历不支持按法定节假日重复，请换一种重复方式，或改存到「默认」日历',
  ],
  [
    'a rule for one day of a series',
    event => event.copyWith({ recurrenceId: '20270105T090000' }),
    '循环日程中单独修改的一天不能再设置重复',
  ],
])('what a file cannot hold is refused: %s', (_, change, message) => {
  const previous = named(fileOf(meeting), '例会');
  const refused = () => editEvent(fileOf(meeting), { previous, record: change(previous), instant });
  expect(refused).toThrow(message);
});

// The last value is null when no event is left in the file. A deleted day needs an EXDATE, since
// without its own block the rule would give 8 January at 09:00 again. The UID line is not among
// the expected ones, as the meeting still has the same.
test.each<
  [string, lines: readonly (readonly string[])[], recurrenceId: string, changed: readonly string[] | null]
>([
  ['a series goes with its changed days', [meeting, movedDay], '', null],
  [
    'a changed day does not come back as a usual one',
    [meeting, movedDay],
    '20270108T090000',
    [
      ...['UID:a', ...movedDay.slice(1)].filter(line => line !== 'UID:a').map(line => `- ${line}`),
      `+ EXDATE;${cst}:20270108T090000`,
    ],
  ],
  [
    'one day of a rule that the app does not know',
    [lastWorkday],
    '20270226T170000',
    ['+ EXDATE;TZID=Asia/Shanghai:20270226T170000'],
  ],
  [
    'a day of such a rule beside others that all have another name',
    [lastWorkday, ...['0226', '0331'].map(renamedWorkday)],
    '20270129T170000',
    ['+ EXDATE;TZID=Asia/Shanghai:20270129T170000'],
  ],
])('%s', (_, lines, recurrenceId, changed) => {
  const text = fileOf(...lines);
  const rest = remove(text, { uid: 'a', recurrenceId }, instant);
  expect(rest && changedLines(text, rest)).toEqual(changed);
  // Deleting the same day twice must change nothing, not even add a second EXDATE.
  if (rest) expect(remove(rest, { uid: 'a', recurrenceId }, 0)).toBe(rest);
});

test('what leaves a series takes its guests along, and none of its days', () => {
  const text = fileOf(meeting, movedDay);
  const previous = named(text, '例会');
  const times = { start: at('2027-02-01T10:00'), end: at('2027-02-01T11:00'), exDates: null };
  // With an empty icsUid the new event goes by its id, so the copy is expected under the uid b.
  const record = previous.copyWith({ id: 'b', icsUid: '', title: '新例会', ...times });
  const copy = copyIcsText(text, previous, { previous: [previous], wanted: [record], instant }) ?? '';
  expect(copy).toContain('ATTENDEE;CN=李雷:mailto:li@example.com');
  expect(readServerFile(copy).events.map(said)).toEqual([said(record.copyWith({ icsUid: 'b' }))]);
});

/**
 * It stands below the table that uses it, which works because the edit there runs only once the
 * tests start.
 */
const fiveMinutes = new EventReminder({
  trigger: ReminderTrigger.relative('beforeStart', microsPerHour / 12),
});

/**
 * Given a string to look for, replace changes only the first match, so the zones stand once,
 * before the first event.
 */
function fileOf(...events: readonly (readonly string[])[]): string {
  return feedOf(...events).replace('BEGIN:VEVENT', [...zone, 'BEGIN:VEVENT'].join('\r\n'));
}

function named(text: string, title: string): CalendarEvent {
  const event = readServerFile(text).events.find(one => one.title === title);
  if (!event) throw new Error(`No event ${title}`);
  return event;
}

function moved(event: CalendarEvent, hours: number): CalendarEvent {
  const move = (time: DateTime | null | undefined) => time?.add(hours * microsPerHour) ?? null;
  // The excluded days go along with the start, or they would no longer match days of the series.
  // Days changed alone are moved by editEvent.
  const exDates = event.exDates?.flatMap(day => move(day) ?? []) ?? null;
  return event.copyWith({ start: move(event.start), end: move(event.end), exDates });
}
