import type { DateTime } from '../../base/time/date_time.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import type { Color } from '../../ui_common/look/color.ts';
import type { FindNextOccurrence } from '../changes/next_occurrences.ts';
import { todoFilterTagText } from '../filter/describe_todo_filter.ts';
import type { TodoFilter } from '../filter/todo_filter.ts';
import { groupTodosByDate, groupTodosByList, groupTodosByTag } from '../store/group_todos.ts';
import type { TodoLabel } from '../store/todo_label.ts';
import { inboxListId, type TodoList } from '../store/todo_list.ts';
import type { TodoTag } from '../store/todo_tag.ts';

export interface BoardColumn {
  readonly key: string;
  readonly kind: 'list' | 'tag' | 'untagged' | 'ungrouped';
  readonly title: string;
  readonly color: Color;
  /** The todos of the column, in the order of the page. */
  readonly todos: readonly TodoItem[];
  /** Id of the list or tag that the column stands for. */
  readonly entityId: string | null;
  /** Tells which comes first of two columns with the same title. */
  readonly stableKey: string;
  /** Whether todos can be added, by hand or with the form. */
  readonly acceptsDrops: boolean;
  /** Whether the column can be moved, and others be dropped before it. */
  readonly reorderable: boolean;
  /** The list and tags of a new todo that is made in the column. */
  readonly newTodo: Pick<TodoFilter, 'listId' | 'tagIds'>;
}

interface BoardInput {
  readonly todos: readonly TodoItem[];
  readonly filter: TodoFilter;
}

const grey: Color = 0xff90a4ae;

/** A column for each list. A filter that names a list leaves only that one. */
export function buildListColumns(
  { todos, filter }: BoardInput,
  lists: readonly TodoList[],
): readonly BoardColumn[] {
  const onlyId = filter.listId ?? (filter.quickFilterId === 'inbox' ? inboxListId : null);
  const groups = groupTodosByList(todos, lists);
  const columns = lists.flatMap((list, place) => {
    if (onlyId !== null && list.id !== onlyId) return [];
    return {
      ...labelColumn(list, groups[place]?.todos ?? []),
      key: list.id,
      kind: 'list' as const,
      title: list.name,
      reorderable: onlyId === null,
      newTodo: { listId: list.id, tagIds: filter.tagIds },
    };
  });
  const ungrouped = groups[lists.length]?.todos ?? [];
  if (onlyId !== null || (ungrouped.length === 0 && columns.length > 0)) return columns;
  const newTodo = { listId: null, tagIds: filter.tagIds };
  return [...columns, restColumn('ungrouped', '未分组', ungrouped, newTodo)];
}

/** A column for each tag. Several tags in the filter share one, with all todos that are shown. */
export function buildTagColumns(
  { todos, filter }: BoardInput,
  tags: readonly TodoTag[],
): readonly BoardColumn[] {
  const { tagIds, listId } = filter;
  if (tagIds.length > 1) return [filteredTagsColumn({ todos, filter }, tags)];
  const columnOf = (tag: TodoTag, tagged: readonly TodoItem[]): BoardColumn => ({
    ...labelColumn(tag, tagged),
    key: `tag:${tag.id}`,
    kind: 'tag',
    title: tag.name.trim() || '未命名标签',
    reorderable: tagIds.length === 0,
    newTodo: { listId, tagIds: [tag.id] },
  });

  const [onlyId] = tagIds;
  if (onlyId !== undefined) {
    const tagged = todos.filter(todo => todo.tagIds.includes(onlyId));
    const tag = tags.find(({ id }) => id === onlyId);
    if (tag) return [columnOf(tag, tagged)];
    const column = restColumn('tag', '未知标签', tagged, { listId, tagIds });
    return [{ ...column, entityId: onlyId, acceptsDrops: false }];
  }

  const groups = groupTodosByTag(todos, tags);
  const hasTagged = todos.some(todo => todo.tagIds.length > 0);
  const columns = tags.flatMap((tag, place) => {
    const tagged = groups[place]?.todos ?? [];
    return hasTagged && tagged.length === 0 ? [] : columnOf(tag, tagged);
  });
  const untagged = groups[tags.length]?.todos ?? [];
  if (untagged.length === 0 && columns.length > 0) return columns;
  return [...columns, restColumn('untagged', '无标签', untagged, { listId, tagIds: [] })];
}

function filteredTagsColumn({ todos, filter }: BoardInput, tags: readonly TodoTag[]): BoardColumn {
  const { listId, tagIds, matchMode } = filter;
  const findTag = (id: string) => tags.find(tag => tag.id === id) ?? null;
  const known = tagIds.flatMap(id => findTag(id) ?? []);
  const names = todoFilterTagText({ tagIds: known.map(({ id }) => id), matchMode }, { tags: { findTag } });
  const title = `${names || '所选标签'}（${matchMode === 'all' ? '同时包含' : '包含任一'}）`;
  return {
    ...restColumn('tag', title, todos, { listId, tagIds }),
    color: known[0]?.color ?? grey,
    acceptsDrops: false,
  };
}

function labelColumn(label: TodoLabel, todos: readonly TodoItem[]) {
  const { id: entityId, color } = label;
  return { entityId, color, todos, stableKey: label.cloudIdOrId(), acceptsDrops: true };
}

function restColumn(
  kind: BoardColumn['kind'],
  title: string,
  todos: readonly TodoItem[],
  newTodo: BoardColumn['newTodo'],
): BoardColumn {
  const key = `__board_${kind}__`;
  return {
    ...{ key, kind, title, todos, newTodo },
    color: grey,
    entityId: null,
    stableKey: key,
    acceptsDrops: true,
    reorderable: false,
  };
}

export interface BoardColumnSection {
  /** Empty where the user orders by hand: all todos then stand together. */
  readonly title: string;
  readonly todos: readonly TodoItem[];
}

interface SectionInput {
  readonly isManualOrder: boolean;
  readonly nextOccurrence: FindNextOccurrence;
  readonly today: DateTime;
}

export function columnSections(
  todos: readonly TodoItem[],
  { isManualOrder, nextOccurrence, today }: SectionInput,
): readonly BoardColumnSection[] {
  if (todos.length === 0) return [];
  if (isManualOrder) return [{ title: '', todos }];
  const open = todos.filter(({ isCompleted }) => !isCompleted);
  const completed = todos.filter(({ isCompleted }) => isCompleted);
  return [
    ...groupTodosByDate(open, nextOccurrence, today).map(group => ({
      title: group.label,
      todos: group.todos,
    })),
    ...(completed.length > 0 ? [{ title: '已完成', todos: completed }] : []),
  ];
}
