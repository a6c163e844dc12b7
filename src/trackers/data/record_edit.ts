import type { RecordChange } from '../../app_state/effects.ts';
import { formerFields } from '../../base/record/record_fields.ts';
import { type ItemChange, ItemEdit } from '../../storage/item_edit.ts';
import { plainValue } from '../figures/record_number.ts';
import { mergeCategories } from './merge_categories.ts';
import { awaitedItem } from './missing_items.ts';
import { normalizeItemText } from './normalize_item_text.ts';
import type { RecordCategory } from './record_category.ts';
import type { RecordIndex } from './record_index.ts';
import type { TrackerRecord } from './tracker_record.ts';

export type TrackerRecordChange = ItemChange<TrackerRecord>;

/** A change of all stored items that the user sees as one. */
export interface CategoryChange {
  readonly before: readonly RecordCategory[];
  readonly after: readonly RecordCategory[];
  readonly sync: boolean;
}

interface NewIds {
  newId(): string;
  newCategoryId(): string;
}

interface SyncOption {
  /** Off for what the cloud need not hear of: what came from there, and examples. */
  readonly sync?: boolean | undefined;
}

/** Collects changes that belong together, on top of what is stored. */
export class RecordEdit extends ItemEdit<TrackerRecord> {
  private readonly categories = new Map<string, CategoryChange>();

  constructor(
    private readonly index: RecordIndex,
    private readonly ids: NewIds,
    private readonly now: number,
  ) {
    super(id => index.findRecordById(id) ?? undefined);
  }

  get categoryChanges(): readonly CategoryChange[] {
    return [...this.categories.values()];
  }

  override get isEmpty(): boolean {
    return super.isEmpty && this.categories.size === 0;
  }

  override has(change: RecordChange): boolean {
    return change.kind === 'record' ? super.has(change) : this.storedCategories(change.id).length > 0;
  }

  /** The item with the changes made so far. */
  categoryByName(name: string): RecordCategory {
    const key = normalizeItemText(name);
    if (!this.categories.has(key)) return this.index.categoryByName(key);
    return mergeCategories(key, this.storedCategories(key), this.index.recordsOfName(key));
  }

  /** Adds a record, and gives it as it will be stored, with its id. A copy of another record is a new one. */
  createRecord(record: TrackerRecord, options?: SyncOption): TrackerRecord {
    return this.putRecord(
      record.copyWith({ id: this.ids.newId(), remoteId: '', serverRevision: 0, isDeleted: false }),
      options,
    );
  }

  /** Stores a record in the place of the one with its id. Its item is created when there is none. */
  putRecord(record: TrackerRecord, { sync = true }: SyncOption = {}): TrackerRecord {
    const name = this.ensureCategory(record.name, { sync });
    const value = plainValue(record);
    const stored = record.copyWith({ name, value, needsCloudSync: sync, updatedAt: this.now });
    this.note(stored.id, stored, sync);
    return stored;
  }

  findRecord(id: string): TrackerRecord | null {
    return this.current(id) ?? null;
  }

  /** Stores a record as the cloud has it, in the place of the one with its id, else as a new one. */
  takeRecord(record: TrackerRecord): void {
    const name = checkedName(record.name);
    const id = record.id || this.ids.newId();
    if (this.storedCategories(name).length === 0) this.putCategory(awaitedItem(name));
    this.note(id, record.copyWith({ id, name }), false);
  }

  /** Changes the record as it is now. Null when there is none. */
  updateRecord(id: string, change: (record: TrackerRecord) => TrackerRecord): TrackerRecord | null {
    const previous = this.current(id);
    if (!previous) return null;
    const changed = change(previous);
    if (changed === previous) return previous;
    const { remoteId, serverRevision, todoOccurrenceKey, todoAutoCheckIn } = previous;
    const saved = changed.copyWith({
      id,
      remoteId,
      serverRevision,
      // A record that a tick has made stays with its day. Once the user has written in it, it is theirs, and outlasts
      // the tick.
      ...(todoOccurrenceKey !== '' && {
        todoOccurrenceKey,
        todoAutoCheckIn: todoAutoCheckIn && Object.keys(differences(previous, changed)).length === 0,
      }),
      name: this.ensureCategory(changed.name),
      value: plainValue(changed),
      needsCloudSync: true,
      updatedAt: this.now,
    });
    this.note(id, saved, true);
    return saved;
  }

  /**
   * Links a record that a tick has made to the new day of its todo. Its own time stays: it still happened when it did.
   */
  relinkTickRecord(id: string, todoOccurrenceKey: string): void {
    const linked = this.current(id)?.copyWith({
      todoOccurrenceKey,
      needsCloudSync: true,
      updatedAt: this.now,
    });
    if (linked) this.note(id, linked, true);
  }

  takeBack({ id, before, after }: TrackerRecordChange): void {
    if (!before) this.deleteRecord(id);
    else if (!after) this.createRecord(before);
    else this.updateRecord(id, record => record.copyWith(formerFields(record, { before, after })));
  }

  deleteRecord(id: string, { sync = true }: SyncOption = {}): void {
    if (this.current(id)) this.note(id, null, sync);
  }

  /** Changes the item as the user sees it, and creates it when there is none. */
  changeCategory(
    name: string,
    change: (item: RecordCategory) => RecordCategory,
    { sync = true }: SyncOption = {},
  ): RecordCategory {
    const key = checkedName(name);
    const stored = this.storedCategories(key);
    const shown = this.categoryByName(key);
    const changes = differences(shown, change(shown));
    if (stored.length > 0 && Object.keys(changes).length === 0) return shown;
    // This time is newer than anything the item has seen, also from a device whose clock is ahead.
    const { tagUpdatedAt, groupUpdatedAt, syncedAt } = shown;
    const updatedAt = Math.max(
      this.now,
      1 + Math.max(tagUpdatedAt, groupUpdatedAt, syncedAt, shown.updatedAt),
    );
    const saved = {
      ...changes,
      updatedAt,
      ...(('tag' in changes || 'tagUuid' in changes) && { tagUpdatedAt: updatedAt }),
      ...('groupUuid' in changes && { groupUpdatedAt: updatedAt }),
      ...(changes.isCheckIn === false && { quickCheckInBehavior: 'auto' as const }),
    };
    // All stored items get the change: what only one of them says would still hold for the item that they are merged
    // into.
    const after =
      stored.length > 0
        ? stored.map(item => item.copyWith(saved))
        : [shown.copyWith({ ...saved, id: this.ids.newCategoryId() })];
    this.noteCategories(key, after, sync);
    return this.categoryByName(key);
  }

  /** Changes an item. One that was deleted meanwhile stays deleted; false then. */
  changeKnownCategory(name: string, change: (item: RecordCategory) => RecordCategory): boolean {
    const isThere = this.index.hasRecordsOrCategory(name);
    if (isThere) this.changeCategory(name, change);
    return isThere;
  }

  /** Stores an item as it is, in the place of the one with its id. Nobody hears of it, unless with `sync`. */
  putCategory(item: RecordCategory, { sync = false }: SyncOption = {}): void {
    const key = normalizeItemText(item.name);
    const id = item.id || this.ids.newCategoryId();
    const others = this.storedCategories(key).filter(other => other.id !== id);
    this.noteCategories(key, [...others, item.copyWith({ id })], sync);
  }

  /** Removes an item without its records. */
  removeCategory({ id, name }: RecordCategory): void {
    const key = normalizeItemText(name);
    const others = this.storedCategories(key).filter(other => other.id !== id);
    this.noteCategories(key, others, false);
  }

  /** Notes that the cloud has this version. What was changed since stays unsent. */
  acknowledgeCategory(sent: RecordCategory, remoteId: string): void {
    const key = normalizeItemText(sent.name);
    const after = this.storedCategories(key).map(item => {
      if (item.id !== sent.id) return item;
      return item.copyWith({ remoteId, ...(item === sent && { syncedAt: sent.updatedAt }) });
    });
    if (after.length > 0) this.noteCategories(key, after, false);
  }

  /** Deletes an item with all its records. */
  deleteItem(name: string): void {
    const key = normalizeItemText(name);
    for (const { id } of this.index.recordsOfName(key)) this.deleteRecord(id);
    if (this.storedCategories(key).length > 0) this.noteCategories(key, [], true);
  }

  /** Creates the item when there is none. Gives the name as records carry it. */
  private ensureCategory(name: string, options?: SyncOption): string {
    const key = checkedName(name);
    if (this.storedCategories(key).length === 0) this.changeCategory(key, item => item, options);
    return key;
  }

  /** All stored items that the user sees as the one of this name, with the changes made so far. */
  storedCategories(name: string): readonly RecordCategory[] {
    const key = normalizeItemText(name);
    return this.categories.get(key)?.after ?? this.index.storedCategories(key);
  }

  private noteCategories(key: string, after: readonly RecordCategory[], sync: boolean): void {
    const noted = this.categories.get(key);
    const before = noted?.before ?? this.index.storedCategories(key);
    this.categories.set(key, { before, after, sync: sync || noted?.sync === true });
  }
}

function checkedName(name: string): string {
  const key = normalizeItemText(name);
  if (key === '') throw new RangeError('Record name cannot be empty');
  return key;
}

function differences<Thing extends object>(before: Thing, after: Thing): Partial<Thing> {
  const changed = Object.entries(after).filter(([name, value]) => value !== Reflect.get(before, name));
  return Object.fromEntries(changed) as Partial<Thing>;
}
