import { fetchForChange } from '../../app_state/effects.ts';
import type { Services } from '../../app_state/services.ts';
import { StartOnce } from '../../base/async/start_once.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import type { TickOptions, TodoTicks } from '../../events/todo_toggle/todo_ticks.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { type TodoManager, todoManagerKey } from '../changes/todo_manager.ts';

/** The one way in which every check mark, menu and popup completes and reopens todos. */
export class TodoCompletion implements TodoTicks {
  private readonly todos: TodoManager;
  /**
   * All presses have to share one object, since it holds their queue and the days that still wait
   * for an answer.
   */
  private readonly presses = new StartOnce(async () => {
    const { TodoPresses } = await import('./todo_presses.ts');
    return new TodoPresses(this.services);
  });

  constructor(private readonly services: Services) {
    this.todos = services.get(todoManagerKey);
  }

  findTodo(id: string): TodoItem | null {
    // An id that itself contains two underscores is still found, by the second look with the full
    // id.
    return this.todos.getTodo(seriesIdOf(id)) ?? this.todos.getTodo(id);
  }

  /**
   * A day in the id comes first. When the mark of a finished series is returned, it must be the
   * very same object: the press compares it by identity to find the last done day.
   */
  dayOf(todo: TodoItem, id: string, { showsDay = false }: TickOptions = {}): DateTime | null {
    const day = DateTime.parse(id.split('__')[1] ?? '');
    if (!todo.recurrence || day) return day ?? todo.start;
    if (showsDay) return todo.start;
    // Once all days are done, only the last of them can be meant.
    return this.todos.nextOccurrence(todo).date ?? todo.repeatOffsetDate ?? todo.start;
  }

  async toggleTodoCompletion(id: string, options: TickOptions = {}): Promise<boolean> {
    const todo = this.findTodo(id);
    if (!todo) return false;
    const day = this.dayOf(todo, id, options);
    const isDone = await storedOrTold(this.services, async () => {
      const presses = await fetchForChange(this.services, () => this.presses.run());
      return presses.press(todo, day, options);
    });
    // A failed store does not give true, so it counts as no change.
    return isDone === true;
  }
}

function seriesIdOf(id: string): string {
  return id.split('__')[0] ?? id;
}
