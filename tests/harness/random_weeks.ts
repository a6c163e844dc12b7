import { join } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { createTestDevice } from '../../host/testing/test_device.ts';
import { updateItem } from '../../src/ai/items/update_item.ts';
import { startServices } from '../../src/app/start/fixtures/start_services.ts';
import type { Services } from '../../src/app_state/services.ts';
import type { Clock } from '../../src/base/time/clock.ts';
import { DateTime } from '../../src/base/time/date_time.ts';
import { microsPerHour, microsPerMinute } from '../../src/base/time/duration.ts';
import { recurrenceExpanderKey } from '../../src/calendar_core/recurrence/recurrence_expander.ts';
import { RecurrenceRule } from '../../src/calendar_core/recurrence/recurrence_rule.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../../src/events/model/event_reminder.ts';
import { TodoItem } from '../../src/events/model/todo_item.ts';
import { withUsualReminders } from '../../src/events/operations/default_reminders.ts';
import { moveOccurrenceWithScope } from '../../src/events/operations/move_occurrence.ts';
import { agendaItemsKey } from '../../src/events/range/agenda_items.ts';
import type { AgendaItem } from '../../src/events/range/item_source.ts';
import { occurrencesOf } from '../../src/events/range/occurrences.ts';
import { eventManagerKey } from '../../src/events/store/event_manager.ts';
import type { PushedReminder } from '../../src/platform/pushed_reminder.ts';
import { rowsByItem } from '../../src/reminders/cloud/reminder_rows.ts';
import { notificationManagerKey } from '../../src/reminders/plan/notification_manager.ts';
import { occasionId } from '../../src/reminders/plan/reminder_source.ts';
import { rescheduleTodo } from '../../src/todos/actions/reschedule_todo.ts';
import { todoManagerKey } from '../../src/todos/changes/todo_manager.ts';
import { toastCenterKey } from '../../src/ui_common/feedback/toast_center.ts';
import { PushServer } from '../servers/push_server.ts';
import { TestSync } from '../servers/test_sync.ts';
import { randomFrom } from './random.ts';

const minute = 60_000;
const step = 5 * minute;
const stepsOfDay = (24 * 60) / 5;

/**
 * Somebody dates, drags, postpones and edits at random for so many days, while a phone of the account lies closed. What comes
 * to its time must be told by then, once on each of the two. Gives what was not, after what was done.
 */
export async function liveAtRandom(seed: number, days = 21): Promise<readonly string[]> {
  const random = randomFrom(seed);
  // The clock begins in the middle of a step, where all is told that is due in it.
  await using device = await createTestDevice({ now: DateTime.wall(2026, 3, 10, 6, 58) });
  const { clock, ringer } = device;
  const services = await startServices(device);
  const notifications = services.get(notificationManagerKey);
  await using server = await PushServer.start(clock);
  await using service = await TestSync.open(join(device.dataFolder, 'service.db'), clock, server.agent);
  const [phone] = await service.addUser(1);
  await phone?.subscribe(server.subscription());

  let reported: readonly string[] = [];
  async function report(): Promise<void> {
    await notifications.rebuildLocalReminders();
    const items = rowsByItem(notifications.upcoming ?? []);
    await phone?.withdraw(...reported.filter(id => !items.has(id)));
    await phone?.report(...[...items.values()].flatMap(({ rows }) => rows));
    reported = [...items.keys()];
  }

  const log: string[] = [];
  /**
   * The occasions that were told on each device: the ids of reminders without what tells apart those for the same time.
   */
  const told: Record<string, string[]> = { desktop: [], phone: [] };
  const occasionOf = (id = '') => id.slice(0, id.lastIndexOf('|') + 1);
  for (let count = 0; count < days * stepsOfDay; count++) {
    const isAwake = clock.now.hour >= 7;
    for (let edits = isAwake && random() < 0.15 ? 3 : 0; edits > 0; edits--) {
      const what = await editAtRandom(services, clock, { name: `i${log.length}`, random });
      log.push(`${clock.now.toIso().slice(5, 16)} ${what}`);
    }
    await report();
    const [from, { length }] = [clock.instant, ringer.rung];
    clock.advance(step);
    await nextTurn();
    await service.sendReminders();
    told.desktop?.push(...ringer.rung.slice(length).map(({ reminder }) => occasionOf(reminder.id)));
    const pushes = server.received.splice(0).map((text): PushedReminder => JSON.parse(text));
    told.phone?.push(...pushes.map(({ reminder_id }) => occasionOf(reminder_id)));
    const wrong = begunBetween(services, from, clock.instant).flatMap(occasion =>
      Object.entries(told).flatMap(([where, occasions]) => {
        const times = occasions.filter(other => other === occasion).length;
        return times === 1 ? [] : `${occasion} was told ${times} times, ${where}`;
      }),
    );
    // A whole day is open for hours after it was told.
    for (const [where, occasions] of Object.entries(told)) {
      const again = occasions.find((occasion, index) => occasions.indexOf(occasion) < index);
      if (again) wrong.push(`${again} was told again, ${where}`);
    }
    if (wrong.length > 0) return [`seed ${seed}`, ...log, ...wrong];
  }
  return [];
}

/** The items that were open when their time came, between two moments. For whole days it is their usual hour. */
function begunBetween(services: Services, from: number, until: number): readonly string[] {
  const expander = services.get(recurrenceExpanderKey);
  const today = Math.floor(from / (24 * 60 * minute));
  const kinds: Readonly<Record<string, readonly AgendaItem[]>> = {
    event: services.get(eventManagerKey).events,
    todo: services.get(todoManagerKey).todos,
  };
  return Object.entries(kinds).flatMap(([kind, items]) =>
    items.flatMap(item =>
      occurrencesOf(item, { first: today - 1, last: today + 1 }, expander).flatMap(occurrence => {
        const start = item.deviceStart(occurrence.start);
        if (!start || (item instanceof TodoItem && item.isCompletedFor(occurrence.start))) return [];
        const { instant } = item.allDay ? start.with({ hour: 9 }) : start;
        return instant > from && instant <= until ? occasionId(kind, item.id, start) : [];
      }),
    ),
  );
}

interface Choice {
  /** The name of a new item. */
  readonly name: string;
  readonly random: () => number;
}

/** Does one thing, and gives what it was. */
async function editAtRandom(services: Services, clock: Clock, { name, random }: Choice): Promise<string> {
  const below = (limit: number) => Math.floor(random() * limit);
  const pick = <T>(choices: readonly T[]): T => choices[below(choices.length)] as T;
  const [events, todos] = [services.get(eventManagerKey), services.get(todoManagerKey)];
  const { today, now } = clock;
  const day = today.addDays(below(6));
  const time = day.with({ hour: 7 + below(15), minute: 5 * below(12) });
  const soon = now.with({ minute: 5 * Math.ceil(now.minute / 5) }).add(pick([5, 10, 30]) * microsPerMinute);
  const remind = (minutes: number) => [
    new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', minutes * microsPerMinute) }),
  ];
  const fields = {
    ...{ id: name, title: name, start: time, end: time.add(microsPerHour) },
    reminders: pick([null, ...[0, 10, 60, 24 * 60, 3 * 24 * 60].map(remind)]),
  };
  // No two of its days ring in the same minute: a phone would be told of that once.
  const daily = {
    ...{ start: soon, end: soon, reminders: remind(pick([0, 10, 60])) },
    recurrence: new RecurrenceRule({ frequency: 'daily', count: 3 }),
  };

  const open = [...events.events, ...todos.todos].filter(
    item =>
      !item.recurrence &&
      !(item instanceof TodoItem && item.isCompleted) &&
      !item.deviceStart()?.isBefore(item.allDay ? today : now),
  );
  const item = pick([...open, null]);
  const todo = item instanceof TodoItem ? item : null;
  const drag = (times: Parameters<typeof moveOccurrenceWithScope>[2]) =>
    item?.start && moveOccurrenceWithScope(services, services.get(agendaItemsKey).toViewEntry(item), times);

  const ways: Readonly<Record<string, () => unknown>> = {
    event: () => events.addEvent(withUsualReminders(services, new CalendarEvent(fields))),
    todo: () => todos.addTodo(withUsualReminders(services, new TodoItem(fields))),
    daily: () => events.addEvent(new CalendarEvent({ ...fields, ...daily })),
    inbox: () => todos.addTodo(new TodoItem({ id: name, title: name })),
    date: () => todo && rescheduleTodo(services, todo.id, day),
    undate: () => todo && rescheduleTodo(services, todo.id, null),
    drag: () => drag({ start: time, allDay: false }),
    near: () => drag({ start: soon, allDay: false }),
    wholeDay: () => drag({ start: day, allDay: true }),
    say: () => item && updateItem(services, item, { start: time.toIso() }),
    rename: () => item && updateItem(services, item, { title: `${item.title}'` }),
    takeBack: () => services.get(toastCenterKey).toast.value?.action?.run(),
    tick: () => todo && todos.updateTodo(todo.id, open => open.copyWith({ isCompleted: true })),
  };
  const [what, run] = pick(Object.entries(ways));
  await run();
  await nextTurn();
  return `${what} ${item?.id ?? name}, ${time.toIso()}`;
}
