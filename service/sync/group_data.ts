import type { JsonObject } from '../../src/base/text/json_object.ts';
import { badForm, Refusal } from '../web/refusal.ts';
import { type PushItem, parseObject } from './push_item.ts';
import type { StoredRow } from './stored_row.ts';

const uuid = /^[\da-f]{8}-[\da-f]{4}-[1-5][\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/;
const uuidOrNone = new RegExp(`^$|${uuid.source}`);
const positive = /^[1-9]\d*$/;

/**
 * The data to store for a group. Of one that is there already, only the fields that this device has changed are taken,
 * as another one may have changed the rest. By the operation the device knows its change again.
 */
export function mergeGroup({ fields, isDeleted }: PushItem, row: StoredRow | null): string {
  const { base_revision, changed_fields, ...sent } = fields;
  const changed = new Set(Array.isArray(changed_fields) ? changed_fields : []).add('operation_id');
  const data = row
    ? {
        ...parseObject(row.data),
        ...Object.fromEntries(Object.entries(sent).filter(([name]) => changed.has(name))),
      }
    : sent;
  if (!isReadable(data, isDeleted)) throw new Refusal(badForm);
  return JSON.stringify(data);
}

/** Whether devices can read the group. One that they cannot read would stay with them for good. */
function isReadable(data: JsonObject, isDeleted: boolean): boolean {
  const has = (name: string, form: RegExp) => form.test(String(data[name] ?? ''));
  if (data.schema_version !== 1) return false;
  switch (data.entity_type) {
    case 'defaults':
      return !isDeleted && isOpaqueColor(data.color);
    case 'group':
      return has('uuid', uuid) && has('parent_uuid', uuidOrNone);
    case 'membership':
      return has('note_remote_id', positive) && has('group_uuid', uuidOrNone);
    default:
      return false;
  }
}

function isOpaqueColor(color: unknown): boolean {
  return Number.isInteger(color) && Number(color) >= 0xff000000 && Number(color) <= 0xffffffff;
}
