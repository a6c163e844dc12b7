import type { RecordChange } from '../../app_state/effects.ts';
import {
  type CloudKind,
  NotYetError,
  type PulledEdit,
  type PulledRow,
  type Versions,
} from '../cloud_kind.ts';
import type { MetVersion } from '../queue/cloud_waiting.ts';
import type { SyncQueueManager } from '../queue/sync_queue_manager.ts';
import type { SyncedKind } from '../synced_kind.ts';
import { isEdited, mergeFields, mergePayloads } from './apply_rows.ts';
import type { ChangedRow } from './bring_back.ts';

interface KindHere {
  readonly cloud: CloudKind;
  readonly synced: SyncedKind;
  readonly queue: Pick<SyncQueueManager, 'waitingForCloud' | 'noteMet' | 'queue'>;
}

/**
 * The service had lost what is here, and others have changed the same since. As theirs is newer, it goes on top of what the
 * service had; what comes of it waits like any other change.
 */
export async function mergeChanged(kind: KindHere, rows: readonly ChangedRow[]): Promise<void> {
  const { cloud, synced, queue } = kind;
  const waiting = queue.waitingForCloud(synced);
  const met: MetVersion[] = [];
  const deleted: RecordChange[] = [];
  await cloud.change(edit => {
    for (const { id, clientId, data, present } of rows) {
      const rowWith = (text: string): PulledRow => {
        return { id, clientId, userData: '', data: JSON.parse(text), isDeleted: false, updateTime: 0 };
      };
      const found = edit.find(rowWith(data || present || 'null'));
      const record = found && synced.remoteIdOf(found) === id ? found : null;
      const read = (text: string) => {
        try {
          return text ? readLike(kind, record, rowWith(text)) : null;
        } catch {
          // A later version of the app wrote it: the pull brings it, and keeps it.
          return null;
        }
      };
      const [previous, theirs] = [read(data), read(present)];
      const store = (merged: object, known: object | null) => {
        edit.put(cloud.asChanged?.(merged, known) ?? merged, record, true);
        met.push({ id: synced.idOf(merged), remoteId: id, theirs: known });
      };
      const put = (merged: object) => {
        try {
          store(merged, theirs ?? previous);
        } catch (error) {
          if (!(error instanceof NotYetError) || !record) throw error;
          // Somebody reads it. It is merged with what the pull brings, once that can be.
          store(record, previous);
        }
      };
      const isGone = !record || synced.isDeleted?.(record) === true;
      if (isGone && previous && theirs) {
        // Whoever has worked on it since wants to keep it.
        if (merge(kind, edit, { mine: theirs, theirs: null, previous, isTurned: true })) continue;
        if (record) put(record);
        else deleted.push(deletionOf(kind, previous));
      } else if (record && previous && theirs) {
        const sent = waiting.previousOf(synced.idOf(record)) ?? record;
        const merged = merge(kind, edit, { mine: theirs, theirs: sent, previous, isTurned: true }) ?? sent;
        const isUnsent = sent !== record && synced.isUnsent(record);
        put((isUnsent && merge(kind, edit, { mine: record, theirs: merged, previous: sent })) || merged);
      } else if (record) put(record);
    }
  });
  await queue.noteMet(synced, met);
  await queue.queue(deleted);
}

function merge({ cloud, synced }: KindHere, edit: PulledEdit, versions: Versions): object | null {
  const { previous, theirs } = versions;
  const mine = cloud.asChanged?.(versions.mine, previous) ?? versions.mine;
  const changed = { ...versions, mine };
  if (!theirs && !isEdited(cloud, synced, changed)) return null;
  return cloud.merge ? cloud.merge(changed, edit) : mergeFields(cloud, synced, changed);
}

/** Reads a row as a change of `record`, without what only the way to the service and back makes of it. */
function readLike({ cloud, synced }: KindHere, record: object | null, row: PulledRow): object {
  const read = cloud.fromRow(row, record);
  if (!record) return read;
  const echo = cloud.fromRow({ ...row, data: cloud.toPushItem(record, null).data }, record);
  const payloads = {
    mine: synced.toPayload(read),
    theirs: synced.toPayload(record),
    previous: synced.toPayload(echo),
  };
  return synced.fromPayload(mergePayloads({}, payloads));
}

function deletionOf({ cloud: { entityType }, synced }: KindHere, record: object): RecordChange {
  const name = synced.idOf(record);
  // Another record may have that id by now.
  const isFree = name !== '' && synced.find(name) === null;
  const id = isFree ? name : synced.remoteIdOf(record);
  return { kind: entityType, operation: 'delete', id, record, previous: record };
}
