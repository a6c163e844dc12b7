/*
 * Runs two devices of one account against a test service, to see that they neither repeat nor lose
 * each other's reminders. One test plays random runs, one signs a device out, and one lets a
 * device sleep through reminders that the other may have told. Requests run in the background, so
 * the tests poll for their effects instead of expecting them at once.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { CloudDevice } from '../../../tests/harness/cloud_device.ts';
import { remindAtRandom } from '../../../tests/harness/random_reminders.ts';
import { TestService } from '../../../tests/servers/test_service.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { notificationManagerKey } from '../plan/notification_manager.ts';
import { ringingRemindersKey } from '../ringing/ringing_reminders.ts';
import { cloudReminderServiceKey } from './cloud_reminder_service.ts';

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
});

test('each reminder is mailed once, and no other, whatever two devices do', async () => {
  // `node scripts/run.mjs reminder_runs` has many more.
  expect(await remindAtRandom(8, 5)).toEqual([]);
});

test('who signs out takes back what this device has reported, and only that', async () => {
  // Disposed of in reverse order at the end of the test: first the devices, then the service they
  // talk to.
  await using service = await TestService.start({ clock: { instant: 0 } });
  await service.signUp('anna@example.com', 'secret');
  await using a = await CloudDevice.start(service);
  await using b = await CloudDevice.start(service);
  const start = a.device.clock.now.addDays(1);
  const reminders = [new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', 0) })];
  // The same id on both devices, yet each makes its own report, so the service lists two reminders
  // for one to-do.
  for (const device of [a, b]) {
    await device.signIn('anna@example.com', 'secret');
    await device.todos.addTodo(new TodoItem({ id: 'milk', title: 'Milk', start, reminders }));
  }
  await expect.poll(() => service.reportedReminders()).toHaveLength(2);
  await a.catchUp();
  expect(await a.services.get(userManagerKey).signOut()).toBe(true);
  // Polled, because signing out doesn't wait for the withdrawal. The report of the other device
  // has to stay.
  await expect.poll(() => service.reportedReminders()).toHaveLength(1);
});

// The second column says whether the other device shows notifications. If it does, it counts as
// having told day 1, and only day 3 is news. If not, both are news, the latest first.
test.each([
  ['told', true, ['day 3']],
  ['kept to itself', false, ['day 3', 'day 1']],
])('a device that was off tells what another one has not: %s', async (_, enableAppNotifications, news) => {
  // The service reads this very object, so a later change of `instant` moves its time, while each
  // device has a clock of its own that must be set separately.
  const clock = { instant: DateTime.wall(2025, 6, 18, 9).instant };
  await using service = await TestService.start({ clock });
  await service.signUp('anna@example.com', 'secret');
  await using a = await CloudDevice.start(service);
  await using b = await CloudDevice.start(service);
  for (const { device } of [a, b]) device.clock.instant = clock.instant;
  for (const device of [a, b]) await device.signIn('anna@example.com', 'secret');
  // Zero before the start: it rings at the start itself.
  const reminders = [new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', 0) })];
  const now = a.device.clock.now;
  for (const days of [1, 3]) {
    await a.todos.addTodo(new TodoItem({ title: `day ${days}`, start: now.addDays(days), reminders }));
  }
  // The first device has to hold both reminders before its time jumps.
  await a.services.get(notificationManagerKey).rebuildLocalReminders();
  // Day 2 lies between the two reminders, so the use noted now can cover day 1 but not day 3.
  clock.instant = now.addDays(2).instant;
  b.services.get(appSettingsKey).change({ enableAppNotifications });
  await b.users.refreshUserInfo();
  await b.services.get(cloudReminderServiceKey).noteUse();
  // By day 4 both are past. The clock of the first device skips from day 0 to here, so it has rung
  // neither.
  clock.instant = now.addDays(4).instant;
  a.device.clock.instant = clock.instant;
  await a.kill();
  const { notices } = a.services.get(ringingRemindersKey);
  await expect.poll(() => notices.value.map(({ reminder }) => reminder.title)).toEqual(news);
  await expect.poll(() => a.device.reminders.told.value).toEqual([]);
  // Where somebody looks, there is the clock that counts.
  const asked = () => a.device.http.requests.map(({ url }) => url.split('/').at(-1));
  await expect.poll(asked).toContain('in_use');
});
