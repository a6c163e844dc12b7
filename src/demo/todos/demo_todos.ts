import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import {
  type RecurrenceExpander,
  recurrenceExpanderKey,
} from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import type { DemoSeedClock } from '../demo_seed_clock.ts';
import { demoRepeatingTodos } from './repeating_todos.ts';
import { demoScatteredTodos } from './scattered_todos.ts';
import { demoTodosOfTwoWeeks } from './todos_of_two_weeks.ts';

const idPrefix = 'demo_todo_';

/** Stores the todos. Those that the user has changed since the last time stay as they are. */
export async function seedDemoTodos(services: Services, clock: DemoSeedClock): Promise<void> {
  const { now } = clock;
  const expander = services.get(recurrenceExpanderKey);
  const examples = [
    ...demoRepeatingTodos(clock),
    ...demoTodosOfTwoWeeks(clock),
    ...demoScatteredTodos(clock),
  ];
  await services.get(todoManagerKey).change(edit => {
    for (const [index, example] of examples.entries()) {
      // The id comes from the position, so an example put in the middle shifts the ids of those
      // after it. Both timestamps get the same moment, which is what isUnchanged looks for.
      const todo = doneUntil(example, now, expander).copyWith({
        id: `${idPrefix}${index + 1}`,
        createdAt: now,
        updatedAt: now,
      });
      const stored = edit.getTodo(todo.id);
      if (!stored || isUnchanged(stored)) edit.addTodo(todo, { sync: false, touch: false });
    }
  });
}

export function isDemoTodo({ id }: TodoItem): boolean {
  return id.startsWith(idPrefix);
}

function isUnchanged({ createdAt, updatedAt }: TodoItem): boolean {
  return createdAt?.equals(updatedAt) ?? false;
}

/** A repeating todo that is done until now. Habits that began months ago would otherwise all be overdue. */
function doneUntil(todo: TodoItem, now: DateTime, expander: RecurrenceExpander): TodoItem {
  const { start, recurrence } = todo;
  if (!start || !recurrence) return todo;
  // If there is no occurrence up to now, the start itself is used.
  return todo.copyWith({ repeatOffsetDate: expander.expandOccurrences(todo, start, now).at(-1) ?? start });
}
