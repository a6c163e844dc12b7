import { KeywordMatcher } from '../../base/text/keyword_matcher.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import type { TodoManager } from '../changes/todo_manager.ts';
import { sortTodos } from '../store/compare_todos.ts';
import { listIdOf } from '../store/group_todos.ts';
import { inboxListId } from '../store/todo_list.ts';
import type { TodoFilter } from './todo_filter.ts';

type SelectableTodos = Pick<TodoManager, 'todos' | 'sortedTodos' | 'nextOccurrence'>;

/** The todos that a filter and a search show, in the order of lists. */
export function selectTodos(
  todos: SelectableTodos,
  filter: TodoFilter,
  searchKeyword = '',
): readonly TodoItem[] {
  const { listId, tagIds, matchMode } = filter;
  const search = new KeywordMatcher(searchKeyword.trim());
  return quickSelection(todos, filter.quickFilterId).filter(
    todo =>
      (listId === null || listIdOf(todo) === listId) &&
      (tagIds.length === 0 || hasTags(todo, tagIds, matchMode)) &&
      (search.patterns.length === 0 || search.matchesAny(textsOf(todo))),
  );
}

function quickSelection(todos: SelectableTodos, quickFilterId: string): readonly TodoItem[] {
  const open = todos.sortedTodos();
  switch (quickFilterId) {
    case 'today':
      // Overdue todos are shown, too.
      return open.filter(todo => {
        const { date, daysUntil } = todos.nextOccurrence(todo);
        return date !== null && daysUntil <= 0;
      });
    case 'plan':
      return open.filter(todo => todos.nextOccurrence(todo).date !== null);
    case 'star':
      return open.filter(({ star }) => star);
    case 'completed':
      return completedTodos(todos);
    case 'inbox':
      return [...open, ...completedTodos(todos)].filter(todo => listIdOf(todo) === inboxListId);
    default:
      // Unknown ids end here, too: decoding a stored filter does not check its quick filter id.
      return open;
  }
}

/**
 * nextOccurrence is taken off its object and handed on, so it has to work without `this`.
 */
function completedTodos({ todos, nextOccurrence }: SelectableTodos): readonly TodoItem[] {
  return sortTodos(
    todos.filter(({ isCompleted }) => isCompleted),
    nextOccurrence,
    false,
  );
}

function hasTags(todo: TodoItem, tagIds: readonly string[], matchMode: TodoFilter['matchMode']): boolean {
  const hasTag = (id: string) => todo.tagIds.includes(id);
  return matchMode === 'all' ? tagIds.every(hasTag) : tagIds.some(hasTag);
}

function textsOf({ title, description, checklist }: TodoItem): readonly string[] {
  return [title, description ?? '', ...checklist.map(({ content }) => content)];
}
