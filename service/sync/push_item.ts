import type { JsonObject } from '../../src/base/text/json_object.ts';
import { badForm, Refusal } from '../web/refusal.ts';

/** One record, as a device sends it. */
export interface PushItem {
  /** 0 for a new record, whose id the device does not know yet. */
  readonly id: number;
  readonly clientId: string;
  readonly isDeleted: boolean;
  /** JSON, and stored as it came. Empty only for a deletion that brings nothing. */
  readonly data: string;
  readonly fields: JsonObject;
  /** Null when it was not sent. */
  readonly userData: string | null;
  readonly changedFields: readonly unknown[];
  /** For a deletion: the ids of what its user has seen in the record. Null when that was not told. */
  readonly deletedParts: ReadonlySet<string> | null;
}

const mostItems = 50;
const mostBytes = 16_000_000;
/** As many characters as an index takes. */
const longestName = 500;

export function readItems(list: readonly unknown[]): readonly PushItem[] {
  const items = list.length <= mostItems ? list.map(readItem) : [];
  const ids = items.flatMap(({ id }) => id || []);
  if (items.length < list.length || new Set(ids).size < ids.length) throw new Refusal(badForm);
  return items;
}

function readItem(value: unknown): PushItem {
  const item = asObject(value);
  const isDeleted = item.is_delete === true || Number(item.is_delete) === 1;
  const data = item.data ?? '';
  const read = {
    id: Number(item.id ?? 0),
    clientId: readText(item.client_id) ?? '',
    isDeleted,
    userData: readText(item.user_data),
    changedFields: Array.isArray(item.changed_fields) ? item.changed_fields : [],
    deletedParts: Array.isArray(item.deleted_parts) ? new Set(item.deleted_parts.map(String)) : null,
  };
  const isRight =
    Number.isSafeInteger(read.id) &&
    read.id >= 0 &&
    read.clientId.length <= longestName &&
    // A new record is found again by its name, when the answer was lost.
    (read.id > 0 || (read.clientId !== '' && !isDeleted)) &&
    typeof data === 'string' &&
    Buffer.byteLength(data) + Buffer.byteLength(read.userData ?? '') <= mostBytes;
  if (!isRight) throw new Refusal(badForm);
  return { ...read, data, fields: isDeleted && data === '' ? {} : parseObject(data) };
}

function readText(value: unknown): string | null {
  if (value === undefined || value === null) return null;
  const text = String(value);
  // PostgreSQL has no place for a zero character.
  if (typeof value === 'object' || text.includes('\0')) throw new Refusal(badForm);
  return text;
}

/** Reads any JSON; what is no object has no fields. */
export function parseObject(text: string): JsonObject {
  try {
    return asObject(JSON.parse(text));
  } catch {
    throw new Refusal(badForm);
  }
}

function asObject(value: unknown): JsonObject {
  return typeof value === 'object' && value !== null && !Array.isArray(value) ? (value as JsonObject) : {};
}
