import { entryKey } from '../../cloud/queue/sync_queue_entry.ts';
import type { SyncQueueManager } from '../../cloud/queue/sync_queue_manager.ts';
import type { SyncedKind } from '../../cloud/synced_kind.ts';
import type { EntityGroupStore } from '../../groups/store/entity_group_store.ts';
import { isGroupMissingInCloud } from '../../groups/store/synced_groups.ts';
import { categoryFromRow, categoryToRow } from './category_forms.ts';
import { isAwaited, isLeft, isUnsentItem } from './missing_items.ts';
import type { RecordCategory } from './record_category.ts';
import { recordFromRow, recordToRow } from './record_forms.ts';
import type { RecordManager } from './record_manager.ts';
import type { TrackerRecord } from './tracker_record.ts';

export function syncedRecords(
  trackers: RecordManager,
  queue: Pick<SyncQueueManager, 'waiting' | 'revision'>,
): SyncedKind<TrackerRecord> {
  const deletedTicks = new DeletedTicks(queue);
  return {
    entityType: 'record',
    priority: 35,
    get isLoaded() {
      return trackers.isLoaded;
    },
    records: () => trackers.records,
    find: id => trackers.findRecordById(id),
    idOf: ({ id }) => id,
    remoteIdOf: ({ remoteId }) => remoteId.trim(),
    isUnsent: ({ needsCloudSync }) => needsCloudSync,
    titleOf: ({ name }) => name,
    toPayload: recordToRow,
    fromPayload: recordFromRow,
    ownersOf: ({ name }) => [entryKey('recordCategory', name)],
    // DeletedTicks reads this key back from the waiting deletions. Without it a tick made again
    // would not be held back.
    deletionPayload: ({ todoOccurrenceKey }) => ({ todo_occurrence_key: todoOccurrenceKey }),
    // The tick was taken back and made again: the cloud knows one record of a day, and would delete the new one.
    isWaitingForParent: ({ remoteId, todoOccurrenceKey }) =>
      remoteId === '' && todoOccurrenceKey !== '' && deletedTicks.has(todoOccurrenceKey),
    acknowledge: (sent, answered) =>
      trackers.change(edit => {
        const { remoteId } = answered;
        // Say record 12 was sent and is answered with a remote id that record 15 already has. Then
        // 15 is deleted here, and 12 goes on with the content of 15. When the record found is 12
        // itself, there is no double.
        const double = trackers.findByRemoteId(remoteId);
        // The record has come from the cloud meanwhile, and others may have changed it there.
        const latest = double && double.id !== sent.id ? double : null;
        // Without sync, as the cloud's record lives on under the id 12 takes over, and a queued
        // deletion would remove it there.
        if (latest) edit.deleteRecord(latest.id, { sync: false });
        // The same object means that nothing changed since sending, so the cloud's answer may
        // replace it. A record changed meanwhile keeps its content and its needsCloudSync, and
        // gains only the remote id.
        edit.acknowledge(sent.id, record =>
          record === sent
            ? (latest?.copyWith({ id: sent.id }) ?? answered.copyWith({ needsCloudSync: false }))
            : record.copyWith({ remoteId }),
        );
      }),
    takeOff: goes =>
      trackers.change(edit => {
        // These records leave the device alone; no deletion is queued for the cloud.
        for (const { id } of trackers.records.filter(goes)) edit.deleteRecord(id, { sync: false });
      }),
    takeIn: own =>
      trackers.change(edit => {
        for (const record of own) edit.takeRecord(record);
      }),
  };
}

/** Knows the days of todos whose record the cloud has yet to delete. Thousands of records ask for theirs. */
class DeletedTicks {
  /**
   * No set has been built yet. The first question finds another revision and builds it.
   */
  private revision = -1;
  private keys: ReadonlySet<unknown> = new Set();

  constructor(private readonly queue: Pick<SyncQueueManager, 'waiting' | 'revision'>) {}

  /**
   * The queue is filtered once for each of its revisions, and further questions are a lookup in
   * the set. An entry without a payload adds undefined, which equals no key.
   */
  has(todoOccurrenceKey: string): boolean {
    const { revision } = this.queue;
    if (this.revision !== revision.value) {
      const deletions = this.queue.waiting.filter(entry => entry.entityType === 'record' && entry.isDeletion);
      this.keys = new Set(deletions.map(({ payload }) => payload?.todo_occurrence_key));
      this.revision = revision.value;
    }
    return this.keys.has(todoOccurrenceKey);
  }
}

/** What the queue knows of tracker items. The cloud knows each by its name. */
export function syncedRecordCategories(
  trackers: RecordManager,
  groups: EntityGroupStore,
  tags: EntityGroupStore,
): SyncedKind<RecordCategory> {
  return {
    entityType: 'recordCategory',
    priority: 32,
    deletionPriority: 60,
    get isLoaded() {
      return trackers.isLoaded;
    },
    records: () => trackers.allStoredCategories,
    // Several stored rows may answer to a name when they differ by a blank. The queue means the
    // one with exactly this text.
    find: name => trackers.storedCategories(name).find(item => item.name === name) ?? null,
    idOf: ({ name }) => name,
    remoteIdOf: ({ remoteId }) => remoteId.trim(),
    isUnsent: isUnsentItem,
    isNothing: item => isAwaited(item) || isLeft(item),
    titleOf: ({ name }) => name,
    toPayload: categoryToRow,
    fromPayload: categoryFromRow,
    // The id '7' adds local_id 7. An empty or non-numeric id fails the comparison, and spreading
    // false adds nothing.
    deletionPayload: ({ name, id }) => ({ name, ...(Number(id) > 0 && { local_id: Number(id) }) }),
    deletedPartsKey: 'deleted_record_remote_ids',
    placesOf: ({ groupUuid, tagUuid }) => [
      entryKey('recordGroup', `group:${groupUuid}`),
      entryKey('recordTag', `group:${tagUuid}`),
    ],
    isWaitingForParent: ({ groupUuid, tagUuid }) =>
      isGroupMissingInCloud(groups, groupUuid) || isGroupMissingInCloud(tags, tagUuid),
    acknowledge: (sent, { remoteId }) => trackers.change(edit => edit.acknowledgeCategory(sent, remoteId)),
    async takeOff(goes) {
      await trackers.change(edit => {
        for (const item of trackers.allStoredCategories.filter(goes)) edit.removeCategory(item);
      });
      // Must come after the change, which notes the locked items among those it deletes. Cleared
      // earlier, the names just noted would stay on the device.
      await trackers.forgetDeletedLocks();
    },
    takeIn: own =>
      trackers.change(edit => {
        for (const item of own) {
          // The item may have been made anew meanwhile, and the cloud knows one of each name.
          const others = edit.storedCategories(item.name).filter(({ name }) => name === item.name);
          // The others were collected before this, since their locks are still needed below.
          for (const other of others) edit.removeCategory(other);
          edit.putCategory(item);
          // A lock set on this device outlasts an unlocked copy from the cloud: locked here and
          // open there gives locked. An item that is still awaited does not count, as its lock is
          // not the user's word.
          const isLocked = item.isLock || others.some(other => other.isLock && !isAwaited(other));
          edit.changeCategory(item.name, stored => stored.copyWith({ isLock: isLocked }));
        }
      }),
  };
}
