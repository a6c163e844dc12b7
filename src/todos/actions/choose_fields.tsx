import type { Services } from '../../app_state/services.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { showPlaceChooser } from '../../events/operations/place_chooser.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { mergeRelations } from '../changes/merge_relations.ts';
import { showPriorityPopup } from '../priority/show_priority_popup.tsx';
import { listIdOf } from '../store/group_todos.ts';
import { priorityLabels } from '../store/priority_labels.ts';
import { todoAccountStoreKey } from '../store/todo_account_store.ts';
import { inboxListId } from '../store/todo_list.ts';
import { showTodoTagPicker } from '../tags/show_todo_tag_picker.tsx';
import { changeSharedFields, findWholeTodo } from './shared_fields.ts';

// These functions ask for one field of a todo and store it. The id may be that of one of its days.

export async function chooseTodoTags(services: Services, id: string): Promise<void> {
  const opened = findWholeTodo(services, id);
  const tagIds = opened && (await showTodoTagPicker(services, opened.tagIds));
  // An empty array is truthy, so taking away the last tag is still stored.
  if (!tagIds) return;
  const edited = opened.copyWith({ tagIds });
  const change = (todo: TodoItem) => todo.copyWith(mergeRelations(todo, edited, opened));
  await changeSharedFields(services, id, change, '已更新标签');
}

export async function chooseTodoPriority(services: Services, id: string, anchor: Anchor): Promise<void> {
  const current = findWholeTodo(services, id)?.priority ?? 'none';
  const priority = await showPriorityPopup(services.get(presenterKey), current, anchor);
  // 'none' is a non-empty string and passes the first check, so a priority can be cleared.
  // Choosing the current one again writes nothing and shows no message.
  if (!priority || priority === current) return;
  const told = `优先级已设为「${new Map(priorityLabels).get(priority)}」`;
  await changeSharedFields(services, id, todo => todo.copyWith({ priority }), told);
}

export async function chooseTodoList(services: Services, id: string): Promise<void> {
  const lists = services.get(todoAccountStoreKey);
  // With fewer than two lists there is nowhere to move to, so the chooser is not opened.
  if (lists.allTodoLists.length < 2) {
    services.get(toastCenterKey).showOverlayToast('没有可移动的清单');
    return;
  }
  const todo = findWholeTodo(services, id);
  // A todo without a list, or with one that is gone, is in the inbox.
  const current = (todo && lists.findTodoList(listIdOf(todo))?.id) ?? inboxListId;
  const listId = await showPlaceChooser(services.get(presenterKey), {
    title: '移动到清单',
    groups: [{ title: '', places: lists.allTodoLists }],
    current,
  });
  if (!listId) return;
  const told = `已移动到「${lists.findTodoList(listId)?.name}」`;
  await changeSharedFields(services, id, stored => stored.copyWith({ listId }), told);
}
