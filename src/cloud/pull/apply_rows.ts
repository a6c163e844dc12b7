import {
  type CloudKind,
  NotYetError,
  type PulledEdit,
  type PulledRow,
  type Versions,
} from '../cloud_kind.ts';
import { type CloudWaiting, type MetVersion, previousOf } from '../queue/cloud_waiting.ts';
import type { SyncQueueEntry } from '../queue/sync_queue_entry.ts';
import type { SyncedKind } from '../synced_kind.ts';
import type { KeptRow } from './kept_rows.ts';

interface ApplyNeeds {
  readonly cloud: CloudKind;
  readonly synced: SyncedKind;
  /** Asked within the change: what waits then. */
  waiting(): CloudWaiting;
  isCurrent(): boolean;
}

export interface Applied {
  /** What need not be kept any more. */
  readonly done: readonly KeptRow[];
  readonly met: readonly MetVersion[];
  /** Why others could not be applied. Some only wait for a creation to be answered. */
  readonly faults: readonly string[];
  /** Deletions that must not be sent: their rows can be applied after that. */
  readonly obsolete: readonly SyncQueueEntry[];
}

/** Takes rows into a store, with one change. */
export async function applyRows(needs: ApplyNeeds, rows: readonly KeptRow[]): Promise<Applied> {
  const done: KeptRow[] = [];
  const met: MetVersion[] = [];
  const faults: string[] = [];
  const obsolete: SyncQueueEntry[] = [];
  await needs.cloud.change(edit => {
    if (!needs.isCurrent()) return;
    const waiting = needs.waiting();
    for (const kept of rows) {
      try {
        const row = kept.read();
        const mine = edit.find(row);
        const deletion = waiting.deletionOf(row.id);
        const isKnown = deletion || (mine && needs.synced.remoteIdOf(mine) === row.id);
        const isCreated = () =>
          waiting.isEcho(row) || (mine && waiting.isBeingCreated(needs.synced.idOf(mine)));
        if (!isKnown && isCreated()) continue;
        if (deletion && outlives(needs, row, deletion)) {
          obsolete.push(deletion);
          continue;
        }
        if (!deletion) met.push(...applyRow(needs, edit, { row, mine }, waiting));
        done.push(kept);
      } catch (error) {
        if (error instanceof NotYetError) continue;
        faults.push(reasonOf(error));
      }
    }
  });
  return { done, met, faults, obsolete };
}

/** For the user. Empty for what a parser says, which helps nobody. */
export function reasonOf(error: unknown): string {
  const isTold = error instanceof Error && error.constructor === Error;
  return isTold ? error.message : '';
}

/** Else its deletion goes up next. */
function outlives({ cloud, synced }: ApplyNeeds, row: PulledRow, deletion: SyncQueueEntry): boolean {
  const previous = previousOf(synced, deletion);
  return !row.isDeleted && previous !== null && cloud.outlives?.(cloud.fromRow(row, null), previous) === true;
}

function applyRow(
  { cloud, synced }: ApplyNeeds,
  edit: PulledEdit,
  { row, mine }: { readonly row: PulledRow; readonly mine: object | null },
  waiting: CloudWaiting,
): readonly MetVersion[] {
  const theirs = row.isDeleted ? null : cloud.fromRow(row, mine);
  if (!mine || !synced.isUnsent(mine)) {
    if (theirs) edit.put(theirs, mine, false);
    else edit.remove(row, mine);
    return [];
  }
  const id = synced.idOf(mine);
  const previous = waiting.previousOf(id) ?? synced.asItCame?.(mine) ?? null;
  const versions = { mine, theirs, previous };
  const merged = cloud.merge ? cloud.merge(versions, edit) : mergeFields(cloud, synced, versions);
  if (!merged) edit.remove(row, mine);
  else if (merged !== mine) edit.put(merged, mine, true);
  return merged ? [{ id, remoteId: row.id, theirs }] : [];
}

/** What was changed here stays, the rest is taken over. */
export function mergeFields<Item extends object>(
  cloud: Pick<CloudKind<Item>, 'withRemoteId'>,
  synced: Pick<SyncedKind<Item>, 'toPayload' | 'fromPayload' | 'remoteIdOf'>,
  { mine, theirs, previous }: Versions<Item>,
): Item {
  if (!theirs) return mine;
  if (!previous) return cloud.withRemoteId(mine, synced.remoteIdOf(theirs));
  const [own, other, former] = [mine, theirs, previous].map(record => synced.toPayload(record));
  const merged = { ...other };
  for (const [name, value] of Object.entries(own ?? {})) {
    if (JSON.stringify(value) !== JSON.stringify(former?.[name])) merged[name] = value;
  }
  return synced.fromPayload(merged);
}
