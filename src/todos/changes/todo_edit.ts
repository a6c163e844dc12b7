import type { Changes } from '../../base/record/record_fields.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { type KnownTags, reconcilePendingRelations } from '../../events/model/pending_relations.ts';
import { type TodoFields, type TodoItem, todoCategoryId } from '../../events/model/todo_item.ts';
import type { TodoTrackingRecord } from '../../events/model/todo_trackers.ts';
import type { SeriesWrites } from '../../events/series/series_item.ts';
import type { ChangeOptions } from '../../events/store/event_edit.ts';
import { occurrenceWithId } from '../../events/store/find_event.ts';
import { type ItemChange, ItemEdit } from '../../storage/item_edit.ts';

export interface TodoChangeOptions extends ChangeOptions {
  /** What a tick writes into the linked tracker. Stored with the todo or not at all. */
  readonly trackerRecords?: readonly TodoTrackingRecord[] | undefined;
}

export type TodoChange = ItemChange<TodoItem>;

/**
 * Whether the todo is one of those that introduce the app. They are the user's like all others, but stay on this
 * device.
 */
export function isTipId(id: string): boolean {
  return id.startsWith('tip_');
}

/** The todo that is stored under this id, else the day of a series that has it. */
export function findTodo(stored: (id: string) => TodoItem | undefined, id: string): TodoItem | null {
  const todo = stored(id);
  if (todo) return todo;
  const series = stored(id.split('__')[0] ?? '');
  const occurrence = series && occurrenceWithId(series, id);
  if (!occurrence) return null;
  const { start } = occurrence;
  return series.copyWith({
    ...occurrence,
    isCompleted: series.isCompletedFor(start),
    checklist: series.checklistFor(start),
  });
}

/** Collects changes that belong together, on top of what is stored. */
export class TodoEdit extends ItemEdit<TodoItem> {
  private readonly recordsByDay = new Map<string, TodoTrackingRecord>();

  constructor(
    stored: (id: string) => TodoItem | undefined,
    private readonly tags: KnownTags,
    private readonly now: DateTime,
  ) {
    super(stored);
  }

  get trackerRecords(): readonly TodoTrackingRecord[] {
    return [...this.recordsByDay.values()];
  }

  /** Like `TodoManager.getTodo`, with the changes made so far. */
  getTodo(id: string): TodoItem | null {
    return findTodo(this.current, id);
  }

  /** Adds a todo. One that is stored already is replaced. */
  addTodo(todo: TodoItem, options: TodoChangeOptions = {}): void {
    const { sync = true, touch = true } = options;
    const previous = this.current(todo.id);
    const added = todo.copyWith({
      categoryId: todoCategoryId,
      // Without this id, the next complete download would bring the todo a second time.
      remoteId: todo.remoteId || previous?.remoteId,
      createdAt: touch && !previous ? this.now : (todo.createdAt ?? previous?.createdAt),
      ...this.marksFor(todo.id, options),
    });
    this.note(todo.id, added, sync);
    this.keepRecords(options);
  }

  /** Changes the todo as it is now. Null when there is none under this id, as for a day of a series. */
  updateTodo(
    id: string,
    change: (todo: TodoItem) => TodoItem,
    options: TodoChangeOptions = {},
  ): TodoItem | null {
    const previous = this.current(id);
    if (!previous) return null;
    const { sync = true } = options;
    const changed = change(previous);
    if (changed === previous && !options.trackerRecords?.length) return previous;
    const updated = changed.copyWith({
      id,
      ...(sync && {
        pendingCloudRelations: reconcilePendingRelations(
          previous.pendingCloudRelations,
          previous,
          changed,
          this.tags,
        ),
      }),
      ...this.marksFor(id, options),
    });
    this.note(id, updated, sync);
    this.keepRecords(options);
    return updated;
  }

  deleteTodo(id: string, { sync = true }: TodoChangeOptions = {}): void {
    if (this.current(id)) this.note(id, null, sync);
  }

  /** Writes all that a change of a series gives. */
  apply({ added, updated, removed }: SeriesWrites<TodoItem>, options?: TodoChangeOptions): void {
    for (const todo of updated) this.updateTodo(todo.id, () => todo, options);
    for (const todo of added) this.addTodo(todo, options);
    for (const { id } of removed) this.deleteTodo(id, options);
  }

  private marksFor(id: string, { sync = true, touch = true }: TodoChangeOptions): Changes<TodoFields> {
    return {
      updatedAt: touch ? this.now : undefined,
      ...(sync && !isTipId(id) && { needsCloudSync: true, syncStatus: 'pending' }),
    };
  }

  private keepRecords({ trackerRecords = [] }: TodoChangeOptions): void {
    for (const record of trackerRecords) this.recordsByDay.set(record.todo_occurrence_key, record);
  }
}
