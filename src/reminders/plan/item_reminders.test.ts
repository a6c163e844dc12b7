/*
 * Checks which reminders a single item yields, through the public methods of ItemReminders: an
 * item goes into a source with a fixed clock, `things` and `remindersOf` are asked for a year
 * ahead, and the firings are compared as short lines of device time. A table covers the rules for
 * choosing moments. Separate tests cover nights when clocks change, the texts shown, and finding a
 * planned reminder again. The device's zone is shared state that the helpers set and read.
 */
import { beforeEach, expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone, setDeviceTimeZone } from '../../base/time/device_zone.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { reminderLines } from '../../calendar_core/time/reminder_lines.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import {
  EventReminder,
  type RelativeTriggerType,
  ReminderTrigger,
} from '../../events/model/event_reminder.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { ItemReminders } from './item_reminders.ts';

/**
 * In minutes, the unit that `remind` takes.
 */
const day = 1440;

// One test moves the device to Berlin, so the zone is set again before each test. The expected
// hours count on Shanghai.
beforeEach(() => standIn('Asia/Shanghai'));

function standIn(name: string): void {
  const zone = findZone(name);
  if (zone) setDeviceTimeZone(zone);
}

/**
 * A negative number turns the direction round: -400 days before the start is 400 days after it.
 * Firings come in the order of the minutes given here, and the expected lists rely on that.
 */
function remind(type: RelativeTriggerType, ...minutes: number[]): readonly EventReminder[] {
  return minutes.map(
    offset => new EventReminder({ trigger: ReminderTrigger.relative(type, offset * microsPerMinute) }),
  );
}

function sourceOf(item: AgendaItem, now: DateTime) {
  const calendars = [
    new CalendarCategory({ id: 'hidden', name: '', accountId: '', isEnabled: false }),
    new CalendarCategory({
      ...{ id: 'google', name: '', accountId: '' },
      googleDefaultReminders: remind('beforeStart', 30),
    }),
  ];
  // Set to the moment at which the period begins, so that `things` and `remindersOf` agree on what
  // has passed.
  const clock = new ManualClock(now.instant);
  const source = new ItemReminders({
    kind: 'item',
    items: () => [item],
    async whenLoaded() {},
    calendars: { findCalendarCategory: id => calendars.find(calendar => calendar.id === id) ?? null },
    expander: new RecurrenceExpander(new StatutoryDayTable()),
    clock,
    settings: { allDayReminderHour: 9 },
  });
  // A firing at `now` still counts, one exactly at `until` does not.
  const period = { now: now.instant, until: now.addDays(365).instant };
  return { source, reminders: source.things().flatMap(thing => source.remindersOf(thing, period)) };
}

/** "payload month-day hour:minute", as the device's clock shows it. */
function firings(item: AgendaItem, now = DateTime.wall(2026, 3, 1)): string[] {
  // The source hands out reminders of hidden calendars too and marks them, so the case of the
  // hidden calendar depends on this filter.
  const shown = sourceOf(item, now).reminders.filter(({ isHidden }) => !isHidden);
  return shown.map(({ payload, time }) => {
    // Cuts `2026-03-10T09:50:00` down to `03-10 09:50`. The year is lost, so a firing in January
    // 2027 shows as `01-21`.
    const clock = DateTime.fromInstant(time).toDeviceTime().toIso();
    return `${payload} ${clock.slice(5, 16).replace('T', ' ')}`;
  });
}

/**
 * Wall times have no zone: the device shows ten o'clock as it stands unless a case adds
 * `startTimezone`. Ten in Tokyo is nine in Shanghai.
 */
const atTen = { id: 'a', start: DateTime.wall(2026, 3, 10, 10), end: DateTime.wall(2026, 3, 10, 12) };
const allDay = { id: 'a', start: DateTime.wall(2026, 3, 10), allDay: true };
/**
 * 540 minutes after midnight, where a whole day starts.
 */
const nineOClock = remind('afterStart', 9 * 60);
const repeat = (rule: Partial<RecurrenceRule>) => new RecurrenceRule({ frequency: 'daily', ...rule });

// Late reminders follow the chosen ones in the lists. Written on 9 March at 11:00, a reminder one
// day before the meeting (9 March, 10:00) is already over, so it comes at the start, 10 March
// 10:00. For a whole day, 15 hours before midnight is 9 March 09:00, also over, so it comes at the
// usual hour, nine. Written at 15:00 on the day itself, that hour has passed too and nothing
// rings. In the yearly case, 100 days before 1 May 2026 is past, so the firing belongs to 2027.
test.each<[string, AgendaItem, string[]]>([
  [
    'before the start',
    new CalendarEvent({ ...atTen, reminders: remind('beforeStart', 10) }),
    ['a 03-10 09:50'],
  ],
  ['as its calendar says', new CalendarEvent({ ...atTen, categoryId: 'google' }), ['a 03-10 09:30']],
  [
    'as the user says, whatever its calendar does',
    new CalendarEvent({ ...atTen, categoryId: 'google', reminders: [] }),
    [],
  ],
  ['before the end', new CalendarEvent({ ...atTen, reminders: remind('beforeEnd', 15) }), ['a 03-10 11:45']],
  [
    'in the zone of the item',
    new CalendarEvent({ ...atTen, startTimezone: 'Asia/Tokyo', reminders: remind('beforeStart', 0) }),
    ['a 03-10 09:00'],
  ],
  ['on a day without a time', new TodoItem({ ...allDay, reminders: nineOClock }), ['a 03-10 09:00']],
  [
    'at a time of its own',
    new CalendarEvent({
      ...atTen,
      reminders: [new EventReminder({ trigger: ReminderTrigger.at(DateTime.wall(2026, 3, 5, 8, 30)) })],
    }),
    ['a 03-05 08:30'],
  ],
  [
    'neither what has passed nor what is more than a year away',
    new CalendarEvent({ ...atTen, reminders: remind('beforeStart', 10 * day, -400 * day, 5) }),
    ['a 03-10 09:55'],
  ],
  [
    'each day of a series once, without those that are taken out',
    new CalendarEvent({
      ...atTen,
      recurrence: repeat({ count: 4 }),
      exDates: [DateTime.wall(2026, 3, 11)],
      reminders: remind('beforeStart', 10),
    }),
    ['a 03-10 09:50', 'a__2026-03-12 03-12 09:50', 'a__2026-03-13 03-13 09:50'],
  ],
  [
    'the open days of a todo',
    new TodoItem({
      ...allDay,
      recurrence: repeat({ count: 3 }),
      repeatOffsetDate: DateTime.wall(2026, 3, 11),
      reminders: nineOClock,
    }),
    ['a__2026-03-12 03-12 09:00'],
  ],
  [
    'long before what comes once a year',
    new CalendarEvent({
      ...allDay,
      start: DateTime.wall(2020, 5, 1),
      recurrence: repeat({ frequency: 'yearly' }),
      reminders: remind('beforeStart', 30 * day, 100 * day),
    }),
    ['a__2026-05-01 04-01 00:00', 'a__2027-05-01 01-21 00:00'],
  ],
  [
    'once at a time of its own, for the day of a series that follows',
    new CalendarEvent({
      ...atTen,
      start: DateTime.wall(2026, 2, 27, 10),
      recurrence: repeat({}),
      reminders: [new EventReminder({ trigger: ReminderTrigger.at(DateTime.wall(2026, 3, 5, 8, 30)) })],
    }),
    ['a__2026-03-05 03-05 08:30'],
  ],
  [
    'of what got its time too late for its reminders, as it begins',
    new CalendarEvent({
      ...atTen,
      updatedAt: DateTime.wall(2026, 3, 9, 11),
      reminders: remind('beforeStart', day),
    }),
    ['a 03-10 10:00'],
  ],
  [
    'of a whole day at its usual hour',
    new TodoItem({
      ...allDay,
      updatedAt: DateTime.wall(2026, 3, 9, 11),
      reminders: remind('beforeStart', 15 * 60),
    }),
    ['a 03-10 09:00'],
  ],
  [
    'no whole day that is written when that is over',
    new TodoItem({ ...allDay, updatedAt: DateTime.wall(2026, 3, 10, 15), reminders: nineOClock }),
    [],
  ],
  [
    'of a series each day on which it would be silent',
    new TodoItem({
      ...{ ...atTen, updatedAt: DateTime.wall(2026, 3, 10, 9, 55), recurrence: repeat({ count: 2 }) },
      reminders: remind('beforeStart', 10),
    }),
    ['a__2026-03-11 03-11 09:50', 'a 03-10 10:00'],
  ],
  ['no todo that is done', new TodoItem({ ...allDay, isCompleted: true, reminders: nineOClock }), []],
  ['no hidden calendar', new CalendarEvent({ ...allDay, categoryId: 'hidden', reminders: nineOClock }), []],
])('reminds %s', (_, item, expected) => {
  // An item with `updatedAt` is looked at in the moment it was written, which the late cases need.
  // Null becomes undefined so that the default of 1 March applies to the others.
  expect(firings(item, item.updatedAt ?? undefined)).toEqual(expected);
});

test('goes by the clock in the nights when clocks change, and by elapsed time within hours', () => {
  standIn('Europe/Berlin');
  const now = DateTime.wall(2026, 3, 20);
  // In this night Berlin goes from 02:00 straight to 03:00. Nine o'clock is then eight hours after
  // midnight, yet the reminder must still ring at nine.
  const sunday = DateTime.wall(2026, 3, 29);
  expect(firings(new CalendarEvent({ ...allDay, start: sunday, reminders: nineOClock }), now)).toEqual([
    'a 03-29 09:00',
  ]);
  // Five minutes after the gap: ten minutes earlier is 01:55, as 02:55 does not exist that night.
  // A whole day earlier keeps the clock's reading, 03:05.
  const early = { id: 'a', start: sunday.with({ hour: 3, minute: 5 }) };
  expect(firings(new CalendarEvent({ ...early, reminders: remind('beforeStart', 10, day) }), now)).toEqual([
    'a 03-29 01:55',
    'a 03-28 03:05',
  ]);
});

test('says when and where, with what has grown by then', () => {
  const texts = (item: AgendaItem) => {
    // The first reminder is enough. The lines are worked out for the moment it rings, 09:45 for
    // the meeting, hence the fifteen minutes in the text.
    const [reminder] = sourceOf(item, DateTime.wall(2026, 3, 1)).reminders;
    return reminder && [reminder.title, ...reminderLines(reminder, reminder.time, deviceTimeZone())];
  };
  const meeting = { ...atTen, title: '周会', location: '三号会议室', description: '带电脑' };
  const reminders = remind('beforeStart', 15);
  const expected = ['周会', '今天 10:00 · 三号会议室', '15分钟后开始'];
  expect(texts(new CalendarEvent({ ...meeting, reminders }))).toEqual(expected);
  // The first day of the series falls on the same date, so repeating must not change the texts.
  expect(texts(new CalendarEvent({ ...meeting, reminders, recurrence: repeat({}) }))).toEqual(expected);
  // The device's own time comes first, then the clock in Tokyo, then the place.
  const abroad = new CalendarEvent({ ...meeting, reminders, startTimezone: 'Asia/Tokyo' });
  expect(texts(abroad)).toEqual(['周会', '今天 09:00 · 东京 10:00 · 三号会议室', '15分钟后开始']);
  // Seven days less nine hours before midnight of 20 March is 13 March 09:00. The age is 2026 -
  // 1970 = 56, and the text counts whole days from date to date.
  const birthday = new CalendarEvent({
    ...allDay,
    title: '妈妈',
    start: DateTime.wall(1970, 3, 20),
    recurrence: repeat({ frequency: 'yearly' }),
    specialData: new SpecialDateData({ type: 'birthday', originYear: 1970 }),
    reminders: remind('beforeStart', 7 * day - 9 * 60),
  });
  expect(texts(birthday)).toEqual(['妈妈56岁生日', '3月20日 周五', '7天后']);
});

test('what rings again is still the same one of the reminders', () => {
  const { source, reminders } = sourceOf(
    new CalendarEvent({ ...atTen, reminders: remind('beforeStart', 1, 10, 100) }),
    DateTime.wall(2026, 3, 1),
  );
  // The three reminders share one occurrence and differ in the trigger at the end of the id. The
  // fallback of `contentNow` returns no id, so this match fails unless the very same firing is
  // found.
  expect(reminders.map(reminder => source.contentNow(reminder))).toMatchObject(
    reminders.map(({ id, payload }) => ({ id, payload })),
  );
});
