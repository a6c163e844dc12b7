import type { DataStore } from '../../app_state/data_store.ts';
import type { ChangeEffects } from '../../app_state/effects.ts';
import { ServiceKey } from '../../app_state/services.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { ChangeOptions } from '../../events/store/event_edit.ts';
import type { Device } from '../../platform/device.ts';
import { StoreQueue } from '../../storage/store_queue.ts';
import { queueSaved } from './queue_labels.ts';
import { indexLabels, labelMarks, nextSortOrder } from './todo_label.ts';
import { compareTodoTags, type TodoTag } from './todo_tag.ts';
import { TodoTagDatabase } from './todo_tag_database.ts';

/** Two tags of one name could not be told apart. */
export class DuplicateTagNameError extends Error {
  override readonly name = 'DuplicateTagNameError';
}

/** All tags of todos. Memory follows when the database has a change; one that fails changes nothing. */
export class TodoTagManager implements DataStore {
  readonly label = 'TodoTagManager';
  /** Rises with every change of a tag. */
  readonly revision = new RevisionCounter();

  private list: readonly TodoTag[] = [];
  private tagsById: ReadonlyMap<string, TodoTag> = new Map();
  private hasRead = false;
  private readonly database: TodoTagDatabase;
  private readonly changes: StoreQueue;

  constructor(
    private readonly device: Pick<Device, 'databases' | 'clock'>,
    private readonly effects: ChangeEffects,
  ) {
    this.database = new TodoTagDatabase(device.databases, device.clock);
    this.changes = new StoreQueue(this.label, () => this.readStored(), effects);
  }

  get isLoaded(): boolean {
    return this.hasRead;
  }

  /** In the order they are shown. */
  get tags(): readonly TodoTag[] {
    return this.list;
  }

  /** By id, else by cloud id. Fast enough to ask for every row. */
  findTag(id: string): TodoTag | null {
    return this.tagsById.get(id) ?? null;
  }

  load(): Promise<void> {
    return this.changes.load();
  }

  finishWrites(): Promise<void> {
    return this.changes.finishWrites();
  }

  /** A new tag of the user's comes last. Gives the one that is there already, if it has the same id or name. */
  addTag(tag: TodoTag, options: ChangeOptions = {}): Promise<TodoTag> {
    const { sync = true, touch = true } = options;
    return this.changes.run(async () => {
      const name = tag.name.trim();
      const present = this.stored(tag.id) ?? this.findNamesake(tag.id, name);
      if (present) return present;
      const { now } = this.device.clock;
      const added = tag.copyWith({
        ...labelMarks(options, now),
        name,
        createdAt: touch ? now : undefined,
        sortOrder: sync ? nextSortOrder(this.list) : undefined,
      });
      await this.save([added], sync);
      return added;
    });
  }

  /** Gives the tag as it is now stored; null when there was none to change. */
  updateTag(
    id: string,
    change: (tag: TodoTag) => TodoTag,
    options: ChangeOptions = {},
  ): Promise<TodoTag | null> {
    const { sync = true } = options;
    return this.changes.run(async () => {
      const stored = this.stored(id);
      if (!stored) return null;
      const changed = change(stored);
      const name = sync ? changed.name.trim() : changed.name;
      if (sync && name !== stored.name.trim() && this.findNamesake(id, name))
        throw new DuplicateTagNameError();
      const lastUsedAt = laterOf(stored.lastUsedAt, changed.lastUsedAt);
      const updated = changed.copyWith({
        ...labelMarks(options, this.device.clock.now),
        id,
        name,
        lastUsedAt,
      });
      await this.save([updated], sync);
      return updated;
    });
  }

  /** Todos keep its id, which nothing shows any more. */
  deleteTag(id: string, { sync = true }: ChangeOptions = {}): Promise<void> {
    return this.changes.run(async () => {
      const deleted = this.stored(id);
      if (!deleted) return;
      // Before it goes: what is deleted here alone would come back from the cloud.
      if (sync) await this.effects.queue([{ kind: 'todoTag', operation: 'delete', record: deleted }]);
      await this.database.delete(id);
      this.replaceAll(this.list.filter(tag => tag !== deleted));
    });
  }

  /** For tags that a todo has just been given: pickers offer those used last first. */
  markTagsUsed(ids: Iterable<string>): Promise<void> {
    return this.changes.run(async () => {
      const { now } = this.device.clock;
      const used = new Set([...ids].flatMap(id => this.findTag(id) ?? []));
      const outdated = [...used].filter(({ lastUsedAt }) => !lastUsedAt || lastUsedAt.isBefore(now));
      const marks = { ...labelMarks({}, now), lastUsedAt: now.toUtc() };
      await this.save(
        outdated.map(tag => tag.copyWith(marks)),
        true,
      );
    });
  }

  private stored(id: string): TodoTag | undefined {
    return this.list.find(tag => tag.id === id);
  }

  private findNamesake(id: string, name: string): TodoTag | undefined {
    return this.list.find(tag => tag.id !== id && tag.name.trim() === name);
  }

  private async readStored(): Promise<void> {
    const tags = await this.database.load();
    this.hasRead = true;
    this.replaceAll(tags);
  }

  private async save(changed: readonly TodoTag[], sync: boolean): Promise<void> {
    if (changed.length === 0) return;
    await this.database.save(changed);
    const tags = new Map(this.list.map(tag => [tag.id, tag]));
    for (const tag of changed) tags.set(tag.id, tag);
    this.replaceAll([...tags.values()]);
    if (sync) await queueSaved(this.effects, 'todoTag', changed);
  }

  private replaceAll(tags: readonly TodoTag[]): void {
    this.list = [...tags].sort(compareTodoTags);
    this.tagsById = indexLabels(this.list);
    this.revision.increment();
  }
}

function laterOf(a: DateTime | null, b: DateTime | null): DateTime | null {
  return a && b?.isAfter(a) !== true ? a : b;
}

export const todoTagManagerKey = new ServiceKey<TodoTagManager>('todoTagManager');
