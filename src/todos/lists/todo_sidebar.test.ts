import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { currentTodoFilterKey } from '../filter/current_todo_filter.ts';
import { selectTodos } from '../filter/select_todos.ts';
import { TodoTag } from '../store/todo_tag.ts';
import { todoTagManagerKey } from '../store/todo_tag_manager.ts';
import { deleteListAndMoveTodos, todosOfList } from './delete_todo_list.ts';
import { TodoSidebarState } from './todo_sidebar.ts';

let device: TestDevice;
let services: Services;
let sidebar: TodoSidebarState;
let leave: () => void;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice();
  services = await startServices(device);
  const { today } = device.clock;
  for (const id of ['a', 'b', 'c']) {
    await services.get(todoTagManagerKey).addTag(new TodoTag({ id, name: `标签${id}`, color: 1 }));
  }
  await services.get(todoManagerKey).change(edit => {
    edit.addTodo(new TodoItem({ title: '1', listId: 'work', tagIds: ['a', 'b'], start: today }));
    edit.addTodo(new TodoItem({ title: '2', listId: 'work', tagIds: ['a'], isCompleted: true }));
    edit.addTodo(new TodoItem({ title: '3', tagIds: ['b', 'c'], star: true }));
    edit.addTodo(new TodoItem({ title: '4', listId: 'personal', start: today.addDays(1) }));
  });
  sidebar = new TodoSidebarState({ services, query: '' });
  leave = sidebar.attach(() => {});
});
afterEach(async () => {
  // The sidebar listens to the services, so it lets go before the device under them is disposed
  // of.
  leave();
  vi.restoreAllMocks();
  await device.dispose();
});

const filter = () => services.get(currentTodoFilterKey);
/**
 * No search words are taken into account here. The numbers can agree only because the sidebar is
 * made with an empty query.
 */
const shownCount = () => selectTodos(services.get(todoManagerKey), filter().value).length;

test.each([
  { listId: null, tagIds: [] },
  { quickFilterId: 'completed', listId: 'work' },
  { quickFilterId: 'plan', tagIds: ['a'] },
  { tagIds: ['a', 'b'], matchMode: 'all' as const },
  { tagIds: ['a', 'b'], matchMode: 'any' as const },
])('a number is what a press then shows: %o', changes => {
  filter().change(now => now.copyWith(changes));
  const before = filter().value;
  // These maps are taken once, for the filter in `before`. Each press below replaces
  // `sidebar.counts`, but not what is compared.
  const { quick, lists, tags } = sidebar.counts;
  const kinds = [
    ['quick', quick],
    ['list', lists],
    ['tag', tags],
  ] as const;
  for (const [kind, counts] of kinds) {
    for (const [id, count] of counts) {
      // A press on a chosen entry takes it back.
      if (before.listId === id || before.tagIds.includes(id)) continue;
      sidebar.choose(kind, id);
      expect([kind, id, shownCount()]).toEqual([kind, id, count]);
      // Puts the filter back, as each number tells of one press from `before`, not of several in a
      // row.
      filter().change(() => before);
    }
  }
});

test('there are no numbers while only the todos of the first days are read', () => {
  // This must come before the new state is made: refresh then stops early, and the empty maps it
  // was created with stay.
  vi.spyOn(services.get(todoManagerKey), 'isLoaded', 'get').mockReturnValue(false);
  const early = new TodoSidebarState({ services, query: '' });
  early.attach(() => {})();
  expect(early.counts.quick.size).toBe(0);
});

test('several tags at once, until only the first is left', () => {
  sidebar.toggleMultiple();
  sidebar.choose('tag', 'b');
  sidebar.choose('tag', 'c');
  expect(filter().value.tagIds).toEqual(['b', 'c']);
  // Cuts ['b', 'c'] to its first entry. With two tags left, refresh would turn the multiple choice
  // on again.
  sidebar.toggleMultiple();
  expect(filter().value.tagIds).toEqual(['b']);
});

test('of two tags with one name, as two devices may have made them, each shows its own todos', async () => {
  const tags = services.get(todoTagManagerKey);
  await tags.updateTag('c', tag => tag.copyWith({ name: '标签b' }), { sync: false });
  const shown = sidebar.tags.filter(({ label }) => label === '标签b').map(({ key, count }) => [key, count]);
  expect(shown).toEqual([
    ['b', 2],
    ['c', 1],
  ]);
});

test('lists are put in order, and one that goes leaves its todos, also those that the user was not told of', async () => {
  await sidebar.moveList(2, 0);
  expect(sidebar.lists.map(({ id }) => id)).toEqual(['personal', 'inbox', 'work']);
  const [personal, , work] = sidebar.lists;
  if (!personal || !work) throw new Error('No lists');
  filter().change(now => now.copyWith({ listId: 'work' }));
  const deletedIds = new Set(todosOfList(services, personal).map(({ id }) => id));
  await services.get(todoManagerKey).addTodo(new TodoItem({ title: '5', listId: 'personal' }));
  expect(await deleteListAndMoveTodos(services, work, { targetId: 'inbox' })).toBe(true);
  expect(await deleteListAndMoveTodos(services, personal, { deletedIds })).toBe(true);
  const left = services.get(todoManagerKey).todos.map(({ title, listId }) => title + listId);
  expect([left, filter().value.listId]).toEqual([['1inbox', '2inbox', '3', '5inbox'], null]);
});
