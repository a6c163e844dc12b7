/*
 * Turns a tracker record into a table row and back. Both directions use the same column names, so
 * a column that is renamed or added on one side has to follow on the other, or its value is lost
 * on the way.
 */
import type { JsonObject } from '../../base/text/json_object.ts';
import { looseInteger } from '../../base/text/loose_numbers.ts';
import { isSet, readInteger, readStoredObject, readText, textForm } from '../../base/text/stored_values.ts';
import { TrackerRecord, type TrackerRecordFields } from './tracker_record.ts';

/** A record as a row of the table. */
export type RecordRow = ReturnType<typeof recordToRow>;

export function recordToRow(record: TrackerRecord) {
  // An empty id becomes null, since Number('') would make it 0. Flags are stored as 0 or 1, and
  // unknown cloud fields as JSON text, or null when there are none.
  return {
    id: record.id ? Number(record.id) : null,
    todo_occurrence_key: record.todoOccurrenceKey,
    todo_auto_check_in: Number(record.todoAutoCheckIn),
    remote_id: record.remoteId,
    name: record.name,
    type: record.type,
    desc: record.desc,
    unit: record.unit,
    value: record.value,
    year: record.year,
    month: record.month,
    day: record.day,
    hour: record.hour,
    minute: record.minute,
    is_deleted: Number(record.isDeleted),
    needs_cloud_sync: Number(record.needsCloudSync),
    server_revision: record.serverRevision,
    updated_at: record.updatedAt,
    unknown_cloud_fields: record.unknownCloudFields && JSON.stringify(record.unknownCloudFields),
  };
}

/** Reads a record from its row. Fails for what cannot be read without losing some of it. */
export function recordFromRow(row: JsonObject): TrackerRecord {
  // An id of null or 0 counts as no id and gives an empty text, while 7 gives "7". Where a reader
  // finds no value, texts become empty and numbers 0. The automatic check-in is on for true or for
  // what reads loosely as 1, so a 2 leaves it off.
  const stored: TrackerRecordFields = {
    id: readInteger(row.id) ? String(row.id) : '',
    remoteId: textForm(row.remote_id) ?? '',
    name: readText(row.name) ?? '',
    type: readText(row.type) ?? '',
    desc: readText(row.desc) ?? '',
    unit: readText(row.unit) ?? '',
    value: readText(row.value) ?? '',
    year: readInteger(row.year) ?? 0,
    month: readInteger(row.month) ?? 0,
    day: readInteger(row.day) ?? 0,
    hour: readInteger(row.hour) ?? 0,
    minute: readInteger(row.minute) ?? 0,
    todoOccurrenceKey: readText(row.todo_occurrence_key) ?? '',
    todoAutoCheckIn: row.todo_auto_check_in === true || looseInteger(row.todo_auto_check_in) === 1,
    isDeleted: isSet(row.is_deleted),
    needsCloudSync: isSet(row.needs_cloud_sync),
    serverRevision: readInteger(row.server_revision) ?? 0,
    updatedAt: readInteger(row.updated_at) ?? 0,
    unknownCloudFields: readStoredObject(row.unknown_cloud_fields),
  };
  return new TrackerRecord(stored);
}
