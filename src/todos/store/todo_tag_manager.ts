import type { DataStore } from '../../app_state/data_store.ts';
import type { ChangeEffects } from '../../app_state/effects.ts';
import { ServiceKey } from '../../app_state/services.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { ChangeOptions } from '../../events/store/event_edit.ts';
import type { Device } from '../../platform/device.ts';
import { changesToTell, deletedIds, PlainEdit, savedItems, withChanges } from '../../storage/item_edit.ts';
import { type RecordKind, RecordStore } from '../../storage/record_store.ts';
import { StoredRecords } from '../../storage/stored_records.ts';
import { defaultTodoTags, tagAsItCame } from './default_tags.ts';
import { indexLabels, labelMarks, nextSortOrder } from './todo_label.ts';
import { compareTodoTags, type TodoTag } from './todo_tag.ts';
import { TodoTagDatabase } from './todo_tag_database.ts';

/** Thrown when a tag would get the name of another one: nobody could tell them apart. */
export class DuplicateTagNameError extends Error {
  override readonly name = 'DuplicateTagNameError';
}

/** All tags of todos. Memory follows when the database has a change; one that fails changes nothing. */
export class TodoTagManager extends StoredRecords implements DataStore {
  readonly label = 'TodoTagManager';
  readonly contents = { 'todo_tag.db': '待办标签' };
  /** Rises with every change of a tag. */
  readonly revision = new RevisionCounter();

  private list: readonly TodoTag[] = [];
  private tagsById: ReadonlyMap<string, TodoTag> = new Map();
  private hasRead = false;
  private readonly database: TodoTagDatabase;
  protected readonly store: RecordStore<PlainEdit<TodoTag>>;

  constructor(
    private readonly device: Pick<Device, 'databases' | 'clock'>,
    effects: ChangeEffects,
  ) {
    super();
    this.database = new TodoTagDatabase(device.databases, device.clock);
    this.store = new RecordStore(this.kind(), { effects });
  }

  override get isLoaded(): boolean {
    return this.hasRead;
  }

  /** All tags, in the order in which they are shown. */
  get tags(): readonly TodoTag[] {
    return this.list;
  }

  /** The tags with which a new device begins. */
  get starters(): readonly TodoTag[] {
    return defaultTodoTags(this.device.clock.now);
  }

  /** Finds a tag by its id, else by its cloud id. Fast enough to ask for every row. */
  findTag(id: string): TodoTag | null {
    return this.tagsById.get(id) ?? null;
  }

  /**
   * Adds a tag; a new one of the user's comes last. Gives the one that is there already, if it has the same id or name.
   */
  addTag(tag: TodoTag, options: ChangeOptions = {}): Promise<TodoTag> {
    const { sync = true, touch = true } = options;
    return this.store.change(edit => {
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
      edit.put(added.id, added, options);
      return added;
    });
  }

  /** Changes a tag and gives it as it is now stored; null when there was none to change. */
  updateTag(
    id: string,
    change: (tag: TodoTag) => TodoTag,
    options: ChangeOptions = {},
  ): Promise<TodoTag | null> {
    const { sync = true } = options;
    return this.store.change(edit => {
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
      edit.put(id, updated, options);
      return updated;
    });
  }

  /** Deletes a tag. Todos keep its id, which nothing shows any more. */
  deleteTag(id: string, options?: ChangeOptions): Promise<void> {
    return this.store.change(edit => edit.put(id, null, options));
  }

  /** Notes that a todo has just been given these tags: pickers offer those used last first. */
  markTagsUsed(ids: Iterable<string>): Promise<void> {
    return this.store.change(edit => {
      const { now } = this.device.clock;
      const used = new Set([...ids].flatMap(id => this.findTag(id) ?? []));
      const outdated = [...used].filter(({ lastUsedAt }) => !lastUsedAt || lastUsedAt.isBefore(now));
      const marks = { ...labelMarks({}, now), lastUsedAt: now.toUtc() };
      for (const tag of outdated) edit.put(tag.id, tag.copyWith(marks));
    });
  }

  /** Makes changes that belong together: all are stored or none. */
  change<T>(work: (edit: PlainEdit<TodoTag>) => T): Promise<T> {
    return this.store.change(work);
  }

  private kind(): RecordKind<PlainEdit<TodoTag>> {
    const { database } = this;
    return {
      kind: 'todoTag',
      label: this.label,
      untold: database.untold,
      read: () => this.readStored(),
      newEdit: () => new PlainEdit(id => this.stored(id)),
      changesToTell: ({ changes }) =>
        changesToTell('todoTag', changes, ({ after }) => after?.remoteId !== ''),
      write: ({ changes }, statements) =>
        database.write(savedItems(changes), deletedIds(changes), statements),
      show: ({ changes }) => this.replaceAll(withChanges(this.list, changes)),
    };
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
    // Earlier versions gave this mark also to tags that they had made for old todos, and never sent those.
    this.replaceAll(
      tags.map(tag => (tag.isSystem && !tagAsItCame(tag) ? tag.copyWith({ isSystem: false }) : tag)),
    );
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
