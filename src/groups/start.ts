/*
 * Creates the stores for note groups, record groups and record tags, and makes them known to the
 * rest of the program. Each store is provided under its own key and registered with the sync queue
 * at once. Joining the cloud engine is returned as a later step, for the caller to run.
 */
import { deviceKey } from '../app_state/device_services.ts';
import { changeEffectsKey } from '../app_state/effects.ts';
import type { FolderStart } from '../app_state/folder_start.ts';
import type { Services } from '../app_state/services.ts';
import { usageEventsKey } from '../app_state/usage_events.ts';
import { cloudEngineKey } from '../cloud/cloud_engine.ts';
import { syncQueueManagerKey } from '../cloud/queue/sync_queue_manager.ts';
import {
  EntityGroupStore,
  type GroupKind,
  noteGroupsKey,
  recordGroupsKey,
  recordTagsKey,
} from './store/entity_group_store.ts';
import { syncedGroups } from './store/synced_groups.ts';

export const noteGroups: GroupKind = {
  entityType: 'noteGroup',
  fileName: 'note_groups.db',
  label: '便签',
  title: '便签分组',
  feature: 'note',
};
const recordGroups: GroupKind = {
  entityType: 'recordGroup',
  fileName: 'record_groups.db',
  label: '追踪项目',
  title: '追踪分组',
  feature: 'record',
};
/**
 * The spread comes first, so that the fields after it win; label and feature stay those of the
 * record groups.
 */
const recordTags: GroupKind = {
  ...recordGroups,
  entityType: 'recordTag',
  fileName: 'record_tags.db',
  title: '追踪标签',
};

export function startGroups(services: Services): FolderStart {
  const needs = {
    databases: services.get(deviceKey).databases,
    effects: services.get(changeEffectsKey),
    usage: services.get(usageEventsKey),
  };
  const storeOf = (kind: GroupKind) => new EntityGroupStore(kind, needs);
  // The order matters, as the stores are provided by index below.
  const dayStores = [storeOf(noteGroups), storeOf(recordGroups), storeOf(recordTags)] as const;
  services
    .provide(noteGroupsKey, dayStores[0])
    .provide(recordGroupsKey, dayStores[1])
    .provide(recordTagsKey, dayStores[2]);
  const queue = services.get(syncQueueManagerKey);
  for (const store of dayStores) queue.addKind(syncedGroups(store, queue));
  // The cloud code is imported only when this runs, so starting the groups does not wait for it.
  const joinCloud = async () => {
    const { cloudGroups } = await import('./cloud/cloud_groups.ts');
    for (const store of dayStores) services.get(cloudEngineKey).addKind(cloudGroups(store));
  };
  return { dayStores, later: [{ label: 'CloudGroups', run: joinCloud }] };
}
