import { join } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { createTestDevice } from '../../host/testing/test_device.ts';
import { startServices } from '../../src/app/start/fixtures/start_services.ts';
import { DateTime } from '../../src/base/time/date_time.ts';
import { deviceTimeZone, setDeviceTimeZone } from '../../src/base/time/device_zone.ts';
import { microsPerMinute } from '../../src/base/time/duration.ts';
import { findZone } from '../../src/calendar_core/time/zone_database.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../../src/events/model/event_reminder.ts';
import { TodoItem } from '../../src/events/model/todo_item.ts';
import { eventManagerKey } from '../../src/events/store/event_manager.ts';
import type { PushedReminder } from '../../src/platform/pushed_reminder.ts';
import { rowsByItem } from '../../src/reminders/cloud/reminder_rows.ts';
import { notificationManagerKey } from '../../src/reminders/plan/notification_manager.ts';
import { rescheduleTodo } from '../../src/todos/actions/reschedule_todo.ts';
import { todoManagerKey } from '../../src/todos/changes/todo_manager.ts';
import { PushServer } from '../servers/push_server.ts';
import { type TestDevice as ReportingDevice, TestSync } from '../servers/test_sync.ts';
import { randomFrom } from './random.ts';

const home = 'Asia/Shanghai';
const zones = [home, 'Europe/London', 'America/Los_Angeles', 'Asia/Tokyo', 'Pacific/Auckland'];
const minutesOfStep = 10;
const step = minutesOfStep * 60_000;
const stepsOfHour = 6;

/**
 * Somebody lives for some days with a phone that lies closed but for a few looks, and flies now and then. What has a time is to
 * be heard once, when the clock there shows it. Gives what has happened where it was not.
 */
export async function flyAtRandom(seed: number, days = 7): Promise<readonly string[]> {
  const random = randomFrom(seed);
  const below = (count: number) => Math.floor(random() * count);
  const zoneOf = (name: string) => findZone(name) ?? deviceTimeZone();
  // Reminders ring half-way between two steps.
  const now = DateTime.wall(2026, 3, 10, 7, minutesOfStep / 2);
  await using device = await createTestDevice({ now, timeZone: zoneOf(home) });
  const { clock } = device;
  const services = await startServices(device);
  const [todos, events] = [services.get(todoManagerKey), services.get(eventManagerKey)];
  await using server = await PushServer.start(clock);
  await using service = await TestSync.open(join(device.dataFolder, 'service.db'), clock, server.agent);
  const [phone] = (await service.addUser(1)) as [ReportingDevice];
  await phone.subscribe(server.subscription());

  const shownNow = () => DateTime.inZone(clock.instant, deviceTimeZone()).asWall();
  const log = [`seed ${seed}`];
  const say = (text: string) => log.push(`${minuteOf(shownNow())} ${deviceTimeZone().name}: ${text}`);
  /** When each item is to be heard, as clocks show it. */
  const ringing = new Map<string, string>();
  /** "ITEM TIME" */
  const heard = new Set<string>();
  /**
   * As `heard`, for reminders that were over before a flight. Nobody says on a closed phone that they are ahead once
   * more.
   */
  const unsure = new Set<string>();
  let reported: readonly string[] = [];

  /**
   * Notes when an item is to be heard. One that got its time when the moment of its reminder was over is told as it
   * begins.
   */
  function note(id: string, start: DateTime | null, reminders: readonly EventReminder[] | null): void {
    if (!start) return;
    const moment = start.add(-(reminders?.[0]?.trigger.offset ?? 0));
    const isAhead = moment.isAfter(shownNow());
    ringing.set(id, minuteOf(isAhead ? moment : start));
    if (!isAhead) unsure.add(`${id} ${minuteOf(moment)}`);
    say(`${id} is at ${minuteOf(start)} now`);
  }

  async function edit(): Promise<void> {
    const known = [...todos.todos, ...events.events];
    const item = known[below(known.length + 2)];
    const start = shownNow().add((minutesOfStep / 2 + minutesOfStep * below(180)) * microsPerMinute);
    const what = random();
    const change = (fields: Partial<Pick<TodoItem, 'start' | 'end' | 'star'>>) =>
      item instanceof TodoItem
        ? todos.updateTodo(item.id, todo => todo.copyWith(fields))
        : events.saveEvent(item?.id ?? '', event => event.copyWith(fields));
    if (!item || what < 0.3) {
      const id = `i${log.length}`;
      const trigger = ReminderTrigger.relative('beforeStart', minutesOfStep * below(3) * microsPerMinute);
      const fields = { id, title: id, start, end: start, reminders: [new EventReminder({ trigger })] };
      if (random() < 0.5) await events.addEvent(new CalendarEvent(fields));
      else await todos.addTodo(new TodoItem(fields));
      note(id, start, fields.reminders);
    } else if (what < 0.6) {
      await change({ start, end: start });
      note(item.id, start, item.reminders);
    } else if (what < 0.8 && item instanceof TodoItem) {
      await rescheduleTodo(services, item.id, shownNow().addDays(1));
      note(item.id, todos.getTodo(item.id)?.start ?? null, item.reminders);
    } else if (what < 0.9) {
      await change({ star: !item.star });
    } else {
      if (item instanceof TodoItem) await todos.deleteTodo(item.id);
      else await events.deleteEvent(item.id);
      ringing.delete(item.id);
      say(`${item.id} is deleted`);
    }
  }

  /** Lets somebody look at the phone, do a few things, and lock it. */
  async function open(): Promise<void> {
    await phone.use();
    for (let count = below(4); count > 0; count--) await edit();
    const notifications = services.get(notificationManagerKey);
    await notifications.rebuildLocalReminders();
    const items = rowsByItem(notifications.upcoming ?? []);
    await phone.withdraw(...reported.filter(id => !items.has(id)));
    await phone.report(...[...items.values()].flatMap(({ rows }) => rows));
    reported = [...items.keys()];
  }

  /**
   * Shows the pushes that have come. Gives those that make themselves heard, and those that will when they come again.
   */
  async function listen() {
    const titles: string[] = [];
    const early: string[] = [];
    for (const text of server.received.splice(0)) {
      const push: PushedReminder = JSON.parse(text);
      const { comes_again } = await phone.noteShown(push);
      (comes_again ? early : titles).push(push.title);
    }
    return { titles: titles.sort(), early };
  }

  async function land(zone: string, arrive: () => void): Promise<void> {
    const before = shownNow();
    const former = deviceTimeZone();
    device.timeZone.set(zoneOf(zone));
    // The app notices the new zone by itself.
    setDeviceTimeZone(former);
    device.timeZone.changes.notify();
    while (deviceTimeZone() !== zoneOf(zone)) await nextTurn();
    phone.timeZone = zone;
    arrive();
    const { titles: late, early } = await listen();
    say(`lands, and hears ${late}`);
    for (const id of late) {
      const time = ringing.get(id) ?? '';
      heard.add(`${id} ${time}`);
      if (time > minuteOf(shownNow())) log.push(`too early: ${id}`);
    }
    // Where the clock has gone back, only the phone knows what it had passed already.
    if (shownNow().isAfter(before) || random() < 0.5) await open();
    else {
      for (const [id, time] of ringing)
        if (time <= minuteOf(before) && !early.includes(id)) unsure.add(`${id} ${time}`);
    }
  }

  await open();
  let flight: { readonly end: number; land(): Promise<void> } | null = null;
  for (let time = 0; time < days * 24 * stepsOfHour; time++) {
    if (flight && time >= flight.end) {
      await flight.land();
      flight = null;
    } else if (!flight && random() < 0.01) {
      const zone = zones[below(zones.length)] ?? home;
      const arrive = server.cutOff();
      flight = { end: time + (2 + below(12)) * stepsOfHour, land: () => land(zone, arrive) };
      say(`takes off to ${zone}`);
    } else if (!flight && random() < 0.04) {
      await open();
    }
    clock.instant += step;
    await service.sendReminders();
    if (flight) continue;
    const shown = minuteOf(shownNow().add((-minutesOfStep / 2) * microsPerMinute));
    const due = [...ringing]
      .filter(([id, at]) => at === shown && !heard.has(`${id} ${at}`))
      .map(([id]) => id);
    const { titles } = await listen();
    for (const id of due) heard.add(`${id} ${shown}`);
    if (titles.length > 0) say(`hears ${titles}`);
    const isSure = (id: string) => !unsure.has(`${id} ${shown}`);
    if (titles.filter(isSure).join() !== due.filter(isSure).sort().join())
      return [...log, `expected: ${due}`];
  }
  return log.some(line => line.startsWith('too early')) ? log : [];
}

function minuteOf(time: DateTime): string {
  return time.toIso().slice(0, 16);
}
