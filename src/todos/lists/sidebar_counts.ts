import type { TodoItem } from '../../events/model/todo_item.ts';
import type { TodoManager } from '../changes/todo_manager.ts';
import { selectTodos } from '../filter/select_todos.ts';
import { applyTodoFilterSelection, type TodoFilter } from '../filter/todo_filter.ts';
import { listIdOf } from '../store/group_todos.ts';

/** Numbers of todos, by the id of a quick filter, a list or a tag. */
export interface SidebarCounts {
  readonly quick: ReadonlyMap<string, number>;
  readonly lists: ReadonlyMap<string, number>;
  readonly tags: ReadonlyMap<string, number>;
}

interface CountedInput {
  readonly todos: Pick<TodoManager, 'todos' | 'sortedTodos' | 'nextOccurrence'>;
  readonly filter: TodoFilter;
  readonly query: string;
  readonly quickIds: readonly string[];
  readonly tagIds: readonly string[];
  /** Whether a press adds a tag to the chosen ones. */
  readonly multiple: boolean;
}

/** Counts for each entry how many todos the page shows when it is chosen. */
export function countForSidebar({
  todos,
  filter,
  query,
  quickIds,
  tagIds,
  multiple,
}: CountedInput): SidebarCounts {
  const select = (changed: TodoFilter) => selectTodos(todos, changed, query);
  const withAnyTags = select(filter.copyWith({ tagIds: [] }));
  const countOfTag = (id: string) => {
    const chosen = filter.tagIds.includes(id)
      ? filter
      : applyTodoFilterSelection(filter, 'tag', id, { multiple });
    const ids = multiple ? chosen.tagIds : [id];
    const has = (todo: TodoItem) => (tagId: string) => todo.tagIds.includes(tagId);
    return withAnyTags.filter(todo =>
      filter.matchMode === 'all' ? ids.every(has(todo)) : ids.some(has(todo)),
    ).length;
  };
  const lists = new Map<string, number>();
  for (const todo of select(filter.copyWith({ listId: null }))) {
    lists.set(listIdOf(todo), (lists.get(listIdOf(todo)) ?? 0) + 1);
  }
  return {
    quick: new Map(quickIds.map(id => [id, select(filter.copyWith({ quickFilterId: id })).length])),
    lists,
    tags: new Map(tagIds.map(id => [id, countOfTag(id)])),
  };
}
