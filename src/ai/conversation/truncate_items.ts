import type { JsonObject } from '../../base/text/json_object.ts';

interface TruncatedItems {
  readonly items: readonly JsonObject[];
  /** How many items had no room. */
  readonly omitted_count: number;
}

interface ItemLimits {
  readonly maxTotalBytes?: number;
  readonly maxItems?: number;
  readonly maxFieldChars?: number;
}

const encoder = new TextEncoder();

/**
 * Keeps the items that fit into a request. Long texts are cut, and the names of their fields stand in
 * `truncated_fields`.
 */
export function truncateItemsForService(
  items: readonly JsonObject[],
  { maxTotalBytes = 48_000, maxItems = 100, maxFieldChars = 4000 }: ItemLimits = {},
): TruncatedItems {
  const kept: JsonObject[] = [];
  let used = '[]'.length;
  for (const item of items) {
    if (kept.length === maxItems) break;
    const cut = cutFields(item, maxFieldChars);
    const size = encoder.encode(JSON.stringify(cut)).length + ','.length;
    // A smaller item may still have room.
    if (used + size > maxTotalBytes) continue;
    kept.push(cut);
    used += size;
  }
  return { items: kept, omitted_count: items.length - kept.length };
}

/** Cuts long fields, and leaves out `content`, the form in which the app itself keeps a text. */
function cutFields({ content, ...item }: JsonObject, maxChars: number): JsonObject {
  const isLong = (value: unknown): value is string => typeof value === 'string' && value.length > maxChars;
  const fields = Object.entries(item);
  const long = fields.flatMap(([name, value]) => (isLong(value) ? name : []));
  if (long.length === 0) return item;
  const cut = fields.map(([name, value]) => [name, isLong(value) ? value.slice(0, maxChars) : value]);
  return { ...Object.fromEntries(cut), truncated_fields: long };
}
