import type { Services } from '../../app_state/services.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { occurrenceStartOf } from '../../events/series/occurrence_ref.ts';
import { changeByHand } from '../../ui_common/feedback/change_by_hand.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';

/**
 * Changes what all days of a todo have in common: star, priority, list, tags. The id may be that of one of its days.
 * `told`: what has happened, where that is not to be seen. Gives the todo as it is then, and null when nothing was changed,
 * which the user has been told.
 */
export async function changeSharedFields(
  services: Services,
  id: string,
  change: (todo: TodoItem) => TodoItem,
  told: string | null = null,
): Promise<TodoItem | null> {
  const todos = services.get(todoManagerKey);
  const store = async () => ({
    todo: await todos.updateTodo(findWholeTodo(services, id)?.id ?? id, change),
  });
  const changed = await storedOrTold(services, () => changeByHand(services, store, () => told));
  if (changed?.todo === null) services.get(toastCenterKey).showOverlayToast('这条待办已被删除');
  return changed?.todo ?? null;
}

/** Stars a todo, and says so: it may go to another place in its list, or out of it. */
export function starTodo(services: Services, id: string, star: boolean): Promise<TodoItem | null> {
  return changeSharedFields(
    services,
    id,
    todo => todo.copyWith({ star }),
    star ? '已添加星标' : '已取消星标',
  );
}

/** The whole todo as it is stored, also for the id of one of its days. */
export function findWholeTodo(services: Services, id: string): TodoItem | null {
  const todos = services.get(todoManagerKey);
  const todo = todos.getTodo(id);
  return todo && occurrenceStartOf(todo, other => todos.getTodo(other)).series;
}
