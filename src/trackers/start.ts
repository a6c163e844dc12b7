/*
 * Sets up the record feature at start and wires it to the rest of the app. One `RecordManager` is
 * built from the shared services, and the tick handler, the agenda source and the two kinds of
 * cloud data all work on that same instance. Both kinds are registered with the sync queue here,
 * while joining the cloud is handed back to the caller as a later job. The returned `dayStores`
 * lists the manager itself.
 */
import { appMomentsKey } from '../app_state/app_moments.ts';
import { deviceKey } from '../app_state/device_services.ts';
import { changeEffectsKey } from '../app_state/effects.ts';
import type { FolderStart } from '../app_state/folder_start.ts';
import type { Services } from '../app_state/services.ts';
import { usageEventsKey } from '../app_state/usage_events.ts';
import { syncQueueManagerKey } from '../cloud/queue/sync_queue_manager.ts';
import { todoTrackersKey } from '../events/model/todo_trackers.ts';
import { agendaItemsKey } from '../events/range/agenda_items.ts';
import { readAhead } from '../events/range/read_ahead.ts';
import { recordGroupsKey, recordTagsKey } from '../groups/store/entity_group_store.ts';
import { dayChangesKey } from '../storage/day_changes.ts';
import { offerToTakeBack } from '../ui_common/feedback/change_by_hand.ts';
import { reuploadTrackerCategoryLooks } from './cloud/reupload_looks.ts';
import { editRecord, isOwnerOf, recordDialogsKey } from './data/record_dialogs.ts';
import { RecordItemSource } from './data/record_item_source.ts';
import { RecordManager, recordManagerKey } from './data/record_manager.ts';
import { syncedRecordCategories, syncedRecords } from './data/synced_records.ts';
import { type AskTickValue, TickRecords } from './data/tick_records.ts';

export function startTrackers(services: Services): FolderStart {
  const device = services.get(deviceKey);
  const groups = services.get(recordGroupsKey);
  const tags = services.get(recordTagsKey);
  const trackers = new RecordManager({
    device,
    groups,
    tags,
    days: services.get(dayChangesKey),
    effects: services.get(changeEffectsKey),
    usage: services.get(usageEventsKey),
  });
  const source = new RecordItemSource(trackers, {
    edit: (record, anchor) => editRecord(services, record, anchor),
    isOwnerOf: record => isOwnerOf(services, record),
  });
  // The dialogs are looked up when a tick asks for a value, not during start, so they may be
  // provided later than this code runs. Without them the answer is an empty string.
  const askValue: AskTickValue = async (record, tick) => {
    const ask = services.find(recordDialogsKey)?.askTickValue;
    return ask ? ask(record, tick) : '';
  };
  const ticks = new TickRecords(trackers, device.clock, askValue, services.get(changeEffectsKey));
  services.provide(recordManagerKey, trackers).provide(todoTrackersKey, ticks);
  // The listener gets no record passed in; `tellOfDeletedValue` reads it from the notifier's
  // current value.
  trackers.goneWithTick.listen(() => tellOfDeletedValue(services, trackers));
  const queue = services.get(syncQueueManagerKey);
  const items = syncedRecordCategories(trackers, groups, tags);
  const records = syncedRecords(trackers, queue);
  queue.addKind(items);
  queue.addKind(records);
  services.get(agendaItemsKey).addSource(readAhead(trackers, source));
  services.get(appMomentsKey).join('TrackerLooks', {
    started: () => reuploadTrackerCategoryLooks(device, trackers),
  });
  // The import sits inside the function, so the cloud module is loaded when the job runs and not
  // during start. It receives the same `items` and `records` that the queue was given above.
  const joinCloud = async () => (await import('./cloud/join_cloud.ts')).joinCloud(services, items, records);
  return { dayStores: [trackers], later: [{ label: 'CloudRecords', run: joinCloud }] };
}

/** Tells the user that a typed value went with a tick: one press on a check mark must not take it without a word. */
function tellOfDeletedValue(services: Services, trackers: RecordManager): void {
  const record = trackers.goneWithTick.value;
  // An empty value means that nothing typed was lost, so no message appears.
  if (!record || record.value === '') return;
  const { name, value, unit } = record;
  // For a category with `isLock` the value stays out of the message. Otherwise value and unit are
  // joined without a space: 70 and kg give 「70kg」.
  const what = trackers.categoryByName(name).isLock ? '' : `「${value}${unit}」`;
  offerToTakeBack(services, `已删除「${name}」的记录${what}`, () => trackers.createRecord(record));
}
