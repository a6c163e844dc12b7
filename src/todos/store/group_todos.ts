import type { DateTime } from '../../base/time/date_time.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import type { FindNextOccurrence } from '../changes/next_occurrences.ts';
import { priorityLabels } from './priority_labels.ts';
import { inboxListId, type TodoList } from './todo_list.ts';
import { todoPlaceOf } from './todo_places.ts';
import type { TodoTag } from './todo_tag.ts';

export interface TodoGroup {
  /** Stays the same, so that a screen can remember by it what is folded. */
  readonly key: string;
  readonly label: string;
  /** The todos of the group, in the order in which they were handed in. */
  readonly todos: readonly TodoItem[];
  /** The list or tag that the group stands for. */
  readonly listId?: string;
  readonly tagId?: string;
}

const dateGroups = [
  ['date:0', '过期'],
  ['date:1', '今天'],
  ['date:2', '计划'],
  ['date:3', '未计划'],
  // A completed todo is not overdue, whatever its day.
  ['done', '已完成'],
] as const;

/** Groups todos by when they are due. Empty groups are left out. */
export function groupTodosByDate(
  todos: readonly TodoItem[],
  nextOccurrence: FindNextOccurrence,
  today: DateTime,
): readonly TodoGroup[] {
  const todosOf = collect(todos, todo => {
    if (todo.isCompleted) return [4];
    const { localStart } = todoPlaceOf(todo, nextOccurrence);
    return [localStart ? 1 + Math.sign(localStart.daysSince(today)) : 3];
  });
  return dateGroups
    .map(([key, label], place) => ({ key, label, todos: todosOf(place) }))
    .filter(group => group.todos.length > 0);
}

export function groupTodosByPriority(todos: readonly TodoItem[]): readonly TodoGroup[] {
  const todosOf = collect(todos, ({ priority }) => [priority]);
  return priorityLabels.map(([priority, label], place) => ({
    key: `priority:${place}`,
    label,
    todos: todosOf(priority),
  }));
}

/** Groups todos by their lists. Todos of lists that do not exist stand last. */
export function groupTodosByList(
  todos: readonly TodoItem[],
  lists: readonly TodoList[],
): readonly TodoGroup[] {
  const known = new Set(lists.map(({ id }) => id));
  const todosOf = collect(todos, todo => {
    const id = listIdOf(todo);
    return [known.has(id) ? id : null];
  });
  const groups = lists.map(({ id, name }) => ({
    key: `list:${id}`,
    label: name,
    todos: todosOf(id),
    listId: id,
  }));
  return [...groups, ...restGroup('list:__none', '未分组', todosOf(null))];
}

/** Groups todos by their tags. One with several tags is in several groups, one without any that exists in the last. */
export function groupTodosByTag(todos: readonly TodoItem[], tags: readonly TodoTag[]): readonly TodoGroup[] {
  const known = new Set(tags.map(({ id }) => id));
  const todosOf = collect(todos, ({ tagIds }) => {
    const found = tagIds.filter((id, place) => known.has(id) && tagIds.indexOf(id) === place);
    return found.length > 0 ? found : [null];
  });
  const groups = tags.map(({ id, name }) => ({
    key: `tag:${id}`,
    label: name,
    todos: todosOf(id),
    tagId: id,
  }));
  return [...groups, ...restGroup('tag:__none', '无标签', todosOf(null))];
}

/** Id of a todo's list. A todo without a list is in the inbox. */
export function listIdOf({ listId }: TodoItem): string {
  return listId || inboxListId;
}

function restGroup(key: string, label: string, todos: readonly TodoItem[]): readonly TodoGroup[] {
  return todos.length > 0 ? [{ key, label, todos }] : [];
}

function collect<Key>(
  todos: readonly TodoItem[],
  keysOf: (todo: TodoItem) => readonly Key[],
): (key: Key) => readonly TodoItem[] {
  const found = new Map<Key, TodoItem[]>();
  for (const todo of todos) {
    for (const key of keysOf(todo)) {
      const group = found.get(key);
      if (group) group.push(todo);
      else found.set(key, [todo]);
    }
  }
  return key => found.get(key) ?? [];
}
