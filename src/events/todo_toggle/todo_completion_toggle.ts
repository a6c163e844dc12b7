import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import type { TodoItem } from '../model/todo_item.ts';
import type { TodoTicks } from './todo_ticks.ts';

export interface TodoCompletionToggleProps {
  /** The id of a day of a repeating todo is "ID__2026-03-01". */
  readonly todoId: string;
  /** Whether it stands for this day, as in a calendar, and not for what is to be done next. */
  readonly showsDay?: boolean | undefined;
  /** Whether it is ticked while the todo cannot be found. */
  readonly completedFallback: boolean;
  readonly enabled?: boolean | undefined;
  readonly onCompletedChange?: ((completed: boolean) => void) | undefined;
}

interface ToggleNeeds extends TodoCompletionToggleProps {
  readonly ticks: TodoTicks | null;
}

/** Shows a press at once, and what is stored as soon as that is known. Whoever shows the todo draws it anew after other changes. */
export class TodoCompletionToggleState extends ViewState<ToggleNeeds> {
  private pressed: boolean | null = null;

  get todo(): TodoItem | null {
    return this.props.ticks?.findTodo(this.props.todoId) ?? null;
  }

  get completed(): boolean {
    return this.pressed ?? this.storedCompletion;
  }

  get isEnabled(): boolean {
    return this.todo !== null && this.props.enabled !== false;
  }

  async toggle(anchor: Anchor): Promise<void> {
    const { ticks, todoId, showsDay, onCompletedChange } = this.props;
    if (!ticks || !this.isEnabled || this.pressed !== null) return;
    this.update(() => {
      this.pressed = !this.storedCompletion;
    });
    try {
      const changed = await ticks.toggleTodoCompletion(todoId, { showsDay, anchor });
      if (changed) onCompletedChange?.(this.storedCompletion);
    } finally {
      this.update(() => {
        this.pressed = null;
      });
    }
  }

  private get storedCompletion(): boolean {
    const { ticks, todoId, showsDay, completedFallback } = this.props;
    const { todo } = this;
    if (!ticks || !todo) return completedFallback;
    return todo.isCompletedFor(ticks.dayOf(todo, todoId, { showsDay }));
  }
}
