import type { JsonObject } from '../../base/text/json_object.ts';
import { SyncQueueEntry, untried } from './sync_queue_entry.ts';

interface Merging {
  /** Whether the waiting entry is on its way: the server may answer at any moment. */
  readonly isSending?: boolean | undefined;
  /** The key for what goes with a deleted record, for kinds whose deletions name that. */
  readonly deletedPartsKey?: string | undefined;
}

/**
 * What has to be sent when a later change of the same record comes. It is the waiting entry itself where that deletes
 * the record and has to go first: what has come back is queued after the answer.
 */
export function mergeEntries(
  waiting: SyncQueueEntry,
  later: SyncQueueEntry,
  { isSending = false, deletedPartsKey }: Merging = {},
): SyncQueueEntry {
  // The server never had the record, as where its creation was refused: nobody has to hear of the deletion any more.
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
    // If the record has got its id, the first request has been answered.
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
 * What the server has of a record, where it had `known` before a change from `before` to `after`. What was changed back
 * counts as changed: a request without an answer may have brought the first change there. But nobody has changed back
 * what only follows another field.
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

/** Whether no request to create the record has ever left, and no other device has it. */
export function isUnknownToServer({ remoteId, firstCreate, previous, sent }: SyncQueueEntry): boolean {
  return remoteId === '' && firstCreate === null && previous === null && sent.length === 0;
}

function withParts(payload: JsonObject | null, earlier: JsonObject | null, key = ''): JsonObject | null {
  const parts = [earlier, payload].flatMap(one => one?.[key] ?? []);
  return payload && parts.length > 0 ? { ...payload, [key]: [...new Set(parts)] } : payload;
}
