import type { JsonObject } from '../../base/text/json_object.ts';
import { SyncQueueEntry, untried } from './sync_queue_entry.ts';

interface Merging {
  /** The server may answer to the waiting one at any moment. */
  readonly isSending?: boolean | undefined;
  /** Of kinds whose deletions name what goes with the record. */
  readonly deletedPartsKey?: string | undefined;
}

/**
 * What has to be sent when a later change of the same record comes. The waiting entry as it is: its deletion goes first,
 * and what has come back is queued after the answer.
 */
export function mergeEntries(
  waiting: SyncQueueEntry,
  later: SyncQueueEntry,
  { isSending = false, deletedPartsKey }: Merging = {},
): SyncQueueEntry {
  // Its creation was refused: nobody has to hear of the deletion any more.
  if (waiting.isDeletion && !isSending && isUnknownToServer(waiting)) {
    return later.copyWith({ id: waiting.id, revision: waiting.revision + 1 });
  }
  if (waiting.isDeletion && !later.isDeletion && (isSending || deletedPartsKey)) return waiting;
  const remoteId = later.remoteId || waiting.remoteId;
  const merged = new SyncQueueEntry({
    ...later,
    ...untried,
    id: waiting.id,
    remoteId,
    // Once the record knows its id, the first request has been answered.
    firstCreate: remoteId === waiting.remoteId ? waiting.firstCreate : null,
    sent: waiting.sent,
    revision: waiting.revision + 1,
  });
  if (later.isDeletion) {
    return new SyncQueueEntry({
      ...merged,
      previous: waiting.previous ?? later.previous,
      payload: withParts(later.payload, waiting.payload, deletedPartsKey),
    });
  }
  const isStillNew = waiting.operationType === 'create' && remoteId === waiting.remoteId;
  if (!isStillNew && remoteId !== '') {
    return new SyncQueueEntry({ ...merged, operationType: 'update', previous: waiting.previous });
  }
  const { createdAt, previous } = isStillNew ? waiting : later;
  return new SyncQueueEntry({ ...merged, operationType: 'create', previous, createdAt });
}

/**
 * What the server has, for a record that was like `before` and is like `after` now. What was changed back counts as changed:
 * a request without an answer may have brought the first change there. But nobody has changed back what only follows another
 * field.
 */
export function withoutReturned(
  known: JsonObject,
  before: JsonObject,
  after: JsonObject,
  follows: Readonly<Record<string, string>> = {},
): JsonObject {
  const isKnown = (name: string, value: unknown) => JSON.stringify(value) === JSON.stringify(known[name]);
  const isFollowing = (name: string) => {
    const leader = follows[name];
    return leader !== undefined && JSON.stringify(before[leader]) !== JSON.stringify(after[leader]);
  };
  const returned = Object.entries(before).filter(
    ([name, value]) => isKnown(name, after[name]) && !isKnown(name, value) && !isFollowing(name),
  );
  return { ...known, ...Object.fromEntries(returned) };
}

/** No request to create it has ever left, and no other device has it. */
export function isUnknownToServer({ remoteId, firstCreate, previous, sent }: SyncQueueEntry): boolean {
  return remoteId === '' && firstCreate === null && previous === null && sent.length === 0;
}

function withParts(payload: JsonObject | null, earlier: JsonObject | null, key = ''): JsonObject | null {
  const parts = [earlier, payload].flatMap(one => one?.[key] ?? []);
  return payload && parts.length > 0 ? { ...payload, [key]: [...new Set(parts)] } : payload;
}
