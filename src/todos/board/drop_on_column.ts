import type { Services } from '../../app_state/services.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { orderWith, placeTodo, withTagOf } from '../by_hand/place_todo.ts';
import type { DraggedTodo } from '../by_hand/todo_drag.ts';
import { listIdOf } from '../store/group_todos.ts';
import type { BoardColumn } from './board_columns.ts';

export function canDropTodoOnColumn(
  { todo, groupKey, tagId }: DraggedTodo,
  { key, kind, entityId, acceptsDrops }: BoardColumn,
  isManualOrder: boolean,
): boolean {
  if (!acceptsDrops || todo.isCompleted) return false;
  if (groupKey === key) return isManualOrder;
  if (kind === 'list') return listIdOf(todo) !== entityId;
  // A todo whose tags are all gone has none that it could lose.
  return kind === 'tag' || (kind === 'untagged' && tagId !== undefined);
}

/** Gives a todo the list of a column, or its tag in place of that of the column from which it came. */
export function moveTodoToColumn(
  services: Services,
  { todo, groupKey, tagId }: DraggedTodo,
  { key, kind, title, entityId, todos }: BoardColumn,
  beforeId: string | null,
): Promise<void> {
  function change(stored: TodoItem): TodoItem {
    if (groupKey === key) return stored;
    return kind === 'list'
      ? stored.copyWith({ listId: entityId ?? undefined })
      : withTagOf(stored, tagId, entityId);
  }
  const told = groupKey === key ? undefined : `已移到「${title}」`;
  return placeTodo(services, { id: todo.id, order: orderWith(todos, todo.id, beforeId), told }, change);
}

/** What an empty column says while a todo is held over it. */
export function dropHint({ kind }: BoardColumn): string {
  if (kind === 'list') return '松手移到该清单';
  return kind === 'untagged' ? '松手移除当前标签' : '松手切换到该标签';
}
