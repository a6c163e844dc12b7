import { join } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice } from '../../host/testing/test_device.ts';
import { PushServer } from '../../tests/servers/push_server.ts';
import { type TestDevice as ReportingDevice, TestSync } from '../../tests/servers/test_sync.ts';
import { startServices } from '../app/start/fixtures/start_services.ts';
import type { Services } from '../app_state/services.ts';
import { DateTime } from '../base/time/date_time.ts';
import { microsPerMinute } from '../base/time/duration.ts';
import { RecurrenceRule } from '../calendar_core/recurrence/recurrence_rule.ts';
import { findZone } from '../calendar_core/time/zone_database.ts';
import { CalendarEvent } from '../events/model/calendar_event.ts';
import { EventReminder, type RelativeTriggerType, ReminderTrigger } from '../events/model/event_reminder.ts';
import { TodoItem } from '../events/model/todo_item.ts';
import { eventManagerKey } from '../events/store/event_manager.ts';
import type { PushedReminder } from '../platform/pushed_reminder.ts';
import { todoManagerKey } from '../todos/changes/todo_manager.ts';
import { rowsByItem } from './cloud/reminder_rows.ts';
import { notificationManagerKey } from './plan/notification_manager.ts';
import { ringingRemindersKey } from './ringing/ringing_reminders.ts';

const minute = 60_000;
const hour = 60;
const day = 24 * hour;
/** A Tuesday. What rings in a step of five minutes does it in the middle. */
const begin = DateTime.wall(2026, 3, 10, 6, 58);
const days = 12;

/** Makes an item with this title. */
type Way = (services: Services, title: string) => Promise<unknown>;

const remind = (...triggers: readonly ReminderTrigger[]) => ({
  reminders: triggers.map(trigger => new EventReminder({ trigger })),
});
const relative = (type: RelativeTriggerType, minutes: number) =>
  remind(ReminderTrigger.relative(type, minutes * microsPerMinute));
const at = (...time: [day: number, hour: number]) =>
  remind(ReminderTrigger.at(DateTime.wall(2026, 3, ...time)));

const event =
  (fields: Partial<CalendarEvent>): Way =>
  (services, title) =>
    services.get(eventManagerKey).addEvent(new CalendarEvent({ ...fields, title }));
const todo =
  (fields: Partial<TodoItem>): Way =>
  (services, title) =>
    services.get(todoManagerKey).addTodo(new TodoItem({ ...fields, title }));

const meeting = { start: DateTime.wall(2026, 3, 10, 10), end: DateTime.wall(2026, 3, 10, 11) };
const wholeDay = { start: DateTime.wall(2026, 3, 11), end: DateTime.wall(2026, 3, 11), allDay: true };
const trip = { ...wholeDay, end: DateTime.wall(2026, 3, 13) };
const due = { start: DateTime.wall(2026, 3, 10, 12) };
const daily = { recurrence: new RecurrenceRule({ frequency: 'daily', count: 3 }) };

/** However an item is made: when it rings. */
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
};

const expected = Object.fromEntries(Object.entries(ways).map(([title, [, ...rings]]) => [title, rings]));

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
});

/** All of them on one device, and when each was heard of. */
async function makeAll() {
  const timeZone = findZone('Asia/Shanghai') ?? expect.unreachable();
  const device = await createTestDevice({ now: begin, timeZone });
  const services = await startServices(device);
  for (const [title, [make]] of Object.entries(ways)) await make(services, title);
  const notifications = services.get(notificationManagerKey);
  await notifications.rebuildLocalReminders();
  const heard: Record<string, string[]> = Object.fromEntries(Object.keys(ways).map(title => [title, []]));
  const note = (title: string, instant: number) => {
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
    const { length } = device.ringer.rung;
    device.clock.advance(5 * minute);
    await nextTurn();
    // Whoever looks up some minutes later.
    const read = notices.value.map(({ reminder }) => reminder.title);
    for (const { reminder } of device.ringer.rung.slice(length)) {
      if (read.includes(reminder.title)) note(reminder.title, reminder.time);
    }
  }
  expect(heard).toEqual(expected);
});

test('rings without a window', async () => {
  const { device, heard, note } = await makeAll();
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
  await using service = await TestSync.open(join(device.dataFolder, 'service.db'), clock, server.agent);
  const [phone] = (await service.addUser(1)) as [ReportingDevice];
  await phone.subscribe(server.subscription());
  const items = [...rowsByItem(notifications.upcoming ?? []).values()];
  await phone.report(...items.flatMap(({ rows }) => rows));
  let arrive = server.cutOff();
  for (let time = 0; time < days * day; time += 5) {
    clock.instant += 5 * minute;
    await service.sendReminders();
    // It finds a network twice an hour.
    if (time % 30 > 0) continue;
    arrive();
    arrive = server.cutOff();
    for (const text of server.received.splice(0)) {
      const { title, trigger_time }: PushedReminder = JSON.parse(text);
      note(title, trigger_time);
    }
  }
  expect(heard).toEqual(expected);
});
