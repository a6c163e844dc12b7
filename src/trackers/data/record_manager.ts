import type { DayStore } from '../../app_state/data_store.ts';
import type { ChangeEffects } from '../../app_state/effects.ts';
import { ServiceKey } from '../../app_state/services.ts';
import type { UsageEvents } from '../../app_state/usage_events.ts';
import { Debouncer } from '../../base/async/debouncer.ts';
import { StartOnce } from '../../base/async/start_once.ts';
import { RevisionCounter, ValueNotifier } from '../../base/change/change_notifier.ts';
import { compareTexts } from '../../base/text/compare_texts.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { type EntityGroupStore, GroupError } from '../../groups/store/entity_group_store.ts';
import { isValidEntityName } from '../../groups/store/group_entity.ts';
import type { Device } from '../../platform/device.ts';
import type { Statement } from '../../platform/sqlite.ts';
import type { DayChanges } from '../../storage/day_changes.ts';
import { deletedIds, savedItems } from '../../storage/item_edit.ts';
import { type RecordKind, RecordStore } from '../../storage/record_store.ts';
import { DeletedLocks } from './deleted_locks.ts';
import { daysOfLooks, daysOfRecords, recordsToTell, recordUsage } from './follow_record_changes.ts';
import { isAwaited } from './missing_items.ts';
import { normalizeItemText } from './normalize_item_text.ts';
import type { RecordCategory } from './record_category.ts';
import { RecordDatabase } from './record_database.ts';
import { RecordEdit } from './record_edit.ts';
import { RecordIndex } from './record_index.ts';
import type { TrackerRecord } from './tracker_record.ts';

interface RecordManagerNeeds {
  readonly device: Pick<Device, 'databases' | 'preferences' | 'clock'>;
  readonly groups: EntityGroupStore;
  readonly tags: EntityGroupStore;
  /** The days of the calendar, which shows the records. */
  readonly days: DayChanges;
  readonly effects: ChangeEffects;
  readonly usage: UsageEvents;
}

/**
 * All tracker items and records of the user. Changes run one after the other, each on what is stored then. Memory follows
 * once the database has them: a change that cannot be stored fails and changes nothing.
 */
export class RecordManager extends RecordIndex implements DayStore {
  readonly label = 'RecordManager';
  readonly contents = { 'records.db': '追踪', record_categories: '追踪项目' };
  /** Rises with every change of the user's, and soon after others. */
  readonly revision = new RevisionCounter();
  /** The last record that was deleted because its tick was taken back. */
  readonly goneWithTick = new ValueNotifier<TrackerRecord | null>(null);

  private readonly database: RecordDatabase;
  protected readonly store: RecordStore<RecordEdit>;
  private readonly deletedLocks: DeletedLocks;
  /**
   * Raises `revision` a moment later. Thousands of records may come from the cloud, a few at a time: lists and figures
   * are worked out once for them.
   */
  private readonly tellSoon: Debouncer;
  /** Reads the items before the first records are shown, which take their looks from them. */
  private categoriesAhead = new StartOnce(() => this.readCategories());

  constructor(private readonly needs: RecordManagerNeeds) {
    super();
    const { device } = needs;
    this.database = new RecordDatabase(device.databases);
    this.deletedLocks = new DeletedLocks(device.preferences);
    this.store = new RecordStore(this.kind(), needs);
    this.tellSoon = new Debouncer(device.clock, 250, () => this.revision.increment());
  }

  async loadDays(firstDay: DateTime, lastDay: DateTime): Promise<void> {
    if (this.store.isLoaded) return;
    const categories = this.categoriesAhead.run();
    const storage = {
      loadDays: async (...span: [DateTime, DateTime]) => {
        const [records] = await Promise.all([this.database.loadDays(...span), categories]);
        return records;
      },
    };
    const days = await this.readDays(storage, firstDay, lastDay);
    if (days.length > 0) this.needs.days.report(days);
  }

  /** Adds a record, and gives it with its id. Creates its item when there is none. */
  createRecord(record: TrackerRecord): Promise<TrackerRecord> {
    return this.change(edit => edit.createRecord(record));
  }

  /** Adds all these records or none. With `sync` off nothing is sent to the cloud. */
  createRecords(
    records: readonly TrackerRecord[],
    options?: { readonly sync?: boolean },
  ): Promise<readonly TrackerRecord[]> {
    return this.change(edit => records.map(record => edit.createRecord(record, options)));
  }

  /**
   * Changes a record, and gives it as it is now stored. Null when it is gone: what the user wrote is then a new record.
   */
  updateRecord(id: string, change: (record: TrackerRecord) => TrackerRecord): Promise<TrackerRecord | null> {
    return this.change(edit => edit.updateRecord(id, change));
  }

  deleteRecord(id: string): Promise<void> {
    return this.change(edit => edit.deleteRecord(id));
  }

  /** Changes the item as it is now, and creates it when there is none. */
  changeCategory(name: string, change: (item: RecordCategory) => RecordCategory): Promise<RecordCategory> {
    return this.change(edit => edit.changeCategory(name, change));
  }

  /** Changes an item. One that was deleted meanwhile stays deleted; false then. */
  changeKnownCategory(name: string, change: (item: RecordCategory) => RecordCategory): Promise<boolean> {
    return this.change(edit => edit.changeKnownCategory(name, change));
  }

  /** Deletes an item with all its records. */
  deleteItem(name: string): Promise<void> {
    return this.change(edit => edit.deleteItem(name));
  }

  /** Moves items to a group. An empty uuid is the default one. */
  async moveCategoriesToGroup(names: readonly string[], groupUuid: string): Promise<void> {
    const { groups } = this.needs;
    await groups.whenLoaded();
    await this.change(edit => {
      if (groupUuid !== '' && groups.findGroup(groupUuid)?.isDeleted !== false)
        throw new GroupError('分组已删除');
      for (const name of names) {
        edit.changeKnownCategory(name, item => item.copyWith({ groupUuid }));
      }
    });
  }

  /** Whether an item is locked, or was locked until it was deleted. */
  isLocked(name: string): boolean {
    if (this.categoryByName(name).isLock) return true;
    return !this.hasRecordsOrCategory(name) && this.deletedLocks.has(normalizeItemText(name));
  }

  /** Forgets which deleted items were locked: they leave the device with their account, also by name. */
  forgetDeletedLocks(): Promise<void> {
    return this.deletedLocks.clear();
  }

  /** The name of an item's tag. Empty for none, and for one that was deleted. Older items carry only the name. */
  tagNameOf({ tag, tagUuid }: RecordCategory): string {
    const present = this.needs.tags.findGroup(tagUuid);
    if (!present) return tag;
    return present.isDeleted ? '' : present.name;
  }

  /** The tag of an item as it may be shown outside its opened page: a locked one does not tell it. */
  shownTagOf(item: RecordCategory): string {
    return item.isLock ? '' : this.tagNameOf(item);
  }

  /** The names of all tags, in order. */
  get allTagNames(): readonly string[] {
    const names = [
      ...this.needs.tags.groups.map(({ name }) => name),
      ...this.categories.map(item => this.tagNameOf(item)),
    ];
    return [...new Set(names)].filter(Boolean).sort(compareTexts);
  }

  /** Gives an item a tag, which is made when there is none of that name. An empty name takes it from the item. */
  async setCategoryTag(name: string, tagName: string): Promise<void> {
    const { tags } = this.needs;
    await tags.whenLoaded();
    const tag = tagName.trim();
    const present = tags.findGroup(this.categoryByName(name).tagUuid);
    if (tag !== '' && present?.isDeleted === false && present.name === tag) return;
    const isValid = isValidEntityName(tag);
    if (tag !== '' && !isValid && !this.allTagNames.includes(tag)) {
      throw new GroupError('标签名称需要 1–80 个有效字符');
    }
    const tagUuid = isValid ? await tags.findOrCreateGroupByName(tag) : '';
    await this.changeKnownCategory(name, item => item.copyWith({ tag, tagUuid }));
  }

  /** Renames a tag everywhere; an empty new name deletes it. False when the new name cannot be used. */
  async renameOrDeleteTag(tag: string, newName: string): Promise<boolean> {
    const { tags } = this.needs;
    await Promise.all([tags.whenLoaded(), this.whenLoaded()]);
    const newTag = newName.trim();
    if (newTag === tag) return true;
    if (newName !== '' && (!isValidEntityName(newTag) || this.allTagNames.includes(newTag))) return false;

    const uuids = tags.groups.filter(({ name }) => name === tag).map(({ uuid }) => uuid);
    const isTextOnly = (item: RecordCategory) =>
      !uuids.includes(item.tagUuid) && this.tagNameOf(item) === tag;
    const textOnly = this.categories.filter(isTextOnly).map(({ name }) => name);
    if (newTag !== '') for (const uuid of uuids) await tags.editGroup(uuid, newTag);
    const tagUuid = newTag === '' ? '' : (uuids[0] ?? (await tags.findOrCreateGroupByName(newTag)));
    await this.change(edit => {
      for (const name of textOnly) {
        edit.changeKnownCategory(name, item =>
          isTextOnly(item) ? item.copyWith({ tag: newTag, tagUuid }) : item,
        );
      }
    });
    if (newTag === '') for (const uuid of uuids) await tags.deleteGroup(uuid);
    return true;
  }

  /** Makes changes that belong together: all are stored or none. The work must not wait for another change. */
  change<T>(work: (edit: RecordEdit) => T | Promise<T>): Promise<T> {
    return this.store.change(work);
  }

  private kind(): RecordKind<RecordEdit> {
    const { device, usage } = this.needs;
    const { database } = this;
    return {
      kind: 'record',
      label: this.label,
      untold: database.untold,
      read: () => this.read(),
      newEdit: () => new RecordEdit(this, database, device.clock.instant),
      changesToTell: recordsToTell,
      write: (edit, statements) => this.write(edit, statements),
      show: edit => this.show(edit),
      takeBack: (edit, change) => edit.takeBack(change),
      changedDays: ({ changes, categoryChanges }) => [
        ...daysOfRecords(changes),
        ...daysOfLooks(categoryChanges, this),
      ],
      isOnWidgets: () => true,
      count: ({ changes }) => recordUsage(usage, changes),
    };
  }

  private async readCategories(): Promise<void> {
    const categories = await this.database.loadCategories();
    this.replaceCategories(categories, this.database.lostLocks);
  }

  private async read(): Promise<void> {
    // Records that were read ahead stay, with what is drawn of them.
    await this.categoriesAhead.run();
    this.needs.days.report(await this.readAll(this.database));
    this.categoriesAhead = new StartOnce(() => this.readCategories());
    this.revision.increment();
  }

  private async write(
    { changes, categoryChanges }: RecordEdit,
    statements: readonly Statement[],
  ): Promise<void> {
    const deletedItems = categoryChanges.filter(({ after }) => after.length === 0);
    await this.deletedLocks.noteDeleted(
      deletedItems.flatMap(({ before: [item] }) =>
        item && !isAwaited(item) ? this.categoryByName(item.name) : [],
      ),
    );
    await this.database.writeAll(
      {
        records: savedItems(changes),
        removedRecordIds: deletedIds(changes),
        categories: categoryChanges.flatMap(({ after }) => after),
        removedCategoryIds: categoryChanges.flatMap(({ before, after }) =>
          before.map(({ id }) => id).filter(id => after.every(item => item.id !== id)),
        ),
      },
      statements,
    );
  }

  private show({ changes, categoryChanges }: RecordEdit): void {
    for (const { before, after } of categoryChanges) {
      for (const item of before) this.updateCategory(item.name, item.id, null);
      for (const item of after) this.updateCategory(item.name, item.id, item);
    }
    this.updateItems(changes);
    if ([...changes, ...categoryChanges].some(({ sync }) => sync)) this.revision.increment();
    else this.tellSoon.schedule();
  }
}

export const recordManagerKey = new ServiceKey<RecordManager>('recordManager');
