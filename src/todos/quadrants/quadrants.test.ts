import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { moveTodoToQuadrant } from './quadrants.ts';

test('another quadrant is another priority, at the chosen place where the user orders by hand', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  await using device = await createTestDevice({});
  const services = await startServices(device);
  const todos = services.get(todoManagerKey);
  await todos.change(edit => {
    for (const [sortOrder, id] of [...'甲乙丙'].entries()) {
      edit.addTodo(new TodoItem({ id, title: id, sortOrder, priority: id === '丙' ? 'none' : 'high' }));
    }
  });
  const inHigh = () => todos.sortedTodos().filter(({ priority }) => priority === 'high');
  const move = (id: string, beforeId: string | null) => {
    const isCompleted = todos.getTodo(id)?.isCompleted === true;
    return moveTodoToQuadrant(services, { id, isCompleted }, { priority: 'high', todos: inHigh(), beforeId });
  };

  await move('丙', '甲');
  expect(todos.getTodo('丙')).toMatchObject({ priority: 'high', sortOrder: 2 });
  services.get(appSettingsKey).change({ todoCustomSortEnabled: true });
  await move('丙', '乙');
  expect(inHigh().map(({ id }) => id)).toEqual(['甲', '丙', '乙']);
  const before = todos.todos;
  await move('丙', '乙');
  expect(todos.todos).toEqual(before);

  await todos.addTodo(new TodoItem({ id: '丁', title: '丁', isCompleted: true }));
  await move('丁', '甲');
  expect(todos.getTodo('丁')).toMatchObject({ priority: 'high', isCompleted: true });
  expect(inHigh().map(({ id }) => id)).toEqual(['甲', '丙', '乙']);
});
