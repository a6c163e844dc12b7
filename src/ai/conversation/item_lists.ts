import type { Services } from '../../app_state/services.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { chooseItemsToSend, type ListRequest } from './choose_items_to_send.ts';
import { notesForAi, recordsForAi } from './private_items.ts';

const priorityRanks = { high: 0, medium: 1, low: 2, none: 3 };

export function todoMapsForAi(
  services: Services,
  request: ListRequest,
  today: DateTime,
): readonly JsonObject[] {
  const { todos, nextOccurrence } = services.get(todoManagerKey);
  const stateOf = (todo: TodoItem) => {
    const { date } = nextOccurrence(todo);
    const isCompleted = todo.recurrence ? date === null : todo.isCompleted;
    const due = todo.deviceStart(date);
    return { isCompleted, due, isOverdue: !isCompleted && due !== null && due.isBefore(today) };
  };
  const chosen = chooseItemsToSend(request, 'todo', todos, (todo, relevance) => {
    const { isCompleted, isOverdue } = stateOf(todo);
    const priority = priorityRanks[todo.priority];
    const urgency = isCompleted ? [] : [Number(!isOverdue), priority];
    return [Number(isCompleted), ...urgency, -relevance([todo.title, todo.description ?? '']), priority];
  });
  return chosen.map(todo => {
    const { isCompleted, due, isOverdue } = stateOf(todo);
    return {
      id: todo.id,
      title: todo.title,
      description: todo.description ?? '',
      priority: todo.priority,
      is_completed: isCompleted,
      due_date: due?.asWall().toIso() ?? '',
      is_overdue: isOverdue,
      has_recurrence: todo.recurrence !== null,
      checklist_count: todo.checklist.length,
    };
  });
}

export function noteMapsForAi(services: Services, request: ListRequest): readonly JsonObject[] {
  const chosen = chooseItemsToSend(
    request,
    'note',
    notesForAi(services),
    ({ title, plainText, tag, updatedAt }, relevance) => [
      -relevance([title, plainText, tag]),
      -updatedAt.instant,
    ],
  );
  return chosen.map(note => ({
    id: note.id,
    title: note.title,
    plain_text: note.plainText,
    tag: note.tag,
    is_star: note.isStar,
    related_date: note.date?.formatDateKey() ?? '',
    updated_at: note.updatedAt.toIso(),
  }));
}

export function recordMapsForAi(services: Services, request: ListRequest): readonly JsonObject[] {
  const chosen = chooseItemsToSend(request, 'record', recordsForAi(services), (record, relevance) => [
    -relevance([record.name, record.type, record.desc, record.unit, record.value]),
    -record.epochDay,
    -(record.hour * 60 + record.minute),
    -Number(record.id),
  ]);
  return chosen.map(record => ({
    id: record.id,
    name: record.name,
    type: record.type,
    desc: record.desc,
    value: record.value,
    unit: record.unit,
    date: record.time.toIso().slice(0, 16).replace('T', ' '),
  }));
}
