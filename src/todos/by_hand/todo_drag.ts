import type { TodoItem } from '../../events/model/todo_item.ts';
import { DragKind } from '../../ui_common/drag/drag_layer.ts';

export interface DraggedTodo {
  readonly todo: TodoItem;
  /** Key of the group in which the todo was picked up. `tagId` is the tag of that group. */
  readonly groupKey: string;
  readonly tagId?: string | undefined;
}

export const todoDrag = new DragKind<DraggedTodo>('todo');
