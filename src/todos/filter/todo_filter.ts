import { type Changes, changedFields, type FieldsOf } from '../../base/record/record_fields.ts';

export type TagMatchMode = 'any' | 'all';
type FilterFields = FieldsOf<TodoFilter>;

/** Which todos the todo page, its side panel and its board show. */
export class TodoFilter {
  /** "today", "plan", "star", "all", "completed" or "inbox". Any other counts as "all". */
  readonly quickFilterId: string;
  readonly listId: string | null;
  readonly tagIds: readonly string[];
  readonly matchMode: TagMatchMode;

  constructor(values: Changes<FilterFields>) {
    this.quickFilterId = values.quickFilterId ?? 'all';
    this.listId = values.listId ?? null;
    this.tagIds = [...new Set(values.tagIds)].filter(id => id !== '');
    this.matchMode = values.matchMode ?? 'all';
  }

  copyWith(changes: Changes<FilterFields>): TodoFilter {
    return new TodoFilter(changedFields<FilterFields>(this, changes));
  }

  sameAs(other: TodoFilter): boolean {
    return (
      this.quickFilterId === other.quickFilterId &&
      this.listId === other.listId &&
      this.matchMode === other.matchMode &&
      this.tagIds.join() === other.tagIds.join()
    );
  }
}

/**
 * Changes the filter as a press in the side panel does: it chooses, or takes back what was chosen. With `multiple` the
 * other tags stay.
 */
export function applyTodoFilterSelection(
  filter: TodoFilter,
  kind: 'quick' | 'list' | 'tag',
  id: string,
  { multiple = false } = {},
): TodoFilter {
  const { listId, tagIds } = filter;
  if (kind === 'quick') return filter.copyWith({ quickFilterId: id });
  if (kind === 'list') return filter.copyWith({ listId: listId === id ? null : id });
  const others = multiple ? tagIds.filter(tagId => tagId !== id) : [];
  const wasChosen = tagIds.includes(id) && (multiple || tagIds.length === 1);
  return filter.copyWith({ tagIds: wasChosen ? others : [...others, id] });
}
