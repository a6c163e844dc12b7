import type { DayStore } from '../../app_state/data_store.ts';
import { ServiceKey } from '../../app_state/services.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { Debouncer } from '../../base/async/debouncer.ts';
import { type Listenable, RevisionCounter } from '../../base/change/change_notifier.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import type { SeriesContext } from '../../events/series/series_item.ts';
import { ItemIndex } from '../../storage/item_index.ts';
import { StoreQueue } from '../../storage/store_queue.ts';
import type { TodoStorage } from '../store/todo_database.ts';
import { followChanges, queuedTodos, type TodoFollowers } from './follow_changes.ts';
import { type FindNextOccurrence, NextOccurrences } from './next_occurrences.ts';
import { OpenTodos } from './open_todos.ts';
import { findTodo, type TodoChangeOptions, TodoEdit } from './todo_edit.ts';
import { TrackingOutbox } from './tracking_outbox.ts';

interface TodoManagerNeeds extends TodoFollowers {
  readonly storage: TodoStorage;
  readonly settings: Pick<AppSettings, 'todoCustomSortEnabled'>;
  readonly series: SeriesContext;
  /** What changes the order without a change of a todo: midnight, the device's zone, statutory days. */
  readonly otherChanges: readonly Listenable[];
  readonly clock: Clock;
}

/** The start of the app has more urgent things to do than to plan all reminders. */
const reminderDelay = 4000;

/**
 * All todos of the user. Changes run one after the other, each on the todos as they are stored then. Memory follows
 * once the database has them: a change that cannot be stored fails and changes nothing.
 */
export class TodoManager extends ItemIndex<TodoItem> implements DayStore {
  readonly label = 'TodoManager';
  /** Rises 50 ms after the last change, and when another day begins. */
  readonly revision = new RevisionCounter();
  /** What is to be done next of a todo, and in how many days. */
  readonly nextOccurrence: FindNextOccurrence;

  private readonly queue: StoreQueue;
  private readonly bumpRevision: Debouncer;
  private readonly open: OpenTodos;
  private readonly outbox: TrackingOutbox;

  constructor(private readonly needs: TodoManagerNeeds) {
    super();
    const { storage, trackers, settings, series, otherChanges, clock, effects } = needs;
    const occurrences = new NextOccurrences(series, clock);
    this.nextOccurrence = occurrences.of;
    this.queue = new StoreQueue(this.label, () => this.read(), effects);
    this.bumpRevision = new Debouncer(clock, 50, () => this.revision.increment());
    this.open = new OpenTodos(this.stored, occurrences, settings);
    this.outbox = new TrackingOutbox(storage, trackers);
    for (const other of otherChanges) other.listen(() => this.bumpRevision.schedule());
  }

  /** Until then memory holds those of the first days alone. */
  get isLoaded(): boolean {
    return this.queue.isLoaded;
  }

  get todos(): readonly TodoItem[] {
    return this.items;
  }

  /** What is stored under this id, else the day of a series that has it ("ID__2026-03-01"). */
  getTodo(id: string): TodoItem | null {
    return findTodo(this.stored, id);
  }

  /** The open ones in the order of lists; the same list until something changes. */
  sortedTodos(): readonly TodoItem[] {
    return this.open.list;
  }

  async loadDays(firstDay: DateTime, lastDay: DateTime): Promise<void> {
    const days = await this.readDays(this.needs.storage, firstDay, lastDay);
    if (days.length > 0) this.needs.days.report(days);
  }

  load(): Promise<void> {
    return this.queue.load();
  }

  whenLoaded(): Promise<void> {
    return this.queue.whenLoaded();
  }

  finishWrites(): Promise<void> {
    return this.queue.finishWrites();
  }

  addTodo(todo: TodoItem, options?: TodoChangeOptions): Promise<void> {
    return this.change(edit => edit.addTodo(todo, options));
  }

  /** Gives the todo as it is now stored; null when there was none to change, as for a day of a series. */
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

  /** For what belongs together: all of it is stored or nothing. The work must not wait for another change. */
  change<T>(work: (edit: TodoEdit) => T | Promise<T>): Promise<T> {
    return this.queue.run(async () => {
      const edit = new TodoEdit(this.stored, this.needs.tags, this.needs.clock.now);
      const result = await work(edit);
      if (edit.changes.length > 0) await this.store(edit);
      return result;
    });
  }

  /** Hands over what ticks have recorded while the trackers could not take it. */
  processTrackingActions(): Promise<void> {
    return this.outbox.processTrackingActions();
  }

  protected override updateIndex(id: string, todo: TodoItem | null): void {
    super.updateIndex(id, todo);
    this.open.noteChange(id);
  }

  private async read(): Promise<void> {
    const { storage, days, clock, effects } = this.needs;
    days.report(await this.readAll(storage));
    this.bumpRevision.schedule();
    clock.after(reminderDelay, () =>
      effects.planReminders(
        'todo',
        this.todos.map(({ id }) => id),
      ),
    );
  }

  private async store({ changes, trackerRecords }: TodoEdit): Promise<void> {
    const [saved, deleted] = [changes.filter(({ after }) => after), changes.filter(({ after }) => !after)];
    // Before the rows go: what is deleted here alone would come back from the other side.
    const queued = queuedTodos(deleted);
    if (queued.length > 0) await this.needs.effects.queue(queued);
    await this.needs.storage.write(
      saved.flatMap(({ after }) => after ?? []),
      deleted.map(({ id }) => id),
      trackerRecords,
    );
    for (const { id, after } of changes) this.updateIndex(id, after);
    await followChanges(changes, this.needs, async () => {
      if (trackerRecords.length > 0) await this.processTrackingActions();
    });
    this.bumpRevision.schedule();
  }
}

export const todoManagerKey = new ServiceKey<TodoManager>('todoManager');
