import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { TodoTag } from '../store/todo_tag.ts';
import { todoTagManagerKey } from '../store/todo_tag_manager.ts';
import { BoardArrangement } from './board_arrangement.ts';
import { canDropTodoOnColumn, moveTodoToColumn } from './drop_on_column.ts';
import { TodoBoardState } from './todo_board.ts';

let device: TestDevice;
let services: Services;
let board: TodoBoardState;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({});
  services = await startServices(device);
  board = new TodoBoardState({ services, arrangement: new BoardArrangement() });
  const tags = services.get(todoTagManagerKey);
  for (const id of ['a', 'b']) await tags.addTag(new TodoTag({ id, name: `标签${id}`, color: 1 }));
  // 甲乙丙丁 get sortOrder 0 to 3. Only 甲 has tags, and its x is none of the tags added above, so the
  // tests can see whether an unrelated tag survives a move.
  await todos().change(edit => {
    for (const [sortOrder, id] of [...'甲乙丙丁'].entries()) {
      edit.addTodo(new TodoItem({ id, title: id, sortOrder, tagIds: id === '甲' ? ['x', 'a'] : [] }));
    }
  });
});
afterEach(() => device.dispose());

/**
 * Looked up on each call, because every test starts new services.
 */
const todos = () => services.get(todoManagerKey);
const orderByHand = () => services.get(appSettingsKey).change({ todoCustomSortEnabled: true });
const order = () =>
  todos()
    .sortedTodos()
    .map(({ id }) => id)
    .join('');

function column(title: string) {
  const found = board.columnsOf(todos().sortedTodos()).find(other => other.title === title);
  if (!found) throw new Error(title);
  return found;
}

function dragged(id: string, from: string) {
  const todo = todos().getTodo(id);
  if (!todo) throw new Error(id);
  const { key, kind, entityId } = column(from);
  return { todo, groupKey: key, tagId: kind === 'tag' ? (entityId ?? undefined) : undefined };
}

test('by list: a todo changes its list, and its place only where the user orders by hand', async () => {
  const first = dragged('丁', '收集箱');
  expect(canDropTodoOnColumn(first, column('收集箱'), false)).toBe(false);
  expect(canDropTodoOnColumn(first, column('工作'), false)).toBe(true);
  await moveTodoToColumn(services, first, column('工作'), null);
  // Without ordering by hand only the list changes; sortOrder keeps its 3.
  expect(todos().getTodo('丁')).toMatchObject({ listId: 'work', sortOrder: 3 });

  orderByHand();
  expect(canDropTodoOnColumn(dragged('丙', '收集箱'), column('收集箱'), true)).toBe(true);
  await moveTodoToColumn(services, dragged('丙', '收集箱'), column('收集箱'), '甲');
  expect(order()).toBe('丙甲乙丁');
  // 丙 already stands before 丁, so the change of list leaves the overall order as it was.
  await moveTodoToColumn(services, dragged('丙', '收集箱'), column('工作'), '丁');
  expect(order()).toBe('丙甲乙丁');
  await moveTodoToColumn(services, dragged('甲', '收集箱'), column('工作'), null);
  expect(order()).toBe('丙乙丁甲');
});

test('by tag: a todo changes the tag of the column for that of the other', async () => {
  board.selectGrouping('tag');
  expect(canDropTodoOnColumn(dragged('乙', '无标签'), column('标签a'), false)).toBe(true);
  await moveTodoToColumn(services, dragged('乙', '无标签'), column('标签a'), null);
  expect(todos().getTodo('乙')?.tagIds).toEqual(['a']);
  await todos().updateTodo('丙', todo => todo.copyWith({ tagIds: ['b'] }));
  // Only the tag of the source column is swapped: [x, a] becomes [x, b], and the drop on 无标签 then
  // leaves [x].
  await moveTodoToColumn(services, dragged('甲', '标签a'), column('标签b'), null);
  expect(todos().getTodo('甲')?.tagIds).toEqual(['x', 'b']);
  await moveTodoToColumn(services, dragged('甲', '标签b'), column('无标签'), null);
  expect(todos().getTodo('甲')?.tagIds).toEqual(['x']);
});

test('what was done or deleted while it was dragged stays so', async () => {
  orderByHand();
  const [done, gone] = [dragged('丙', '收集箱'), dragged('丁', '收集箱')];
  await todos().updateTodo('丙', todo => todo.copyWith({ isCompleted: true }));
  await todos().deleteTodo('丁');
  for (const todo of [done, gone]) await moveTodoToColumn(services, todo, column('工作'), null);
  expect(todos().getTodo('丙')).toMatchObject({ isCompleted: true, listId: '', sortOrder: 2 });
  expect(todos().getTodo('丁')).toBeNull();
  expect(services.get(toastCenterKey).overlayToast.value?.text).toBe('这条待办已被删除');
});

test('another grouping shows all columns again; a focused one is unfolded', () => {
  const columns = board.inOrder(board.columnsOf(todos().sortedTodos()));
  const shown = () =>
    board.shown(board.inOrder(board.columnsOf(todos().sortedTodos()))).map(({ title }) => title);
  // Nothing is chosen at first, so this toggle narrows the view to 工作 and the next adds 收集箱. Both
  // then show in column order, not in the order of choosing.
  board.toggleColumnVisibility('work', columns);
  board.toggleColumnVisibility('inbox', columns);
  expect(shown()).toEqual(['收集箱', '工作']);
  board.moveColumn('work', 'inbox', columns);
  expect(shown()).toEqual(['工作', '收集箱']);
  board.selectColumnSort('count');
  expect(shown()).toEqual(['收集箱', '工作']);
  board.toggleExpanded('work');
  board.toggleColumnFocus('work');
  expect([shown(), board.isExpanded('work')]).toEqual([['工作'], true]);
  // Folded again while it has the focus, the column stays folded when the focus ends.
  board.toggleExpanded('work');
  board.toggleColumnFocus('work');
  expect([shown().length, board.isExpanded('work')]).toEqual([2, false]);
  // The new grouping has to clear both this focus and the two chosen list keys.
  board.toggleColumnFocus('work');
  board.selectGrouping('tag');
  expect(shown()).toEqual(['标签a', '无标签']);
});
