/*
 * Answers what `bringBack` asks about one kind, out of its store, the changes waiting in the queue
 * and the rows that have come but are not applied. `heldKind` works out the items when it is
 * called, while the functions it returns look at the store only when they are called themselves.
 * They find a record by its remote id through `rowOf`, inside `cloud.change`. The caller has to
 * add the cursor, the era and `written`.
 */
import { syncDataTypeCodes } from '../../app_state/enumerations.ts';
import type { CloudKind, PulledRow } from '../cloud_kind.ts';
import { normalisePushItem, type WireItem } from '../push/push_item.ts';
import { type MetVersion, previousOf } from '../queue/cloud_waiting.ts';
import { destinationOf } from '../queue/queue_loop.ts';
import type { SyncQueueManager } from '../queue/sync_queue_manager.ts';
import type { SyncedKind } from '../synced_kind.ts';
import type { HeldKind } from './bring_back.ts';
import type { KeptRow } from './kept_rows.ts';
import { mergeChanged } from './merge_changed.ts';
import type { Sight } from './seen_eras.ts';

interface KindHere {
  readonly cloud: CloudKind;
  readonly synced: SyncedKind;
  readonly queue: Pick<SyncQueueManager, 'waitingForCloud' | 'noteMet' | 'queue'>;
  /** What has come and is not applied yet. */
  readonly kept: readonly KeptRow[];
  /** Whether all is here: what is missing was deleted. */
  readonly knowsAll: boolean;
}

/** What `bringBack` has to know of a kind that has a store. */
export function heldKind(kind: KindHere): Omit<HeldKind, keyof Sight | 'written'> {
  return {
    dataType: syncDataTypeCodes[kind.cloud.entityType],
    items: heldItems(kind),
    // While rows may still be missing, absence proves nothing, and naming such a row here would
    // have it deleted at the service.
    findDeleted: async ids => (kind.knowsAll ? findMissing(kind, ids) : []),
    takeId: (former, id) => takeId(kind, former, id),
    merge: rows => mergeChanged(kind, rows),
  };
}

/** The records as the service had them when this device last heard of them. */
function heldItems({ cloud, synced, queue, kept }: KindHere): HeldKind['items'] {
  // Later entries replace earlier ones of the same id: a waiting deletion replaces a record, and a
  // kept row replaces both, as it came from the service itself.
  const items = new Map<string, WireItem | null>();
  const waiting = queue.waitingForCloud(synced);
  for (const record of synced.records()) {
    const remoteId = synced.remoteIdOf(record);
    if (!remoteId || destinationOf(synced, synced.categoryIdOf?.(record)) !== 'cloud') continue;
    // A record with unsent changes is not what the service had, so the version before them is
    // taken. Without one the item is null.
    const version = synced.isUnsent(record) ? waiting.previousOf(synced.idOf(record)) : record;
    items.set(remoteId, version && itemOf(cloud, synced, version, remoteId));
  }
  for (const remoteId of waiting.deletedRemoteIds) items.set(remoteId, null);
  for (const row of kept) {
    if (row.hasId) items.set(row.identity, row.toItem());
  }
  return items;
}

/** Those of these ids of which there is no record here, not even one that is sent nowhere. */
async function findMissing({ cloud }: KindHere, ids: readonly string[]): Promise<readonly string[]> {
  let missing: readonly string[] = [];
  await cloud.change(edit => {
    missing = ids.filter(id => {
      try {
        return edit.find(rowOf(id)) === null;
      } catch {
        // A failed search does not count as missing, since a deletion would be sent for it.
        return false;
      }
    });
  });
  return missing;
}

async function takeId({ cloud, synced, queue }: KindHere, former: string, id: string): Promise<void> {
  const met: MetVersion[] = [];
  const waiting = queue.waitingForCloud(synced);
  // The record may be deleted here already, with its deletion waiting under the former id: the
  // queue has to learn the new one.
  const deletion = waiting.deletionOf(former);
  if (deletion) met.push({ id: deletion.entityId, remoteId: id, theirs: previousOf(synced, deletion) });
  await cloud.change(edit => {
    const record = edit.find(rowOf(former));
    if (!record) return;
    // Read before the id changes and passed on, so that the new id alone neither makes a sent
    // record a change nor hides an unsent one.
    const isUnsent = synced.isUnsent(record);
    edit.put(cloud.withRemoteId(record, id), record, isUnsent);
    const name = synced.idOf(record);
    const previous = waiting.previousOf(name);
    const theirs = previous && cloud.withRemoteId(previous, id);
    if (isUnsent) met.push({ id: name, remoteId: id, theirs });
  });
  await queue.noteMet(synced, met);
}

/** A row of which nothing but the id is known. */
export function rowOf(id: string): PulledRow {
  return { id, clientId: '', userData: '', data: null, isDeleted: true, updateTime: 0 };
}

function itemOf(cloud: CloudKind, synced: SyncedKind, record: object, remoteId: string): WireItem | null {
  const isDeletion = synced.isDeleted?.(record) === true;
  try {
    const item = isDeletion
      ? cloud.toDeletion?.(synced.idOf(record), record)
      : cloud.toPushItem(record, null);
    return item ? normalisePushItem(item, { remoteId, isDeletion }) : null;
  } catch {
    // One record that cannot be converted becomes null and does not stop the others.
    return null;
  }
}
