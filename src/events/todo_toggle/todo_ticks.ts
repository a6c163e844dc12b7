import { ServiceKey } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import type { TodoItem } from '../model/todo_item.ts';

export interface TickOptions {
  /**
   * A calendar shows the days of a repeating todo one by one, and the first of them has the plain id. In a list, that id
   * stands for the day that is to be done next.
   */
  readonly showsDay?: boolean | undefined;
  /** Where the questions open that come with a tick. */
  readonly anchor?: Anchor | undefined;
}

/** What every check mark needs of the todos. */
export interface TodoTicks {
  /** The todo as it is stored; null when there is none. */
  findTodo(id: string): TodoItem | null;
  /** The day that a check mark stands for; null when the todo has no date. */
  dayOf(todo: TodoItem, id: string, options?: TickOptions): DateTime | null;
  /**
   * Completes or reopens a todo, or that day of a repeating one. False when the user turned away or it could not be
   * stored, which the user has then been told.
   */
  toggleTodoCompletion(id: string, options?: TickOptions): Promise<boolean>;
}

export const todoTicksKey = new ServiceKey<TodoTicks>('todoTicks');
