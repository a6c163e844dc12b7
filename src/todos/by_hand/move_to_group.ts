import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { changeByHand } from '../../ui_common/feedback/change_by_hand.ts';
import { rescheduleTodo } from '../actions/reschedule_todo.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { shownDayId } from '../row/todo_row.ts';
import type { TodoGroup } from '../store/group_todos.ts';
import { priorityLabels } from '../store/priority_labels.ts';
import { orderWith, placeTodo, withTagOf } from './place_todo.ts';
import type { DraggedTodo } from './todo_drag.ts';

/** Days from today until a todo is due that was dropped on 今天 or 计划. On 未计划 it gets no date. */
const daysOfGroups: Readonly<Record<string, number | null>> = { 'date:1': 0, 'date:2': 1, 'date:3': null };

/**
 * Whether todos can be dropped on the group. Nothing becomes overdue or done by being dropped, and lists that are gone
 * cannot take anything.
 */
export function takesTodos({ key }: TodoGroup): boolean {
  return key.startsWith('date:') ? key in daysOfGroups : key !== 'done' && key !== 'list:__none';
}

/** Gives a todo what the todos of a group have in common, and a place after them where the user orders by hand. */
export async function moveTodoToGroup(
  services: Services,
  { todo, tagId }: DraggedTodo,
  group: TodoGroup,
): Promise<void> {
  const { key, label, listId } = group;
  const [kind, place] = key.split(':');
  const order = orderWith(group.todos, todo.id);
  const days = daysOfGroups[key];
  if (days !== undefined) {
    const move = async () => {
      const isMoved = await moveToDay(services, todo, days);
      // If only one day of a series was moved, the todo stays in its place.
      if (isMoved && isDueIn(services, todo, days)) {
        await placeTodo(services, { id: todo.id, order, told: null });
      }
    };
    await changeByHand(services, move, () => `已移到「${label}」`);
    return;
  }
  await placeTodo(services, { id: todo.id, order, told: `已移到「${label}」` }, stored => {
    if (kind === 'priority') return stored.copyWith({ priority: priorityLabels[Number(place)]?.[0] });
    return kind === 'tag' ? withTagOf(stored, tagId, group.tagId) : stored.copyWith({ listId });
  });
}

/** Gives a todo another day, of a repeating one the day that is shown. The user is asked whether others go with it. */
function moveToDay(services: Services, todo: TodoItem, days: number | null): Promise<boolean> {
  const { today } = services.get(deviceKey).clock;
  return rescheduleTodo(services, shownDayId(services, todo), days === null ? null : today.addDays(days));
}

function isDueIn(services: Services, { id }: TodoItem, days: number | null): boolean {
  const todos = services.get(todoManagerKey);
  const todo = todos.getTodo(id);
  const next = todo && todos.nextOccurrence(todo);
  return days === null ? next?.date === null : next?.daysUntil === days;
}
