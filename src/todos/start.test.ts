import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice } from '../../host/testing/test_device.ts';
import { OpenedPages } from '../app/shell/opened_pages.ts';
import { _appInit } from '../app/start/app_init.ts';
import { createServices } from '../app/start/app_services.ts';
import { ValueNotifier } from '../base/change/change_notifier.ts';
import { RecurrenceRule } from '../calendar_core/recurrence/recurrence_rule.ts';
import { TodoItem } from '../events/model/todo_item.ts';
import { agendaItemsKey } from '../events/range/agenda_items.ts';
import type { Device } from '../platform/device.ts';
import { todoManagerKey } from './changes/todo_manager.ts';

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
});
afterEach(() => vi.restoreAllMocks());

/**
 * Used twice in the test. The second time the services are new, so what was ticked can come only
 * from what the device has kept.
 */
async function start(device: Device) {
  const page = { isVisible: new ValueNotifier(true), vibrate() {} };
  const services = createServices(device, page, new OpenedPages([]));
  expect(await _appInit(device, services)).toEqual([]);
  const today = device.clock.today;
  // The range includes its last day, which is why tomorrow's run is expected in the results.
  const shown = () =>
    services
      .get(agendaItemsKey)
      .viewEntriesOfRange(today, today.addDays(1))
      .filter(({ kind }) => kind === 'todo')
      .map(({ id, completed }) => `${id} ${completed}`);
  return { todos: services.get(todoManagerKey), shown, today };
}

test('todos stand on their days in the calendar, and a tick lasts', async () => {
  // `await using` disposes of the device when the test ends, also when an expectation fails.
  await using device = await createTestDevice();
  const { todos, shown, today } = await start(device);
  const recurrence = new RecurrenceRule({ frequency: 'daily' });
  await todos.addTodo(new TodoItem({ id: 'run', start: today, allDay: true, recurrence }));
  await todos.addTodo(new TodoItem({ id: 'call', start: today.with({ hour: 9 }) }));
  // Has no start and so is missing from each expected list.
  await todos.addTodo(new TodoItem({ id: 'some day' }));
  // The first day of the series goes by the plain id, a later one by the id, two underscores and
  // its date.
  const tomorrow = `run__${today.addDays(1).formatDateKey()}`;
  expect(shown()).toEqual(['run false', 'call false', `${tomorrow} false`]);

  await todos.updateTodo('run', todo => todo.copyWith({ repeatOffsetDate: today }));
  await todos.updateTodo('call', todo => todo.copyWith({ isCompleted: true }));
  const after = ['run true', 'call true', `${tomorrow} false`];
  expect(shown()).toEqual(after);
  expect((await start(await device.reopen())).shown()).toEqual(after);
});
