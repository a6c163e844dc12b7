/*
 * Checks that reminders are heard at the right minute, and not once too often. A table pairs ways
 * of making or changing an item with the times it has to ring; a way is a function that runs
 * against started services under a title, and this title later ties a ring to its row. One helper
 * fills a fresh device from the table, then three tests live through the same twelve days: with an
 * open window, with the device reopened without one, and with pushes to a phone. Each compares
 * whole lists, so a missing, doubled or misplaced ring fails. Two more tests cover whole days
 * whose hour is over, and random runs.
 */
import { join } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice } from '../../host/testing/test_device.ts';
import { liveAtRandom } from '../../tests/harness/random_weeks.ts';
import { PushServer } from '../../tests/servers/push_server.ts';
import { type TestDevice as ReportingDevice, TestSync } from '../../tests/servers/test_sync.ts';
import { updateItem } from '../ai/items/update_item.ts';
import { startServices } from '../app/start/fixtures/start_services.ts';
import type { Services } from '../app_state/services.ts';
import type { JsonObject } from '../base/text/json_object.ts';
import { DateTime } from '../base/time/date_time.ts';
import { microsPerMinute } from '../base/time/duration.ts';
import { RecurrenceRule } from '../calendar_core/recurrence/recurrence_rule.ts';
import { findZone } from '../calendar_core/time/zone_database.ts';
import { CalendarEvent } from '../events/model/calendar_event.ts';
import { EventReminder, type RelativeTriggerType, ReminderTrigger } from '../events/model/event_reminder.ts';
import { TodoItem } from '../events/model/todo_item.ts';
import { moveOccurrenceWithScope } from '../events/operations/move_occurrence.ts';
import { agendaItemsKey } from '../events/range/agenda_items.ts';
import type { AgendaItem } from '../events/range/item_source.ts';
import { eventManagerKey } from '../events/store/event_manager.ts';
import type { PushedReminder } from '../platform/pushed_reminder.ts';
import { rescheduleTodo } from '../todos/actions/reschedule_todo.ts';
import { todoManagerKey } from '../todos/changes/todo_manager.ts';
import { toastCenterKey } from '../ui_common/feedback/toast_center.ts';
import { rowsByItem } from './cloud/reminder_rows.ts';
import { notificationManagerKey } from './plan/notification_manager.ts';
import { ringingRemindersKey } from './ringing/ringing_reminders.ts';

/**
 * In milliseconds, as the clock counts, while the next two constants are in minutes. Hence a span
 * for the clock needs both: `days * day * minute` is twelve days in milliseconds.
 */
const minute = 60_000;
const hour = 60;
const day = 24 * hour;
/** A Tuesday. What rings in a step of five minutes does it in the middle. */
const begin = DateTime.wall(2026, 3, 10, 6, 58);
/**
 * Reaches from 10 March 06:58 to 22 March 06:58. The latest ring in the table is on 20 March at
 * 08:00; a later one would need more days here.
 */
const days = 12;

/** Makes an item with this title. */
type Way = (services: Services, title: string) => Promise<unknown>;

const remind = (...triggers: readonly ReminderTrigger[]) => ({
  reminders: triggers.map(trigger => new EventReminder({ trigger })),
});
/**
 * Takes minutes and hands on microseconds. `relative('beforeStart', 15 * hour)` on a whole day of
 * 11 March is 900 minutes before midnight, so it rings on 10 March at 09:00.
 */
const relative = (type: RelativeTriggerType, minutes: number) =>
  remind(ReminderTrigger.relative(type, minutes * microsPerMinute));
/**
 * The day is one of March 2026 and the hour is on the wall clock: `at(16, 20)` is 16 March, 20:00.
 */
const at = (...time: [day: number, hour: number]) =>
  remind(ReminderTrigger.at(DateTime.wall(2026, 3, ...time)));

/**
 * Nothing is made until the returned function is called, so each test gets items of its own from
 * the one table. The title comes after the fields and wins over them.
 */
const event =
  (fields: Partial<CalendarEvent>): Way =>
  (services, title) =>
    services.get(eventManagerKey).addEvent(new CalendarEvent({ ...fields, title }));
const todo =
  (fields: Partial<TodoItem>): Way =>
  (services, title) =>
    services.get(todoManagerKey).addTodo(new TodoItem({ ...fields, title }));

/** Moves an item by hand, as the calendar shows it. */
const drag =
  (make: Way, times: Parameters<typeof moveOccurrenceWithScope>[2]): Way =>
  async (services, title) => {
    // The item has to exist first, since it is then looked up by its title.
    await make(services, title);
    const agenda = services.get(agendaItemsKey);
    const item = find(services, title);
    await moveOccurrenceWithScope(services, agenda.toViewEntry(item), times);
  };
/**
 * Here `day` is the date to move to and hides the constant of the same name, which is a number of
 * minutes.
 */
const date =
  (make: Way, day: DateTime): Way =>
  async (services, title) => {
    await make(services, title);
    await rescheduleTodo(services, find(services, title).id, day);
  };
/**
 * The fields are JSON, with times as ISO text. A start without an hour, such as `2026-03-11`, is
 * expected to keep the meeting's 10:00.
 */
const say =
  (make: Way, fields: JsonObject): Way =>
  async (services, title) => {
    await make(services, title);
    await updateItem(services, find(services, title), fields);
  };
/**
 * Undoes a change through the action of the toast it leaves behind. The start is read before the
 * action runs, for the wait to have something to compare with. Without an action nothing would
 * move, and the wait would run out and fail the test. It shows merely that the start has changed;
 * that the old one is back follows from the ring at 11:50, ten minutes before 12:00.
 */
const takeBack =
  (change: Way): Way =>
  async (services, title) => {
    await change(services, title);
    const { start } = find(services, title);
    services.get(toastCenterKey).toast.value?.action?.run();
    await vi.waitFor(() => expect(find(services, title).start).not.toEqual(start));
  };

/**
 * Reads the lists of both managers anew, so a call after a change sees the changed item. The first
 * match is returned, which is why titles must differ; in the table they do, being its keys. If
 * there is none, the test fails here.
 */
function find(services: Services, title: string): AgendaItem {
  const items = [...services.get(eventManagerKey).events, ...services.get(todoManagerKey).todos];
  return items.find(item => item.title === title) ?? expect.unreachable();
}

const meeting = { start: DateTime.wall(2026, 3, 10, 10), end: DateTime.wall(2026, 3, 10, 11) };
/**
 * Start and end are the same day, so the end day belongs to the item. Nine hours after the start
 * means 09:00 on 11 March.
 */
const wholeDay = { start: DateTime.wall(2026, 3, 11), end: DateTime.wall(2026, 3, 11), allDay: true };
/**
 * A week after the meeting, for items that are dragged nearer. With a reminder one day ahead and a
 * new start on 10 March at 10:00, the reminder would fall on 9 March, before the test begins; it
 * is expected at the start instead.
 */
const later = { start: DateTime.wall(2026, 3, 17, 10), end: DateTime.wall(2026, 3, 17, 11) };
const trip = { ...wholeDay, end: DateTime.wall(2026, 3, 13) };
const due = { start: DateTime.wall(2026, 3, 10, 12) };
/**
 * Three days in a row: from 10 March these are the 10th, 11th and 12th.
 */
const daily = { recurrence: new RecurrenceRule({ frequency: 'daily', count: 3 }) };

/** The ways to make an item, and when it rings then. */
const ways: Readonly<Record<string, readonly [Way, ...rings: string[]]>> = {
  '日程 开始前': [event({ ...meeting, ...relative('beforeStart', 10) }), '03-10 09:50'],
  '日程 开始时': [event({ ...meeting, ...relative('beforeStart', 0) }), '03-10 10:00'],
  '日程 开始后，到结束': [event({ ...meeting, ...relative('afterStart', hour) }), '03-10 11:00'],
  '日程 开始后，第二天': [event({ ...meeting, ...relative('afterStart', day) }), '03-11 10:00'],
  '日程 结束前': [event({ ...meeting, ...relative('beforeEnd', 15) }), '03-10 10:45'],
  '日程 结束时': [event({ ...meeting, ...relative('beforeEnd', 0) }), '03-10 11:00'],
  '日程 指定时间，之前': [event({ ...meeting, ...at(10, 8) }), '03-10 08:00'],
  '日程 指定时间，结束后': [event({ ...meeting, ...at(10, 18) }), '03-10 18:00'],
  '日程 指定时间，很久以后': [event({ ...meeting, ...at(19, 18) }), '03-19 18:00'],
  '日程 没有结束时间': [event({ start: meeting.start, ...relative('afterStart', hour) }), '03-10 11:00'],
  '日程 纽约时间': [
    event({
      start: DateTime.wall(2026, 3, 10, 9),
      startTimezone: 'America/New_York',
      ...relative('beforeStart', 0),
    }),
    '03-10 21:00',
  ],
  '全天 当天9点': [event({ ...wholeDay, ...relative('afterStart', 9 * hour) }), '03-11 09:00'],
  '全天 前一天': [event({ ...wholeDay, ...relative('beforeStart', 15 * hour) }), '03-10 09:00'],
  '全天 指定时间，之后': [event({ ...wholeDay, ...at(12, 9) }), '03-12 09:00'],
  '多天 最后一天': [event({ ...trip, ...at(13, 9) }), '03-13 09:00'],
  '多天 结束后': [event({ ...trip, ...at(15, 9) }), '03-15 09:00'],
  '待办 到期时': [todo({ ...due, ...relative('beforeStart', 0) }), '03-10 12:00'],
  '待办 过期两天': [todo({ ...due, ...relative('afterStart', 2 * day) }), '03-12 12:00'],
  '待办 指定时间，很久以后': [todo({ ...due, ...at(20, 8) }), '03-20 08:00'],
  '待办 全天': [todo({ ...wholeDay, ...relative('afterStart', 9 * hour) }), '03-11 09:00'],
  '每天 日程': [
    event({ ...meeting, ...daily, ...relative('beforeStart', 5) }),
    ...['03-10 09:55', '03-11 09:55', '03-12 09:55'],
  ],
  '每天 待办': [
    todo({ ...due, ...daily, ...relative('afterStart', 30) }),
    ...['03-10 12:30', '03-11 12:30', '03-12 12:30'],
  ],
  '每天 指定时间，最后一天以后': [event({ ...meeting, ...daily, ...at(14, 8) }), '03-14 08:00'],
  '提醒时间已过 日程': [event({ ...meeting, ...relative('beforeStart', day) }), '03-10 10:00'],
  '提醒时间已过 全天': [event({ ...wholeDay, ...relative('beforeStart', 2 * day) }), '03-11 09:00'],
  '提醒时间已过 每天': [
    todo({ start: DateTime.wall(2026, 3, 10, 7, 5), ...daily, ...relative('beforeStart', 10) }),
    ...['03-10 07:05', '03-11 06:55', '03-12 06:55'],
  ],
  '拖近 日程': [
    drag(event({ ...later, ...relative('beforeStart', day) }), { start: meeting.start }),
    '03-10 10:00',
  ],
  '提前 指定时间': [
    drag(event({ ...later, ...at(16, 20) }), { start: DateTime.wall(2026, 3, 13, 10) }),
    '03-12 20:00',
  ],
  '拖到 几点': [
    drag(event({ ...wholeDay, ...relative('afterStart', 9 * hour) }), { ...meeting, allDay: false }),
    '03-10 09:50',
  ],
  '拖到 全天': [
    drag(event({ ...meeting, ...relative('beforeStart', 10) }), { start: wholeDay.start, allDay: true }),
    '03-11 09:00',
  ],
  '改期，撤销': [
    takeBack(date(todo({ ...due, ...relative('beforeStart', 10) }), DateTime.wall(2026, 3, 17))),
    '03-10 11:50',
  ],
  '收集箱 设置日期': [date(todo({}), DateTime.wall(2026, 3, 12)), '03-12 09:00'],
  '收集箱 设为今天': [date(todo({ reminders: [] }), DateTime.wall(2026, 3, 10)), '03-10 09:00'],
  '待办 推迟一天': [
    date(todo({ ...due, ...relative('beforeStart', 2 * day) }), DateTime.wall(2026, 3, 11)),
    '03-11 12:00',
  ],
  '收集箱 助手改到几点': [say(todo({}), { start: '2026-03-10T15:00:00' }), '03-10 14:50'],
  '日程 助手改到明天': [
    say(event({ ...meeting, ...relative('beforeStart', 2 * day) }), { start: '2026-03-11' }),
    '03-11 10:00',
  ],
};

/**
 * Drops the function of each row and keeps its times, in the shape that `heard` has: title to
 * list, in order of ringing.
 */
const expected = Object.fromEntries(Object.entries(ways).map(([title, [, ...rings]]) => [title, rings]));

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
});

/** Makes an item in each of these ways on one device, and notes when each was heard of. */
async function makeAll() {
  // The times in the table hold for this zone. A start at 09:00 in New York on 10 March, already
  // summer time there, is 21:00 here.
  const timeZone = findZone('Asia/Shanghai') ?? expect.unreachable();
  const device = await createTestDevice({ now: begin, timeZone });
  const services = await startServices(device);
  // One after the other, because a way may read the current toast, which the next way could
  // replace.
  for (const [title, [make]] of Object.entries(ways)) await make(services, title);
  const notifications = services.get(notificationManagerKey);
  // Awaited so that the plan is up to date before a test moves the clock, reopens the device or
  // reads `upcoming`.
  await notifications.rebuildLocalReminders();
  // Each title starts with an empty list, so that a way that stays silent shows up as empty in the
  // comparison.
  const heard: Record<string, string[]> = Object.fromEntries(Object.keys(ways).map(title => [title, []]));
  const note = (title: string, instant: number) => {
    // Cuts month to minute out of the ISO text: `2026-03-10T09:50:00` becomes `03-10 09:50`.
    const shown = DateTime.fromInstant(instant).toDeviceTime().toIso();
    heard[title]?.push(shown.slice(5, 16).replace('T', ' '));
  };
  return { device, services, notifications, heard, note };
}

test('rings with a window, and stays to be read', async () => {
  const { device, services, heard, note } = await makeAll();
  await using _ = device;
  const { notices } = services.get(ringingRemindersKey);
  for (let time = 0; time < days * day; time += 5) {
    // Remembers how many had rung before this step, so that the slice below holds just the new
    // ones.
    const { length } = device.ringer.rung;
    device.clock.advance(5 * minute);
    // Gives the promises set off by the clock a turn to finish; without it the notices could still
    // be those of the step before.
    await nextTurn();
    // What somebody reads who looks up some minutes later.
    const read = notices.value.map(({ reminder }) => reminder.title);
    // A ring counts if its notice is still there when the step ends. One due at 09:50 falls
    // between 09:48 and 09:53, so its notice must last three minutes. Noted is the planned time,
    // not that of the look.
    for (const { reminder } of device.ringer.rung.slice(length)) {
      if (read.includes(reminder.title)) note(reminder.title, reminder.time);
    }
  }
  expect(heard).toEqual(expected);
});

test('rings without a window', async () => {
  const { device, heard, note } = await makeAll();
  // No services are started on the reopened device, so what rings comes from what it kept.
  await using closed = await device.reopen();
  closed.clock.advance(days * day * minute);
  for (const { reminder } of closed.ringer.rung) note(reminder.title, reminder.time);
  expect(heard).toEqual(expected);
});

test('rings on a closed phone', async () => {
  const { device, notifications, heard, note } = await makeAll();
  const { clock } = device;
  await using _ = device;
  await using server = await PushServer.start(clock);
  // Uses the same clock as the device and the push server. Disposal runs in reverse order, so the
  // service ends before the device whose folder holds its database.
  await using service = await TestSync.open(join(device.dataFolder, 'service.db'), clock, server.agent);
  const [phone] = (await service.addUser(1)) as [ReportingDevice];
  await phone.subscribe(server.subscription());
  // Without a plan there would be no rows to report, and the comparison at the end would fail.
  const items = [...rowsByItem(notifications.upcoming ?? []).values()];
  await phone.report(...items.flatMap(({ rows }) => rows));
  let arrive = server.cutOff();
  for (let time = 0; time < days * day; time += 5) {
    clock.instant += 5 * minute;
    await service.sendReminders();
    // The phone finds a network twice an hour.
    if (time % 30 > 0) continue;
    // Lets in what has been held back, then cuts the phone off again at once. This happens at
    // 07:03, 07:33 and so on, so a push sent at 09:53 waits until 10:03.
    arrive();
    arrive = server.cutOff();
    // Empties the list while reading, so that no push is counted twice. The time noted is the one
    // in the push, which makes the delay irrelevant.
    for (const text of server.received.splice(0)) {
      const { title, trigger_time }: PushedReminder = JSON.parse(text);
      note(title, trigger_time);
    }
  }
  expect(heard).toEqual(expected);
});

test('a whole day that is written, or gets its day, once its usual hour is over is silent', async () => {
  // At 14:10 the hour of 09:00 is past. The table has the counterpart: an item dated to the same
  // day at 06:58 does ring at 09:00.
  await using device = await createTestDevice({ now: DateTime.wall(2026, 3, 10, 14, 10) });
  const services = await startServices(device);
  const today = DateTime.wall(2026, 3, 10);
  const reminded = { allDay: true, ...relative('afterStart', 9 * hour) };
  await todo({ start: today, ...reminded })(services, '今天');
  await date(todo({ start: today.addDays(-1), ...reminded }), today)(services, '昨天的');
  await date(todo({}), today)(services, '收集箱');
  await event({ start: today, end: today, ...reminded })(services, '日程');
  const notifications = services.get(notificationManagerKey);
  await notifications.rebuildLocalReminders();
  // Closed phones are told what is in there.
  expect(notifications.upcoming).toEqual([]);
  // Runs on to 14:10 of the next day, so a reminder put off to the following morning would be
  // noticed too.
  device.clock.advance(day * minute);
  expect(device.ringer.rung).toEqual([]);
});

test('whatever is dated, dragged and postponed, it is told once', async () => {
  // `node scripts/run.mjs reminder_runs` has many more.
  expect(await liveAtRandom(3, 2)).toEqual([]);
});
