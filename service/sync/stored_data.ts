import type { JsonObject } from '../../src/base/text/json_object.ts';
import { hashOf } from '../accounts/sessions.ts';
import { mergeGroup } from './group_data.ts';
import { codes, type Kind } from './kinds.ts';
import { type PushItem, parseObject } from './push_item.ts';
import type { StoredRow } from './stored_row.ts';

/**
 * What an item has in common with another row: the calendar of an event, or the todo and its day that a record was made
 * of.
 */
export function linkOf({ code }: Kind, fields: JsonObject): string | null {
  if (code === codes.record) {
    const key = String(fields.todo_occurrence_key ?? '');
    // No index takes a text of any length.
    return key ? hashOf(key) : null;
  }
  const calendar = code === codes.event ? Number(fields.rss_id) : 0;
  return Number.isSafeInteger(calendar) && calendar > 0 ? String(calendar) : null;
}

/** What is stored of an item that was sent. `row` is what is there, `calendars` are those that exist. */
export function storedData(
  kind: Kind,
  item: PushItem,
  row: StoredRow | null,
  calendars: ReadonlySet<string>,
): string {
  const { code } = kind;
  const { data, fields } = item;
  if (kind.members !== null) return mergeGroup(item, row);
  if (item.isDeleted) {
    // Todos find the way out of a deleted list or tag by its name.
    const isNamed = code === codes.todoList || code === codes.todoTag;
    return data || (isNamed && row?.data) || '{}';
  }
  const calendar = code === codes.event ? linkOf(kind, fields) : null;
  // On a new device, an event whose calendar is gone would have no place.
  if (calendar !== null && !calendars.has(calendar)) return inNoCalendar(fields);
  return code === codes.note && row && !row.is_delete ? inGroupOf(row, item) : data;
}

/** The event without a calendar: on all devices it then lies in the default one. */
export function inNoCalendar(event: JsonObject): string {
  return JSON.stringify({ ...event, rss_id: 0 });
}

/** A note moves to another group only when the user has moved it on that device. */
function inGroupOf(row: StoredRow, { data, fields, changedFields }: PushItem): string {
  const groupUuid = groupOfNote(row);
  const isMoved = changedFields.includes('groupUuid');
  return isMoved || (fields.groupUuid ?? '') === groupUuid ? data : JSON.stringify({ ...fields, groupUuid });
}

export function groupOfNote({ data }: StoredRow): string {
  return String(parseObject(data).groupUuid ?? '');
}
