import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { removeTipTodosAfterPull, seedWelcomeTips } from './welcome_tips.ts';

test('five tips come once, and go when todos of the user arrive', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  await using device = await createTestDevice();
  const services = await startServices(device);
  const todos = services.get(todoManagerKey);
  await seedWelcomeTips(services, true);
  expect(todos.todos.map(({ id }) => id)).toContain('tip_swipe');
  expect([todos.todos.length, await removeTipTodosAfterPull(todos)]).toEqual([5, false]);
  await todos.addTodo(new TodoItem({ title: '买菜' }), { sync: false });
  expect([await removeTipTodosAfterPull(todos), todos.todos.length]).toEqual([true, 1]);
  await todos.deleteTodo(todos.todos[0]?.id ?? '');
  await seedWelcomeTips(services, true);
  expect(todos.todos).toEqual([]);
});
