/*
 * Translates tracker records to the JSON rows of the cloud and back. Both ways share knownFields
 * and tickFields: recordToCloud writes them, recordFromCloud uses them to tell which fields of a
 * row it does not know. Those are kept on the record and go out again when it is next sent, so
 * that what another version has added is not lost.
 */
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { looseInteger, looseTimestamp } from '../../base/text/loose_numbers.ts';
import { textForm } from '../../base/text/stored_values.ts';
import type { PulledRow } from '../../cloud/cloud_kind.ts';
import { unknownFieldsOf, withUnknownFields } from '../../events/cloud/unknown_fields.ts';
import { normalizeItemText } from '../data/normalize_item_text.ts';
import { TrackerRecord } from '../data/tracker_record.ts';

/** A record as the cloud keeps it. Some versions read the minute under its second name. */
export function recordToCloud(record: TrackerRecord): JsonObject {
  const { todoOccurrenceKey } = record;
  const data = {
    ...knownFields(record),
    ...(todoOccurrenceKey !== '' && tickFields(record)),
    updated_at: record.updatedAt,
  };
  return withUnknownFields(data, record.unknownCloudFields);
}

/**
 * The row decides everything but the local id; present lends that, and its updatedAt where the row
 * has no usable time. Throws for a row that is no object or has no name.
 */
export function recordFromCloud({ id, data, updateTime }: PulledRow, present: TrackerRecord | null) {
  if (!isJsonObject(data)) throw new Error(`记录 remoteId=${id} 的数据为空或格式无效`);
  const text = (key: string) => textForm(data[key]) ?? '';
  const record = new TrackerRecord({
    id: present?.id,
    remoteId: id,
    name: normalizeItemText(text('name')),
    type: text('type'),
    desc: text('desc'),
    unit: text('unit'),
    value: text('value'),
    year: looseInteger(data.year),
    month: looseInteger(data.month),
    day: looseInteger(data.day),
    hour: looseInteger(data.hour),
    minute: looseInteger(data.minute ?? data.min),
    todoOccurrenceKey: text('todo_occurrence_key'),
    todoAutoCheckIn: looseInteger(data.todo_auto_check_in) === 1,
    serverRevision: updateTime,
    updatedAt: looseTimestamp(data, ['updated_at', 'update_time']) || present?.updatedAt,
  });
  if (record.name === '') throw new Error(`记录 remoteId=${id} 没有名称`);
  // Names each field read above, the tick fields, min and update_time included even where
  // recordToCloud would not write them; otherwise they would be kept as unknown.
  const known = { ...knownFields(record), ...tickFields(record), updated_at: 0, update_time: 0 };
  return record.copyWith({ unknownCloudFields: unknownFieldsOf(data, known) });
}

function knownFields(record: TrackerRecord): JsonObject {
  const { name, type, desc, unit, value, year, month, day, hour, minute } = record;
  return { name, type, desc, unit, value, year, month, day, hour, minute, min: minute };
}

/**
 * The flag travels as 0 or 1, and only 1 is read back as true.
 */
function tickFields({ todoOccurrenceKey, todoAutoCheckIn }: TrackerRecord): JsonObject {
  return { todo_occurrence_key: todoOccurrenceKey, todo_auto_check_in: Number(todoAutoCheckIn) };
}
