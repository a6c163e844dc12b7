/*
 * Runs a simulated day of reminders, one hour per step, and compares the mails sent by the service
 * with the items that were due. In each step the devices that are present make three edits, sync
 * until nothing waits, and then all clocks jump to just after the half hour, when a reminder may
 * be due. The first step whose mails differ ends the run and returns the log; an empty list means
 * that every step was right. The service and both devices have clocks of their own, which must be
 * moved together through `pass`.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { ManualClock } from '../../host/testing/manual_clock.ts';
import { DateTime } from '../../src/base/time/date_time.ts';
import { microsPerMinute } from '../../src/base/time/duration.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../../src/events/model/event_reminder.ts';
import { TodoItem } from '../../src/events/model/todo_item.ts';
import { eventManagerKey } from '../../src/events/store/event_manager.ts';
import { HttpError } from '../../src/platform/http.ts';
import { cloudReminderServiceKey } from '../../src/reminders/cloud/cloud_reminder_service.ts';
import { notificationManagerKey } from '../../src/reminders/plan/notification_manager.ts';
import { TestService } from '../servers/test_service.ts';
import { CloudDevice } from './cloud_device.ts';
import { randomFrom } from './random.ts';

const anna = ['anna@example.com', 'secret'] as const;
const minute = 60_000;
const hour = 60 * minute;
/**
 * The trigger is in microseconds, whereas `minute` and `hour` are in milliseconds like the clocks.
 */
const tenBefore = new EventReminder({
  trigger: ReminderTrigger.relative('beforeStart', 10 * microsPerMinute),
});

type Edit = Partial<Pick<TodoItem, 'start' | 'end' | 'star'>>;

/** The events and todos of a device, which are reminded of alike. */
function itemsOf({ services, todos }: CloudDevice) {
  const events = services.get(eventManagerKey);
  return [
    ...todos.todos.map(({ id, title, start }) => ({
      ...{ id, title, start },
      change: (edit: Edit) => todos.updateTodo(id, todo => todo.copyWith(edit)),
      remove: () => todos.deleteTodo(id),
    })),
    ...events.events.map(({ id, title, start }) => ({
      ...{ id, title, start },
      change: (edit: Edit) => events.saveEvent(id, event => event.copyWith(edit)),
      remove: () => events.deleteEvent(id),
    })),
  ];
}

/**
 * Somebody works at random on two devices, of which one is often away or killed, and answers get lost. Once an hour something
 * may be due. Gives what was mailed and should not have been, or the other way round.
 */
export async function remindAtRandom(seed: number, hours = 20): Promise<readonly string[]> {
  const random = randomFrom(seed);
  const pick = <T>(choices: readonly T[]): T => choices[Math.floor(random() * choices.length)] as T;
  const clock = new ManualClock(DateTime.wall(2025, 6, 18, 9).instant);
  await using service = await TestService.start({ clock });
  await service.signUp(...anna);
  await using a = await CloudDevice.start(service);
  await using b = await CloudDevice.start(service);
  const devices = [a, b];
  for (const device of devices) await device.signIn(...anna);
  // Devices that are away are moved on as well, or their time would fall behind that of the
  // service.
  const pass = (milliseconds: number) => {
    for (const each of [clock, ...devices.map(({ device }) => device.clock)]) each.advance(milliseconds);
  };
  const away = new Set<CloudDevice>();
  for (const each of devices) {
    const { http } = each.device;
    const send = http.send.bind(http);
    // The set is looked at on each request, so changing `away` at the start of a step is enough to
    // cut a device off or bring it back.
    http.send = request => {
      if (away.has(each)) throw new HttpError('unreachable', 'There is no network');
      return send(request);
    };
  }

  /** Syncs until each device that is there has sent and fetched everything. */
  async function settle(present: readonly CloudDevice[]) {
    // Everything here runs on manual clocks, so delays would never end by themselves. Each real
    // millisecond lets 100 simulated ones pass.
    const passing = setInterval(() => pass(100), 1);
    const isSent = () => present.every(({ queue }) => queue.waiting.length === 0);
    // At least 3 rounds, so that each device can also fetch what the other sent later, and at most
    // 30 if a queue does not empty.
    for (let round = 0; round < 3 || (round < 30 && !isSent()); round++) {
      for (const device of present) {
        await device.engine.pullAll();
        for (let turn = 0; turn < 5; turn++) {
          await nextTurn();
          await device.queue.whenQuiet();
        }
        await device.services.get(notificationManagerKey).rebuildLocalReminders();
        await device.services.get(cloudReminderServiceKey).reconcile();
      }
    }
    clearInterval(passing);
  }

  const log: string[] = [];
  const start = clock.instant;
  for (let step = 1; step <= hours; step++) {
    const isAway = random() < 0.5;
    const present = isAway ? [pick(devices)] : devices;
    away.clear();
    for (const device of devices) if (!present.includes(device)) away.add(device);
    // Up to six answers may get lost during the edits. `end` is called before settling.
    const end = random() < 0.5 ? service.fault('lost', { times: Math.ceil(random() * 6) }) : () => {};
    for (let edit = 0; edit < 3; edit++) {
      const device = pick(present);
      const item = pick([...itemsOf(device), undefined]);
      // In step 1 this is 9:40, 10:40 or 11:40, so the reminder ten minutes earlier falls on 9:30,
      // the half hour of this step, or on that of one of the next two. From step 14 on the hour
      // can reach 24, which has to carry over into the next day.
      const due = DateTime.wall(2025, 6, 18, 8 + step + Math.floor(random() * 3), 40);
      const name = `${devices.indexOf(device) === 0 ? 'a' : 'b'}`;
      const what = random();
      if (!item || what < 0.3) {
        // The id is also the title and has no blank, because the first word of a mail's subject is
        // compared with it.
        const id = `t${step}.${edit}`;
        log.push(`${name} adds ${id} at ${due.toIso()}`);
        const fields = { id, title: id, start: due, end: due, reminders: [tenBefore] };
        if (edit === 0) await device.services.get(eventManagerKey).addEvent(new CalendarEvent(fields));
        else await device.todos.addTodo(new TodoItem(fields));
      } else if (what < 0.7) {
        log.push(`${name} moves ${item.id} to ${due.toIso()}`);
        await item.change({ start: due, end: due });
      } else if (what < 0.8) {
        log.push(`${name} deletes ${item.id}`);
        await item.remove();
      } else if (what < 0.9) {
        log.push(`${name} notes something about ${item.id}`);
        await item.change({ star: random() < 0.5 });
      } else {
        log.push(`${name} is killed`);
        await device.kill();
      }
    }
    end();
    await settle(present);
    const half = start + (step - 1) * hour + hour / 2;
    // Settling takes simulated time. Past the half hour a reminder might already have been due
    // before all was synced, and the comparison would mean nothing.
    if (clock.instant > half) return [`seed ${seed}`, 'Too slow', ...log];
    // Edits are made only on present devices, and these have just settled, so the first of them
    // speaks for all.
    const [sure] = present;
    const wanted = sure ? itemsOf(sure).filter(({ start: due }) => due?.instant === half + 10 * minute) : [];
    const expected = wanted.map(({ title }) => title).toSorted();
    // One second past the half hour, so that a reminder due exactly then is included.
    pass(half - clock.instant + 1000);
    const mailed = (await service.sendReminders(clock))
      .map(subject => subject.split(' ')[0] ?? '')
      .toSorted();
    log.push(`${present.length} there, mailed: ${mailed}`);
    // Both lists are sorted, so the order of the mails does not matter, but a mail sent twice
    // does.
    if (mailed.join() !== expected.join()) return [`seed ${seed}`, ...log, `expected: ${expected}`];
    pass(start + step * hour - clock.instant);
  }
  return [];
}
