import { ServiceKey } from '../../app_state/services.ts';
import type { TodoItem } from '../model/todo_item.ts';
import type { SaveOutcome } from './save_event.ts';

/** What a move needs of the todos, which lie in a higher folder. */
interface MovableTodos {
  /** Asks which days of a series are meant; `change` gets the todo, or its day, as it is stored by then. */
  changeTodo(id: string, change: (todo: TodoItem) => TodoItem): Promise<SaveOutcome>;
}

export const movableTodosKey = new ServiceKey<MovableTodos>('movableTodos');
