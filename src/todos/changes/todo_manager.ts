import type { DayStore } from '../../app_state/data_store.ts';
import type { ChangeEffects } from '../../app_state/effects.ts';
import { ServiceKey } from '../../app_state/services.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { UsageEvents } from '../../app_state/usage_events.ts';
import { Debouncer } from '../../base/async/debouncer.ts';
import { ChangeNotifier, type Listenable, RevisionCounter } from '../../base/change/change_notifier.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { newRecord } from '../../events/model/sync_record.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import type { TodoTrackers } from '../../events/model/todo_trackers.ts';
import type { SeriesContext } from '../../events/series/series_item.ts';
import { changedDays } from '../../events/store/changed_days.ts';
import type { DayChanges } from '../../storage/day_changes.ts';
import { deletedIds, savedItems } from '../../storage/item_edit.ts';
import { ItemIndex } from '../../storage/item_index.ts';
import { type RecordKind, RecordStore } from '../../storage/record_store.ts';
import type { TodoAccountStore } from '../store/todo_account_store.ts';
import type { TodoStorage } from '../store/todo_database.ts';
import type { TodoTagManager } from '../store/todo_tag_manager.ts';
import {
  createTrackers,
  gainedLists,
  gainedTags,
  moveTickRecords,
  recordUsage,
  todosToTell,
} from './follow_changes.ts';
import { type FindNextOccurrence, NextOccurrences } from './next_occurrences.ts';
import { OpenTodos } from './open_todos.ts';
import { findTodo, type TodoChangeOptions, TodoEdit } from './todo_edit.ts';
import { TrackingOutbox } from './tracking_outbox.ts';
import { withTodoEdits } from './with_todo_edits.ts';

interface TodoManagerNeeds {
  /** Where the todos are stored. Null: nowhere. */
  readonly storage: TodoStorage | null;
  readonly tags: Pick<TodoTagManager, 'tags' | 'findTag' | 'markTagsUsed'>;
  readonly lists: Pick<TodoAccountStore, 'markListsUsed'>;
  /** Null while there are no trackers: what ticks record waits for them. */
  readonly trackers: TodoTrackers | null;
  readonly settings: Pick<AppSettings, 'todoCustomSortEnabled'>;
  readonly series: SeriesContext;
  /** Whatever changes the order without a change of a todo: midnight, the device's zone, statutory days. */
  readonly otherChanges: readonly Listenable[];
  /** The days of the calendar, which shows the todos. */
  readonly days: DayChanges;
  readonly clock: Clock;
  readonly effects: ChangeEffects;
  readonly usage: UsageEvents;
}

/** Milliseconds before all reminders are planned: the start of the app has more urgent things to do. */
const reminderDelay = 4000;

/**
 * All todos of the user. Changes run one after the other, each on the todos as they are stored then. Memory follows
 * once the database has them: a change that cannot be stored fails and changes nothing.
 */
export class TodoManager extends ItemIndex<TodoItem> implements DayStore {
  readonly label = 'TodoManager';
  readonly contents = { 'todos.db': '待办' };
  /** Rises 50 ms after the last change, and when another day begins. */
  readonly revision = new RevisionCounter();
  /** Tells of each change at once, for what must not show a ticked todo a moment longer. */
  readonly changes = new ChangeNotifier();
  /** What is to be done next of a todo, and in how many days. */
  readonly nextOccurrence: FindNextOccurrence;

  protected readonly store: RecordStore<TodoEdit>;
  private readonly bumpRevision: Debouncer;
  private readonly open: OpenTodos;
  private readonly outbox: TrackingOutbox;

  constructor(private readonly needs: TodoManagerNeeds) {
    super();
    const { storage, trackers, settings, series, otherChanges, clock } = needs;
    const occurrences = new NextOccurrences(series, clock);
    this.nextOccurrence = occurrences.of;
    this.bumpRevision = new Debouncer(clock, 50, () => this.revision.increment());
    this.open = new OpenTodos(this.stored, occurrences, settings);
    this.outbox = new TrackingOutbox(storage, trackers);
    this.store = new RecordStore(this.kind(), needs);
    for (const other of otherChanges) other.listen(() => this.bumpRevision.schedule());
  }

  /** Whether these todos are only proposed. */
  get detached(): boolean {
    return this.needs.storage === null;
  }

  get todos(): readonly TodoItem[] {
    return this.items;
  }

  /** The todo that is stored under this id, else the day of a series that has it ("ID__2026-03-01"). */
  getTodo(id: string): TodoItem | null {
    return findTodo(this.stored, id);
  }

  /** The open todos in the order of lists; the same list until something changes. */
  sortedTodos(): readonly TodoItem[] {
    return this.open.list;
  }

  async loadDays(firstDay: DateTime, lastDay: DateTime): Promise<void> {
    const { storage } = this.needs;
    const days = storage ? await this.readDays(storage, firstDay, lastDay) : [];
    if (days.length > 0) this.needs.days.report(days);
  }

  addTodo(todo: TodoItem, options?: TodoChangeOptions): Promise<void> {
    return this.change(edit => edit.addTodo(todo, options));
  }

  /** Changes a todo and gives it as it is now stored. Null when there was none to change, as for a day of a series. */
  updateTodo(
    id: string,
    change: (todo: TodoItem) => TodoItem,
    options?: TodoChangeOptions,
  ): Promise<TodoItem | null> {
    return this.change(edit => edit.updateTodo(id, change, options));
  }

  deleteTodo(id: string, options?: TodoChangeOptions): Promise<void> {
    return this.change(edit => edit.deleteTodo(id, options));
  }

  /** Makes changes that belong together: all are stored or none. The work must not wait for another change. */
  change<T>(work: (edit: TodoEdit) => T | Promise<T>): Promise<T> {
    return this.store.change(work);
  }

  /** Hands over what ticks have recorded while the trackers could not take it. */
  processTrackingActions(): Promise<void> {
    return this.outbox.processTrackingActions();
  }

  protected override updateIndex(id: string, todo: TodoItem | null): void {
    super.updateIndex(id, todo);
    this.open.noteChange(id);
  }

  private kind(): RecordKind<TodoEdit> {
    const { storage, lists, tags, trackers, clock, usage } = this.needs;
    return {
      kind: 'todo',
      label: this.label,
      untold: storage?.untold ?? null,
      read: () => this.read(),
      newEdit: () => new TodoEdit(this.stored, tags, clock.now),
      changesToTell: ({ changes }) => todosToTell(changes),
      write: async ({ changes, trackerRecords }, statements) =>
        storage?.write(savedItems(changes), deletedIds(changes), [
          ...storage.statementsFor(trackerRecords),
          ...statements,
        ]),
      show: ({ changes }) => {
        this.updateItems(changes);
        this.changes.notify();
        this.bumpRevision.schedule();
      },
      takeBack(edit, { id, before, after }) {
        if (!before) edit.deleteTodo(id);
        else if (!after) edit.addTodo(before.copyWith(newRecord));
        else edit.updateTodo(id, todo => withTodoEdits(todo, after, before));
      },
      followers: [
        ['追踪项目会在首次记录时创建', ({ changes }) => createTrackers(trackers, changes)],
        [
          '追踪记录没有随待办改期',
          ({ changes }) => moveTickRecords(trackers, this.needs.series.expander, changes),
        ],
        [
          '待办追踪记录等待重试',
          ({ trackerRecords }) => trackerRecords.length > 0 && this.processTrackingActions(),
        ],
        ['待办清单等待加入同步队列', ({ changes }) => lists.markListsUsed(gainedLists(changes))],
        ['记录待办标签使用时间失败', ({ changes }) => this.markTagsUsed(gainedTags(changes))],
      ],
      changedDays: ({ changes }) => changedDays(changes),
      remindedIds: ({ changes }) => changes.map(({ id }) => id),
      isOnWidgets: () => true,
      count: ({ changes }) => recordUsage(usage, changes),
    };
  }

  private async markTagsUsed(tagIds: readonly string[]): Promise<void> {
    if (tagIds.length > 0) await this.needs.tags.markTagsUsed(tagIds);
  }

  private async read(): Promise<void> {
    const { storage, days, clock, effects } = this.needs;
    if (!storage) return;
    days.report(await this.readAll(storage));
    this.bumpRevision.schedule();
    clock.after(reminderDelay, () =>
      effects.planReminders(
        'todo',
        this.todos.map(({ id }) => id),
      ),
    );
  }
}

export const todoManagerKey = new ServiceKey<TodoManager>('todoManager');
