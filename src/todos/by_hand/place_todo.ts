import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { changeByHand } from '../../ui_common/feedback/change_by_hand.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { currentTodoFilterKey } from '../filter/current_todo_filter.ts';
import { atHandPlace } from '../store/hand_place.ts';
import { manualOrder } from './manual_order.ts';

interface DroppedTodo {
  readonly id: string;
  /** Ids of the open todos at the new place, in their new order. */
  readonly order: readonly string[];
  /** A message that says where the todo is now, if it came from elsewhere. Null: the caller tells the user. */
  readonly told?: string | null | undefined;
}

/**
 * Stores what a todo gets from the place where it was dropped and, where the user orders by hand, its place in the
 * order: both or neither.
 */
export async function placeTodo(
  services: Services,
  { id, order, told }: DroppedTodo,
  change: (stored: TodoItem) => TodoItem = stored => stored,
): Promise<void> {
  const todos = services.get(todoManagerKey);
  const isManual = services.get(appSettingsKey).todoCustomSortEnabled;
  const isNarrowed = services.get(currentTodoFilterKey).value.tagIds.length > 0;
  const place = () =>
    todos.change(edit => {
      const stored = edit.getTodo(id);
      // The todo may have been done while it was dragged.
      if (!stored || stored.isCompleted) return stored !== null;
      edit.updateTodo(id, change);
      if (!isManual) return true;
      const places = manualOrder(todos.sortedTodos(), { id, order, isNarrowed }, todos.nextOccurrence);
      for (const [placedId, place] of places) {
        edit.updateTodo(placedId, todo => todo.copyWith(atHandPlace(place)));
      }
      return true;
    });
  const isThere = await storedOrTold(services, () =>
    changeByHand(services, place, () => (told === undefined ? '已移动' : told), {
      isQuiet: told === undefined,
    }),
  );
  if (isThere === false) services.get(toastCenterKey).showOverlayToast('这条待办已被删除');
}

/** Ids of the open todos of a place, with one put before another of them or, without that one, at the end. */
export function orderWith(
  todos: readonly TodoItem[],
  id: string,
  beforeId: string | null = null,
): readonly string[] {
  const others = todos.filter(todo => !todo.isCompleted && todo.id !== id).map(todo => todo.id);
  const place = beforeId === null ? -1 : others.indexOf(beforeId);
  return others.toSpliced(place === -1 ? others.length : place, 0, id);
}

/** Gives a todo the tag of the place where it was dropped, in place of the tag of where it came from. */
export function withTagOf(
  todo: TodoItem,
  from: string | null | undefined,
  to: string | null | undefined,
): TodoItem {
  const kept = todo.tagIds.filter(id => id !== from);
  return todo.copyWith({ tagIds: to && !kept.includes(to) ? [...kept, to] : kept });
}
