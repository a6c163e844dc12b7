import type { Changes } from '../../base/record/record_fields.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { looseInteger, looseTimestamp } from '../../base/text/loose_numbers.ts';
import { isSet, readStoredObject, textForm } from '../../base/text/stored_values.ts';
import { defaultNoteColor, Note, type NoteFields, NoteSyncState, noteTime } from './note.ts';
import { noteTitleFromContent } from './note_title.ts';

/** A note as a row of the table. */
export type NoteTableRow = ReturnType<typeof noteToRow>;

export function noteToRow(note: Note) {
  return {
    id: note.id ? Number(note.id) : null,
    remote_id: note.remoteId,
    title: note.title,
    content: note.content,
    color_value: note.colorValue,
    created_at: note.createdAt.instant,
    updated_at: note.updatedAt.instant,
    is_deleted: Number(note.isDeleted),
    sync_status: NoteSyncState.indexOf(note.syncStatus),
    sync_error: note.syncError,
    is_star: Number(note.isStar),
    is_lock: Number(note.isLock),
    tag: note.tag,
    year: note.year,
    month: note.month,
    day: note.day,
    group_uuid: note.groupUuid,
    group_dirty: Number(note.groupDirty),
    unknown_cloud_fields: note.unknownCloudFields && JSON.stringify(note.unknownCloudFields),
  };
}

/**
 * A note as it is sent to the cloud. The same note always gives the same text, by which the queue knows what has been
 * sent already.
 */
export function noteToJson(note: Note, { withGroup = true } = {}): JsonObject {
  const { group_uuid, group_dirty, sync_error, unknown_cloud_fields, ...row } = noteToRow(note);
  return {
    id: row.id,
    title: row.title,
    content: row.content,
    color_value: row.color_value,
    created_at: row.created_at,
    updated_at: row.updated_at,
    is_deleted: note.isDeleted,
    remote_id: row.remote_id || null,
    sync_status: row.remote_id ? row.sync_status : 0,
    is_star: note.isStar,
    is_lock: note.isLock,
    tag: row.tag,
    year: row.year,
    month: row.month,
    day: row.day,
    ...(withGroup && { groupUuid: note.groupUuid }),
  };
}

/** A note as it waits in the queue. */
export function noteToMap(note: Note): JsonObject {
  const { id, ...rest } = noteToJson(note, { withGroup: false });
  const { group_uuid, group_dirty, sync_status, unknown_cloud_fields } = noteToRow(note);
  return { id, group_uuid, group_dirty, ...rest, sync_status, unknown_cloud_fields };
}

/**
 * Reads a note from its row, from the queue or from JSON. One whose text is no text is marked as unreadable, not taken
 * for an empty one.
 */
export function noteFromJson(json: JsonObject): Note {
  const texts = [json.title, json.content];
  const [title = '', content = ''] = texts.map(text => (typeof text === 'string' ? text : ''));
  const stored: NoteFields = {
    id: looseInteger(json.id) ? String(looseInteger(json.id)) : '',
    remoteId: textForm(json.remote_id) ?? '',
    title,
    content,
    isUnreadable: texts.some(text => text !== undefined && text !== null && typeof text !== 'string'),
    colorValue: json.color_value === undefined ? defaultNoteColor : looseInteger(json.color_value),
    createdAt: noteTime(looseInteger(json.created_at)),
    updatedAt: noteTime(looseInteger(json.updated_at)),
    isDeleted: isSet(json.is_deleted),
    isStar: isSet(json.is_star),
    isLock: isSet(json.is_lock),
    tag: textForm(json.tag) ?? '',
    groupUuid: textForm(json.group_uuid ?? json.groupUuid) ?? '',
    groupDirty: isSet(json.group_dirty),
    year: looseInteger(json.year),
    month: looseInteger(json.month),
    day: looseInteger(json.day),
    syncStatus: NoteSyncState.read(looseInteger(json.sync_status)) ?? 'pending',
    syncError: textForm(json.sync_error) ?? '',
    unknownCloudFields: readStoredObject(json.unknown_cloud_fields),
  };
  return new Note(stored);
}

/**
 * What the cloud says of a note, for `new Note` or `copyWith`. Fields that it does not mention stay as they are:
 * earlier versions of the app knew less.
 */
export function noteFieldsFromCloud(json: JsonObject): Changes<NoteFields> {
  const content = textForm(json.content) ?? '';
  const created = looseTimestamp(json, ['created_at', 'create_time']);
  const updated = looseTimestamp(json, ['updated_at', 'update_time']);
  const color = json.color ?? json.color_value;
  const given = <T>(name: string, read: (value: unknown) => T) =>
    name in json ? read(json[name]) : undefined;
  const readText = (value: unknown) => textForm(value) ?? '';
  return {
    remoteId: textForm(json.remote_id) ?? '',
    title: textForm(json.title)?.trim() || noteTitleFromContent(content),
    content: given('content', readText),
    colorValue: color === undefined ? undefined : looseInteger(color),
    createdAt: noteTime(created || updated),
    updatedAt: noteTime(updated || created),
    isStar: given('is_star', isSet),
    isLock: given('is_lock', isSet),
    tag: given('tag', readText),
    groupUuid: given('groupUuid', readText),
    year: given('year', looseInteger),
    month: given('month', looseInteger),
    day: given('day', looseInteger),
    syncStatus: 'synced',
    syncError: '',
  };
}
