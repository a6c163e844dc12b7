import { beforeEach, expect, test, vi } from 'vitest';
import { CloudDevice } from '../../../tests/harness/cloud_device.ts';
import { remindAtRandom } from '../../../tests/harness/random_reminders.ts';
import { TestService } from '../../../tests/servers/test_service.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import { TodoItem } from '../../events/model/todo_item.ts';

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
});

test('each reminder is mailed once, and no other, whatever two devices do', async () => {
  // `node scripts/run.mjs reminder_runs` has many more.
  expect(await remindAtRandom(8, 5)).toEqual([]);
});

test('who signs out takes back what this device has reported, and only that', async () => {
  await using service = await TestService.start({ clock: { instant: 0 } });
  await service.signUp('anna@example.com', 'secret');
  await using a = await CloudDevice.start(service);
  await using b = await CloudDevice.start(service);
  const start = a.device.clock.now.addDays(1);
  const reminders = [new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', 0) })];
  for (const device of [a, b]) {
    await device.signIn('anna@example.com', 'secret');
    await device.todos.addTodo(new TodoItem({ id: 'milk', title: 'Milk', start, reminders }));
  }
  await expect.poll(() => service.reportedReminders()).toHaveLength(2);
  await a.catchUp();
  expect(await a.services.get(userManagerKey).signOut()).toBe(true);
  await expect.poll(() => service.reportedReminders()).toHaveLength(1);
});
