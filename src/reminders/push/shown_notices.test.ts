import { beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import { microsPerHour } from '../../base/time/duration.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { notificationManagerKey } from '../plan/notification_manager.ts';
import { ShownNotices } from './shown_notices.ts';

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
});

test('what is done, moved or deleted takes its notice away, also without a network', async () => {
  await using device = await createTestDevice();
  const services = await startServices(device);
  const todos = services.get(todoManagerKey);
  const notifications = services.get(notificationManagerKey);
  const start = device.clock.now.add(microsPerHour);
  const reminders = [new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', 0) })];
  const daily = { recurrence: new RecurrenceRule({ frequency: 'daily' }) };
  for (const id of ['open', 'done', 'moved', 'deleted', 'pill']) {
    await todos.addTodo(new TodoItem({ id, title: id, start, reminders, ...(id === 'pill' && daily) }));
  }
  await notifications.rebuildLocalReminders();
  // The phone was closed, and each of them was pushed.
  const pushed = notifications.upcoming?.filter(({ time }) => time === start.instant) ?? [];
  const notices = new Map(pushed.map(({ id, payload, time }) => [id, { payload, time }]));
  notices.set('todo|elsewhere|2025-06-18T02:00:00.000Z|', { payload: 'elsewhere', time: start.instant });
  const findNotices = async () =>
    [...notices].map(([id, { payload, time }]) => ({
      fields: { reminder_id: id, todo_id: payload, trigger_time: time },
      close: () => void notices.delete(id),
    }));
  const engine = { changes: new ChangeNotifier(), isPulling: false, lastPullSucceeded: false };
  const shown = new ShownNotices({ clock: device.clock, push: { findNotices }, notifications, engine });
  const left = async () => {
    await shown.closeOver();
    return [...notices.values()].map(({ payload }) => payload);
  };
  device.clock.advance(2 * 3_600_000);
  // An hour after the start all six stay. Five are noted as known; the sixth is unknown, and
  // without a finished pull it may just not have arrived yet.
  expect(await left()).toHaveLength(6);

  await todos.updateTodo('done', todo => todo.copyWith({ isCompleted: true }));
  // The daily series goes on, but its occurrence at this start has nothing to ring for any more.
  await todos.updateTodo('pill', todo => todo.copyWith({ repeatOffsetDate: start }));
  await todos.updateTodo('moved', todo => todo.copyWith({ start: start.addDays(1) }));
  await todos.deleteTodo('deleted');
  expect(await left()).toEqual(['open', 'elsewhere']);

  // The event was deleted before it ever came here.
  shown.start();
  // The pull begins an hour after the time of the notices and then succeeds. From then on an
  // unknown reminder of an earlier time counts as gone.
  for (const isPulling of [true, false]) {
    Object.assign(engine, { isPulling, lastPullSucceeded: !isPulling });
    engine.changes.notify();
  }
  // The listener does not wait for the closing, so the test has to.
  await vi.waitFor(() => expect(notices.size).toBe(1));

  // Nobody wants to read that it was due the day before yesterday.
  device.clock.instant += 2 * 86_400_000;
  expect(await left()).toEqual([]);
});
