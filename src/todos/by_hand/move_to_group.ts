import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { rescheduleTodo } from '../actions/reschedule_todo.ts';
import { shownDayId } from '../row/todo_row.ts';
import type { TodoGroup } from '../store/group_todos.ts';
import { priorityLabels } from '../store/priority_labels.ts';
import { orderWith, placeTodo, withTagOf } from './place_todo.ts';
import type { DraggedTodo } from './todo_drag.ts';

/** The days from today on which what is dropped on 过期, 今天 and 计划 is due. */
const daysOfGroups: Readonly<Record<string, number>> = { 'date:0': -1, 'date:1': 0, 'date:2': 1 };

/** Gives a todo what the todos of a group have in common, and a place after them where the user orders by hand. */
export async function moveTodoToGroup(
  services: Services,
  { todo, tagId }: DraggedTodo,
  group: TodoGroup,
): Promise<void> {
  const [kind, place = ''] = group.key.split(':');
  const { listId } = group;
  const changeTo = (change: (stored: TodoItem) => TodoItem) =>
    placeTodo(services, todo.id, change, orderWith(group.todos, todo.id));
  if (kind === 'date') {
    if (await moveToDay(services, todo, daysOfGroups[group.key])) await changeTo(stored => stored);
  } else if (kind === 'priority') {
    const priority = priorityLabels[Number(place)]?.[0] ?? 'none';
    await changeTo(stored => stored.copyWith({ priority }));
  } else if (kind === 'tag') {
    await changeTo(stored => withTagOf(stored, tagId, group.tagId));
  } else if (listId !== undefined) {
    await changeTo(stored => stored.copyWith({ listId }));
  }
}

/** Of a repeating todo the day that is shown; the user is asked whether others go with it. */
function moveToDay(services: Services, todo: TodoItem, days: number | undefined): Promise<boolean> {
  const { today } = services.get(deviceKey).clock;
  const day = days === undefined ? null : today.addDays(days);
  return rescheduleTodo(services, shownDayId(services, todo), day);
}
