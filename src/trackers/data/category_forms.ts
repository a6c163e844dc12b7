/*
 * Turns tracker items into table rows and into what the cloud gets, and reads both back through
 * one function. The row contains the whole cloud form and adds what is kept beside it: the ids,
 * the time of the last sync and the unknown cloud fields. A new field therefore has to be written
 * in `categoryToCloud` and read in `categoryFromRow`, or it is lost when the item is loaded again.
 */
import type { JsonObject } from '../../base/text/json_object.ts';
import { readInteger, readStoredObject, readText } from '../../base/text/stored_values.ts';
import { RecordCategory, type RecordCategoryFields, RecordQuickCheckInBehavior } from './record_category.ts';

/** A tracker item as a row of the table. */
export type CategoryRow = ReturnType<typeof categoryToRow>;

/**
 * An item that is not stored yet has an empty id. It becomes null, since `Number('')` would give
 * 0.
 */
export function categoryToRow(category: RecordCategory) {
  return {
    id: category.id ? Number(category.id) : null,
    remote_id: category.remoteId,
    ...categoryToCloud(category),
    synced_at: category.syncedAt,
    unknown_cloud_fields: category.unknownCloudFields && JSON.stringify(category.unknownCloudFields),
  };
}

/** A tracker item as it is sent to the cloud. */
export function categoryToCloud(category: RecordCategory) {
  // Each key here is also a column of the row, because `categoryToRow` spreads this object. Flags
  // are sent as 0 or 1.
  return {
    name: category.name,
    is_star: Number(category.isStar),
    is_lock: Number(category.isLock),
    tag: category.tag,
    tag_uuid: category.tagUuid,
    tag_updated_at: category.tagUpdatedAt,
    group_uuid: category.groupUuid,
    group_updated_at: category.groupUpdatedAt,
    icon_code_point: category.iconCodePoint,
    color_value: category.colorValue,
    is_check_in: Number(category.isCheckIn),
    quick_check_in_behavior: category.quickCheckInBehavior,
    updated_at: category.updatedAt,
  };
}

/** Reads an item from its row or from the cloud. Fails for what cannot be read without losing some of it. */
export function categoryFromRow(row: JsonObject): RecordCategory {
  // What is missing gets an empty value, so a row with fewer columns can be read too. Only 1
  // counts as true. An id of 7 becomes '7', while none or 0 becomes '', the id of an unstored
  // item.
  const stored: RecordCategoryFields = {
    id: readInteger(row.id) ? String(row.id) : '',
    remoteId: readText(row.remote_id) ?? '',
    name: readText(row.name) ?? '',
    isStar: readInteger(row.is_star) === 1,
    isLock: readInteger(row.is_lock) === 1,
    tag: readText(row.tag) ?? '',
    tagUuid: readText(row.tag_uuid) ?? '',
    tagUpdatedAt: readInteger(row.tag_updated_at) ?? 0,
    groupUuid: readText(row.group_uuid) ?? '',
    groupUpdatedAt: readInteger(row.group_updated_at) ?? 0,
    iconCodePoint: readInteger(row.icon_code_point) ?? 0,
    colorValue: readInteger(row.color_value) ?? 0,
    isCheckIn: readInteger(row.is_check_in) === 1,
    quickCheckInBehavior: parseQuickCheckInBehavior(row.quick_check_in_behavior),
    updatedAt: readInteger(row.updated_at) ?? 0,
    syncedAt: readInteger(row.synced_at) ?? 0,
    unknownCloudFields: readStoredObject(row.unknown_cloud_fields),
  };
  return new RecordCategory(stored);
}

/**
 * A missing or unknown behavior is read as 'auto' and does not make the item fail.
 */
function parseQuickCheckInBehavior(stored: unknown): RecordQuickCheckInBehavior {
  return RecordQuickCheckInBehavior.values.find(behavior => behavior === stored) ?? 'auto';
}
