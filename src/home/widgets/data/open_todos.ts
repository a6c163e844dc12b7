import type { TodoItem } from '../../../events/model/todo_item.ts';
import { priorityColor } from '../../../events/range/view_entry.ts';
import { todoManagerKey } from '../../../todos/changes/todo_manager.ts';
import { quadrants } from '../../../todos/quadrants/quadrants.ts';
import { todoDateLabel } from '../../../todos/row/todo_date_label.ts';
import { shownDayId } from '../../../todos/row/todo_row.ts';
import { type TodoPlace, todoPlaceOf } from '../../../todos/store/todo_places.ts';
import type { WidgetItem, WidgetQuadrant } from '../kinds/widget_content.ts';
import type { WidgetDataInput } from './widget_data_input.ts';

/** All open todos in the order of their lists. A series of which every day is done has none. */
function openTodos({ services }: WidgetDataInput): readonly TodoPlace[] {
  const todos = services.get(todoManagerKey);
  return todos
    .sortedTodos()
    .filter(todo => !todo.recurrence || todos.nextOccurrence(todo).date !== null)
    .map(todo => todoPlaceOf(todo, todos.nextOccurrence));
}

function todoItem({ services, now }: WidgetDataInput, { todo, localStart, allDay }: TodoPlace): WidgetItem {
  return {
    key: todo.id,
    title: todo.title,
    time: todoDateLabel(localStart, { today: now.date, allDay }),
    color: priorityColor(todo.priority),
    target: { type: 'todo', id: shownDayId(services, todo) },
  };
}

/** The todos of 待办四象限. */
export function todoQuadrants(input: WidgetDataInput): readonly WidgetQuadrant[] {
  const open = openTodos(input);
  return quadrants.map(({ title, priority }) => ({
    title,
    todos: open.filter(({ todo }) => todo.priority === priority).map(place => todoItem(input, place)),
  }));
}

/** The todos of 重要待办, what matters most first. */
export function importantTodos(input: WidgetDataInput, limit: number): readonly WidgetItem[] {
  // Copied first, because sort works in place and the list is readonly.
  return [...openTodos(input)]
    .sort(compareImportance)
    .slice(0, limit)
    .map(place => todoItem(input, place));
}

/**
 * Applied after sorting, so the least important are the ones cut.
 */
const mostPressing = 4;

/** Todos that matter or are overdue, and are not among the items of the day. */
export function pressingTodos(
  input: WidgetDataInput,
  ofDay: readonly Pick<WidgetItem, 'key'>[],
): readonly WidgetItem[] {
  // Items for single days of a series have keys that begin with its id and two underscores. The
  // underscores keep the id tax from matching a key such as taxi.
  const isOnDay = ({ id }: TodoItem) => ofDay.some(({ key }) => key === id || key.startsWith(`${id}__`));
  const isPressing = ({ todo, localStart }: TodoPlace) =>
    todo.star ||
    todo.priority === 'high' ||
    todo.priority === 'medium' ||
    (localStart && localStart.daysSince(input.now) < 0);
  return openTodos(input)
    .filter(place => isPressing(place) && !isOnDay(place.todo))
    .sort(compareImportance)
    .slice(0, mostPressing)
    .map(place => todoItem(input, place));
}

function compareImportance(a: TodoPlace, b: TodoPlace): number {
  return b.priority - a.priority || Number(b.todo.star) - Number(a.todo.star);
}
