import { entryKey } from '../../cloud/queue/sync_queue_entry.ts';
import type { SyncQueueManager } from '../../cloud/queue/sync_queue_manager.ts';
import type { SyncedKind } from '../../cloud/synced_kind.ts';
import type { EntityGroupStore } from './entity_group_store.ts';
import { NoteGroupEntity } from './group_entity.ts';

export function syncedGroups(
  groups: EntityGroupStore,
  queue: Pick<SyncQueueManager, 'isWaiting'>,
): SyncedKind<NoteGroupEntity> {
  const { entityType } = groups.kind;
  return {
    entityType,
    priority: 31,
    deletionPriority: 39,
    get isLoaded() {
      return groups.isLoaded;
    },
    records: () => groups.all,
    find: key => groups.findEntity(key),
    idOf: ({ stableKey }) => stableKey,
    remoteIdOf: ({ remoteId }) => remoteId.trim(),
    // The deletion of a group that no server ever had need not be told, unless a change of it waits in the queue.
    isUnsent: ({ dirtyFields, isDeleted, remoteId, stableKey }) =>
      dirtyFields.size > 0 && (!isDeleted || remoteId !== '' || queue.isWaiting(entityType, stableKey)),
    isNothing: ({ isDeleted, isGroup, dirtyFields }) => isDeleted || (!isGroup && dirtyFields.size === 0),
    isDeleted: ({ isDeleted }) => isDeleted,
    titleOf: ({ isGroup, name }) => (isGroup ? name : ''),
    toPayload: group => group.toRow(),
    fromPayload: NoteGroupEntity.fromDb,
    deletionPayload: group => group.toRow(),
    placesOf: ({ parentUuid }) => [entryKey(entityType, `group:${parentUuid}`)],
    isWaitingForParent: ({ parentUuid }) => isGroupMissingInCloud(groups, parentUuid),
    acknowledge: (sent, { remoteId }) =>
      groups.acknowledge(
        sent.stableKey,
        group => new NoteGroupEntity({ ...group, remoteId, dirtyFields: group.changedSince(sent) }),
      ),
    takeOff: goes => groups.takeOff(goes),
    takeIn: own =>
      groups.mergePulled(edit => {
        for (const group of own) edit.take(group);
      }),
  };
}

/** Whether the cloud must be given the group before what is in it. A cloud that keeps no groups is not waited for. */
export function isGroupMissingInCloud(groups: EntityGroupStore, uuid: string): boolean {
  return groups.groupsSupported && groups.findGroup(groups.nearestLiveGroup(uuid))?.remoteId === '';
}
