/*
 * Registers trackers with the cloud engine as two kinds, the items and their records. Both work on
 * the same record manager, while each has its own synced counterpart, passed in by the caller.
 */
import type { Services } from '../../app_state/services.ts';
import { cloudEngineKey } from '../../cloud/cloud_engine.ts';
import type { SyncedKind } from '../../cloud/synced_kind.ts';
import { recordGroupsKey, recordTagsKey } from '../../groups/store/entity_group_store.ts';
import type { RecordCategory } from '../data/record_category.ts';
import { recordManagerKey } from '../data/record_manager.ts';
import type { TrackerRecord } from '../data/tracker_record.ts';
import { cloudRecordCategories } from './cloud_record_categories.ts';
import { cloudRecords } from './cloud_records.ts';

export function joinCloud(
  services: Services,
  synced: SyncedKind<RecordCategory>,
  syncedRecords: SyncedKind<TrackerRecord>,
): void {
  const cloud = services.get(cloudEngineKey);
  const trackers = services.get(recordManagerKey);
  const groups = services.get(recordGroupsKey);
  const tags = services.get(recordTagsKey);
  // Items take groups and tags too, to resolve their ids when sent; records refer to an item by
  // name.
  cloud.addKind(cloudRecordCategories({ trackers, groups, tags, synced }));
  cloud.addKind(cloudRecords(trackers, syncedRecords));
}
