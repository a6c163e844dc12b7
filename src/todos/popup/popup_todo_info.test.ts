import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { TodoTag } from '../store/todo_tag.ts';
import { todoTagManagerKey } from '../store/todo_tag_manager.ts';
import { PopupTodoInfoState } from './popup_todo_info.ts';

let device: TestDevice;
let services: Services;
const now = DateTime.wall(2027, 1, 6, 9);

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now });
  services = await startServices(device);
});
afterEach(() => device.dispose());

const todos = () => services.get(todoManagerKey);
const checklist = () =>
  todos()
    .getTodo('trip')
    ?.checklist.map(({ content, isCompleted }) => content + (isCompleted ? '✓' : ''));

async function open({ isCompleted = false } = {}): Promise<PopupTodoInfoState> {
  const { id } = await services.get(todoTagManagerKey).addTag(new TodoTag({ name: '家', color: 1 }));
  const entries = ['护照', '雨伞', '水壶'].map(content => new TodoChecklistItem({ content }));
  const todo = new TodoItem({ id: 'trip', title: '旅行', tagIds: [id, 'gone'], checklist: entries });
  await todos().addTodo(todo);
  const info = new PopupTodoInfoState({ services, todo, isCompleted });
  info.attach(() => {});
  return info;
}

test('its entries are ticked, renamed and moved; the one being edited stays the same', async () => {
  const info = await open();
  expect([info.listName, info.tags.map(({ name }) => name)]).toEqual(['收集箱', ['家']]);
  await info.toggle(0);
  info.edit(1);
  await info.move(0, 2);
  expect([info.editedPlace, checklist()]).toEqual([0, ['雨伞', '水壶', '护照✓']]);
  await info.endEdit(' 大伞 ');
  info.edit(1);
  await info.endEdit('  ');
  expect([info.editedPlace, checklist()]).toEqual([-1, ['大伞', '水壶', '护照✓']]);
});

test('what another device has changed meanwhile stays', async () => {
  const info = await open();
  info.edit(2);
  await todos().updateTodo('trip', todo => todo.copyWith({ star: true, checklist: todo.checklist.slice(1) }));
  await info.endEdit('水杯');
  expect([checklist(), todos().getTodo('trip')?.star]).toEqual([['雨伞', '水杯'], true]);

  info.edit(0);
  await todos().updateTodo('trip', todo => todo.copyWith({ checklist: todo.checklist.slice(1) }));
  expect([info.editedPlace, info.checklist[0]?.content]).toEqual([0, '雨伞']);
  await info.endEdit('雨衣');
  expect(checklist()).toEqual(['雨衣', '水杯']);
});

test('of a todo that is done, nothing changes', async () => {
  const info = await open({ isCompleted: true });
  await info.toggle(0);
  info.edit(0);
  await info.endEdit('别的');
  expect(checklist()).toEqual(['护照', '雨伞', '水壶']);
});
