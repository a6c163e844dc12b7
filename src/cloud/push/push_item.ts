import type { PushItem } from '../cloud_kind.ts';

/** An item as the service reads it. */
export interface WireItem {
  /** 0 until the service has given one. */
  readonly id: number;
  readonly client_id: string;
  readonly is_delete: 0 | 1;
  readonly data: string;
  readonly user_data: string;
  readonly changed_fields?: readonly string[];
  readonly deleted_parts?: readonly string[];
}

export const mostItems = 50;
const mostBytes = 262_144;
const bytesAround = '{"data":[]}'.length;

/**
 * The item for a record. The same record gives the same text, byte by byte: by it the service knows a creation that
 * comes again.
 */
export function normalisePushItem(
  { clientId, data, userData = '', changedFields, deletedParts }: PushItem,
  { remoteId, isDeletion }: { readonly remoteId: string; readonly isDeletion: boolean },
): WireItem {
  return {
    id: Number(remoteId) || 0,
    client_id: clientId,
    is_delete: isDeletion ? 1 : 0,
    data: data ? escapeAstral(JSON.stringify(data)) : '',
    user_data: userData,
    ...(changedFields && { changed_fields: changedFields }),
    ...(deletedParts && { deleted_parts: deletedParts }),
  };
}

/** Writes emojis as escapes: not every database behind a service keeps them. */
export function escapeAstral(text: string): string {
  const escaped = (unit: string) => `\\u${unit.charCodeAt(0).toString(16)}`;
  return text.replace(/[\ud800-\udbff][\udc00-\udfff]/g, pair => pair.split('').map(escaped).join(''));
}

/** How many go together in one request. An item that is too long by itself goes alone. */
export function countBatchFit(items: readonly WireItem[]): number {
  let bytes = bytesAround;
  let count = 0;
  for (const item of items.slice(0, mostItems)) {
    bytes += new TextEncoder().encode(JSON.stringify(item)).length + (count > 0 ? 1 : 0);
    if (count > 0 && bytes > mostBytes) break;
    count++;
  }
  return count;
}
