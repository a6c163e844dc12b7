import type { Services } from '../../app_state/services.ts';
import { inTurns } from '../../base/async/in_turns.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { showPlaceChooser } from '../../events/operations/place_chooser.tsx';
import { chooseSeriesScope } from '../../events/operations/series_scope.ts';
import { copyTextWithToast } from '../../ui_common/cards/copy_text_with_toast.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { changeByHand } from '../../ui_common/feedback/change_by_hand.ts';
import { loadingOverlayKey } from '../../ui_common/feedback/loading_overlay.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { noTags } from '../../ui_common/tags/tag_picker.ts';
import { deleteTodoDay, findTodoDay } from '../actions/delete_todo.ts';
import { mergeRelations } from '../changes/merge_relations.ts';
import type { TodoEdit } from '../changes/todo_edit.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { showPriorityPopup } from '../priority/show_priority_popup.tsx';
import { shownDayId } from '../row/todo_row.ts';
import { listIdOf } from '../store/group_todos.ts';
import { todoAccountStoreKey } from '../store/todo_account_store.ts';
import { showTodoTagPicker } from '../tags/show_todo_tag_picker.tsx';

/**
 * Something that is done with all chosen todos at once. False: nothing has changed, and the user may want to try
 * something else with them.
 */
export type BatchAction = (
  services: Services,
  todos: readonly TodoItem[],
  anchor: Anchor,
) => Promise<boolean>;

/**
 * Stores nothing, but gives true, since the copying is done and the selection has served its
 * purpose.
 */
export const batchCopyTitles: BatchAction = async (services, todos) => {
  const text = todos.map(({ title }) => title).join('\n');
  await copyTextWithToast(services, text, { isGone: false }, `已复制 ${todos.length} 条待办标题`);
  return true;
};

export const batchMoveToList: BatchAction = async (services, todos) => {
  const listId = await showPlaceChooser(services.get(presenterKey), {
    title: '移动到清单',
    groups: [{ title: '', places: services.get(todoAccountStoreKey).allTodoLists }],
    current: commonValue(todos.map(listIdOf)) ?? '',
  });
  if (!listId) return false;
  const move = (todo: TodoItem) => (listIdOf(todo) === listId ? todo : todo.copyWith({ listId }));
  return changeAll(services, todos, move, count => `已移动 ${count} 条待办`);
};

/** Changes the tags of all. Tags that only some of the todos have stay where they are, unless all are to go. */
export const batchEditTags: BatchAction = async (services, todos) => {
  const [first, ...others] = todos;
  const common = first?.tagIds.filter(id => others.every(({ tagIds }) => tagIds.includes(id))) ?? [];
  const tagIds = await showTodoTagPicker(services, common, '批量编辑标签');
  const isSame = tagIds?.length === common.length && tagIds.every(id => common.includes(id));
  if (!tagIds || (isSame && tagIds !== noTags)) return false;
  const edit = (todo: TodoItem) => {
    const { listId } = todo;
    const before = { listId, tagIds: tagIds === noTags ? todo.tagIds : common };
    const changes = mergeRelations(todo, { listId, tagIds }, before);
    return changes.tagIds.join() === todo.tagIds.join() ? todo : todo.copyWith(changes);
  };
  return changeAll(services, todos, edit, count => `已更新 ${count} 条待办的标签`);
};

export const batchSetPriority: BatchAction = async (services, todos, anchor) => {
  // Null when the priorities differ, so the popup has no common one to show.
  const current = commonValue(todos.map(({ priority }) => priority));
  const priority = await showPriorityPopup(services.get(presenterKey), current, anchor);
  if (!priority) return false;
  const set = (todo: TodoItem) => (todo.priority === priority ? todo : todo.copyWith({ priority }));
  return changeAll(services, todos, set, count => `已设置 ${count} 条待办的优先级`);
};

/** Deletes the todos, of repeating ones the days that the user chooses. */
export const batchDeleteTodos: BatchAction = async (services, todos) => {
  const presenter = services.get(presenterKey);
  const message = `确定删除已选的 ${todos.length} 条待办吗？此操作不可撤销。`;
  if (!(await presenter.showDeleteConfirmDialog(message, '批量删除'))) return false;
  const isSeries = todos.some(({ recurrence }) => recurrence !== null);
  const scope = isSeries ? await chooseSeriesScope(services, '待办', { action: '删除' }) : 'single';
  if (!scope) return false;
  const days = todos.flatMap(todo => findTodoDay(services, shownDayId(services, todo)) ?? []);
  // Does not go through changeByHand as the edits do, so the message below is shown here.
  const count = await storedOrTold(services, () =>
    runForAll(services, days, '删除中...', (edit, day) => deleteTodoDay(services, edit, day, scope)),
  );
  // Null means that it could not be stored; a number, even 0, is a finished change.
  if (count === null) return false;
  const text = `已删除 ${count} 条待办`;
  services.get(toastCenterKey).showToast(text, { type: 'success', milliseconds: 2_000 });
  return true;
};

/** Changes all todos at once. False also when they were like that already. */
async function changeAll(
  services: Services,
  todos: readonly TodoItem[],
  change: (todo: TodoItem) => TodoItem,
  done: (count: number) => string,
): Promise<boolean> {
  const work = (edit: TodoEdit, { id }: TodoItem) => edit.updateTodo(id, change) !== null;
  const count = await storedOrTold(services, () =>
    changeByHand(services, () => runForAll(services, todos, '处理中...', work), done),
  );
  // Both null, when storing failed, and 0, when nothing changed, become false.
  return Boolean(count);
}

/** Does the work for all items in one change. Gives how many were still there; 0 when nothing has changed. */
function runForAll<T>(
  services: Services,
  items: readonly T[],
  progress: string,
  work: (edit: TodoEdit, item: T) => boolean,
): Promise<number> {
  return services.get(loadingOverlayKey).showWhile(progress, () =>
    services.get(todoManagerKey).change(async edit => {
      let found = 0;
      // Must be awaited: the change ends with this function, and items worked on later would be
      // missing from it.
      await inTurns(items, item => {
        if (work(edit, item)) found++;
      });
      return edit.isEmpty ? 0 : found;
    }),
  );
}

/**
 * The value that all share, compared by identity, or null: two times 'high' gives 'high', 'high'
 * and 'low' give null. An empty list gives null as well, through the default of `first`.
 */
function commonValue<T>(values: readonly T[]): T | null {
  const [first = null] = values;
  return values.every(value => value === first) ? first : null;
}
