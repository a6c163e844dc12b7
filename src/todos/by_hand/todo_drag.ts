import type { TodoItem } from '../../events/model/todo_item.ts';
import { DragKind } from '../../ui_common/drag/drag_layer.ts';

export interface DraggedTodo {
  readonly todo: TodoItem;
  /** Of the group in which it was picked up. */
  readonly groupKey: string;
  readonly tagId?: string | undefined;
}

export const todoDrag = new DragKind<DraggedTodo>('todo');
