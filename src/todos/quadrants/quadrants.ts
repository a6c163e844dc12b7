import type { TodoPriority } from '../../app_state/enumerations.ts';
import type { Services } from '../../app_state/services.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { changeSharedFields } from '../actions/shared_fields.ts';
import { orderWith, placeTodo } from '../by_hand/place_todo.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';

export interface Quadrant {
  readonly title: string;
  readonly priority: TodoPriority;
}

/** The quadrants in reading order. The priority of a todo alone says where it stands. */
export const quadrants: readonly Quadrant[] = [
  { title: '重要且紧急', priority: 'high' },
  { title: '重要不紧急', priority: 'medium' },
  { title: '不重要但紧急', priority: 'low' },
  { title: '不重要不紧急', priority: 'none' },
];

interface QuadrantPlace {
  readonly priority: TodoPriority;
  /** The todos in the quadrant. */
  readonly todos: readonly TodoItem[];
  /** The todo before which another one is put; null for the end. */
  readonly beforeId: string | null;
}

export async function moveTodoToQuadrant(
  services: Services,
  { id, isCompleted }: Pick<TodoItem, 'id' | 'isCompleted'>,
  { priority, todos, beforeId }: QuadrantPlace,
): Promise<void> {
  const change = (stored: TodoItem) =>
    stored.priority === priority ? stored : stored.copyWith({ priority });
  const isThere = services.get(todoManagerKey).getTodo(id)?.priority === priority;
  const told = isThere ? undefined : `已移到「${quadrants.find(one => one.priority === priority)?.title}」`;
  // A completed todo has no place among the others.
  if (isCompleted) await changeSharedFields(services, id, change, told);
  else await placeTodo(services, { id, order: orderWith(todos, id, beforeId), told }, change);
}
