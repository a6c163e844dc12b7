import type { JsonObject } from '../../base/text/json_object.ts';
import type { DateTime } from '../../base/time/date_time.ts';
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
  /** What waits for the cloud at the moment of the change. */
  waiting(): CloudWaiting;
  isCurrent(): boolean;
  /**
   * Whether the data folder is a copy: what was changed here may have been sent long ago, and what others have written
   * since goes on top of it.
   */
  readonly isPutBack: boolean;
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
        // In a copied folder, what is to be created may have been deleted long ago.
        const isOver = needs.isPutBack && row.isDeleted && mine !== null;
        if (!isKnown && !isOver && isCreated()) continue;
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

/** The reason of a failure, for the user. Empty for what a parser says, which helps nobody. */
export function reasonOf(error: unknown): string {
  const isTold = error instanceof Error && error.constructor === Error;
  return isTold ? error.message : '';
}

/** Whether a record that was deleted here comes back for what others have changed. Else its deletion goes up next. */
function outlives({ cloud, synced }: ApplyNeeds, row: PulledRow, deletion: SyncQueueEntry): boolean {
  const previous = previousOf(synced, deletion);
  return !row.isDeleted && previous !== null && cloud.outlives?.(cloud.fromRow(row, null), previous) === true;
}

function applyRow(
  { cloud, synced, isPutBack }: ApplyNeeds,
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
  // What was written here since the folder was copied is as new as anything.
  const isOver = isPutBack && timeOf(mine) <= (theirs ? timeOf(theirs) : row.updateTime * 1000);
  const versions =
    isOver && theirs
      ? { mine: theirs, theirs: mine, previous: previous ?? mine, isTurned: true }
      : { mine, theirs, previous };
  const isGone = !theirs && (isOver || !isEdited(cloud, synced, versions));
  const merged = isGone
    ? null
    : cloud.merge
      ? cloud.merge(versions, edit)
      : mergeFields(cloud, synced, versions);
  if (!merged) edit.remove(row, mine);
  else if (merged !== mine) edit.put(merged, mine, true);
  return merged ? [{ id, remoteId: row.id, theirs }] : [];
}

/** What was changed here stays, the rest is taken over. What is one thing comes from here when any of it was changed here. */
export function mergeFields<Item extends object>(
  cloud: Pick<CloudKind<Item>, 'withRemoteId' | 'together'>,
  synced: Pick<SyncedKind<Item>, 'toPayload' | 'fromPayload' | 'remoteIdOf'>,
  { mine, theirs, previous }: Versions<Item>,
): Item {
  if (!theirs) return mine;
  if (!previous && isEarlierCopy(mine, theirs, synced.remoteIdOf(mine))) return theirs;
  if (!previous) return cloud.withRemoteId(mine, synced.remoteIdOf(theirs));
  return synced.fromPayload(
    mergePayloads(cloud, {
      mine: synced.toPayload(mine),
      theirs: synced.toPayload(theirs),
      previous: synced.toPayload(previous),
    }),
  );
}

/**
 * Whether the version of another device holds, of a record that was never sent from here: somebody has copied the data
 * folder, or read the same file on both. One that was changed since it was made wins, and of two such the later one.
 */
export function isEarlierCopy(mine: object, theirs: object, remoteId: string): boolean {
  if (remoteId.trim() !== '' || timeOf(theirs) === 0) return false;
  const isChanged = isChangedSinceMade(theirs);
  return isChanged === isChangedSinceMade(mine) ? timeOf(mine) <= timeOf(theirs) : isChanged;
}

/** When a record was made and changed; not all say it. */
interface Dated {
  readonly createdAt?: number | DateTime | null | undefined;
  readonly updatedAt?: number | DateTime | null | undefined;
}

function isChangedSinceMade({ createdAt, updatedAt }: Dated): boolean {
  return instantOf(updatedAt) !== instantOf(createdAt);
}

/** When somebody has changed it last; else 0. */
function timeOf({ updatedAt }: Dated): number {
  return instantOf(updatedAt);
}

function instantOf(time: Dated[keyof Dated]): number {
  return typeof time === 'number' ? time : (time?.instant ?? 0);
}

/** As `mergeFields`, of what is not a record yet. */
export function mergePayloads(
  { together = [] }: Pick<CloudKind, 'together'>,
  { mine, theirs, previous }: { readonly [Name in keyof Versions]: JsonObject },
): JsonObject {
  const merged = { ...theirs };
  for (const name of new Set([mine, previous].flatMap(Object.keys))) {
    const group = together.find(names => names.includes(name)) ?? [name];
    if (!group.some(part => isOther(mine[part], previous[part]))) continue;
    // A field that was removed here must not come back from the other side.
    for (const part of group) {
      if (mine[part] === undefined) delete merged[part];
      else merged[part] = mine[part];
    }
  }
  return merged;
}

/** What stores note beside a record, whichever way they spell it. */
const marks: ReadonlySet<string> = new Set(
  [
    'id',
    'cloudId',
    'remoteId',
    'isSystem',
    'createdAt',
    'updatedAt',
    'syncedAt',
    'syncStatus',
    'syncRetryCount',
    'lastSyncAttempt',
    'syncError',
    'needsCloudSync',
    'serverRevision',
    'unknownCloudFields',
  ].flatMap(name => [name, name.replace(/[A-Z]/g, letter => `_${letter.toLowerCase()}`)]),
);

/** Whether somebody has changed more of it here than what follows from what was done to others. */
export function isEdited<Item extends object>(
  { byProducts }: Pick<CloudKind<Item>, 'byProducts'>,
  { toPayload }: Pick<SyncedKind<Item>, 'toPayload'>,
  { mine, previous }: Pick<Versions<Item>, 'mine' | 'previous'>,
): boolean {
  if (!byProducts || !previous) return true;
  const [own, former] = [toPayload(mine), toPayload(previous)];
  return Object.keys(own).some(
    name => !marks.has(name) && !byProducts.includes(name) && isOther(own[name], former[name]),
  );
}

function isOther(value: unknown, former: unknown): boolean {
  return JSON.stringify(value) !== JSON.stringify(former);
}
