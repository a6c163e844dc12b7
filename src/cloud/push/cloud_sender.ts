import { type SyncEntityType, syncDataTypeCodes } from '../../app_state/enumerations.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import type { Cancel, Clock } from '../../base/time/clock.ts';
import { type CloudAccess, type CloudRun, StaleRunError } from '../cloud_access.ts';
import type { CloudKind } from '../cloud_kind.ts';
import { KeptRow, KeptRows, latestSeen, nothingSeen, type PullPosition } from '../pull/kept_rows.ts';
import { failureOf } from '../queue/failure_of.ts';
import type { SyncQueueManager } from '../queue/sync_queue_manager.ts';
import { retryDelay } from '../retry_delay.ts';
import type { UserManager } from '../session/user_manager.ts';
import { wireNameOf } from '../sync_scopes.ts';
import type { BatchSender, OutgoingChange, SendFailure, SendResult } from '../synced_kind.ts';
import { type PushResult, pushBatch } from './push_batch.ts';
import { countBatchFit, normalisePushItem, type WireItem } from './push_item.ts';

interface SenderNeeds {
  readonly users: UserManager;
  readonly access: CloudAccess;
  readonly clock: Clock;
  readonly queue: SyncQueueManager;
  readonly kinds: ReadonlyMap<SyncEntityType, CloudKind>;
  isPulling(): boolean;
  /** Begins a pull, for which nobody waits here: it waits for what is being sent. */
  pull(): void;
}

/** A change with what the service is told of it. */
interface Sent {
  readonly change: OutgoingChange;
  readonly item: WireItem;
}

interface PushNeeds {
  readonly run: CloudRun;
  readonly rows: KeptRows;
  readonly position: PullPosition;
}

type Accepted = Extract<PushResult, { readonly ok: true }>;

const postponed: SendFailure = { isSent: false, isPostponed: true, neverLeft: true };
const pullFirst = -21;
const few = 50;

/** Sends what waits for the cloud, several records of a kind at a time. */
export class CloudSender implements BatchSender {
  private failures = 0;
  private refusals = 0;
  private cancelRest: Cancel | null = null;
  private restEnd = 0;

  constructor(private readonly needs: SenderNeeds) {}

  /** Nothing is sent during a pull: what it brings may concern what is to be sent. */
  isReady(): boolean {
    const { access, isPulling } = this.needs;
    this.keepAskedRest();
    return access.isOpen() && !isPulling() && !this.cancelRest;
  }

  get restLeft(): number {
    return this.cancelRest ? this.restEnd - this.needs.clock.instant : 0;
  }

  takes(entityType: SyncEntityType): boolean {
    return this.needs.kinds.has(entityType);
  }

  endRest(): void {
    this.cancelRest?.();
    this.cancelRest = null;
    this.keepAskedRest();
  }

  async sendTogether(changes: readonly OutgoingChange[]): Promise<readonly SendResult[]> {
    const { access, queue, kinds } = this.needs;
    const entityType = changes[0]?.entityType;
    const kind = entityType && kinds.get(entityType);
    const run = access.begin();
    if (!kind || !run) return changes.map(() => postponed);
    const rows = new KeptRows(queue.database.database, run);
    const positions = await rows.readPositions();
    if (changes.some(isUnheardDeletion) && !this.hasWhatBelongsTo(kind, positions))
      return changes.map(() => postponed);

    for (const { operation, previous } of changes) {
      if (operation === 'delete' && previous) await kind.beforeDeletion?.(previous);
    }
    const encoded = encodeAll(kind, changes);
    if ('isSent' in encoded) return [encoded];
    const fitting = encoded.slice(0, countBatchFit(encoded.map(({ item }) => item)));
    // Stored before the request leaves: else nobody would know after a crash that it may have arrived.
    await Promise.all(fitting.map(noteCreation));

    const unreadable = await findUnreadable(kind, rows);
    const position = positions.get(syncDataTypeCodes[kind.entityType]) ?? nothingSeen;
    const isHeld = ({ item }: Sent) => item.is_delete === 0 && unreadable.has(`${item.id}`);
    const results = await this.push(
      kind,
      { run, rows, position },
      fitting.filter(one => !isHeld(one)),
    );
    const next = results.values();
    return fitting.map(one => (isHeld(one) ? postponed : (next.next().value ?? postponed)));
  }

  private async push(
    kind: CloudKind,
    { run, rows, position }: PushNeeds,
    sent: readonly Sent[],
  ): Promise<readonly SendResult[]> {
    const { users, queue } = this.needs;
    if (sent.length === 0) return [];
    const dataType = syncDataTypeCodes[kind.entityType];
    const { cursor, era } = position;
    const items = sent.map(({ item }) => item);
    const left = queue.dueForCloud - items.length;
    // A few records need not be told of: they arrive before anybody has read that.
    users.api.uploads.own = left > few ? left : 0;
    const result = await pushBatch(users, run, { dataType, items, cursor, era, seen: latestSeen(position) });
    this.noteOutcome(result);
    if (!result.ok) return sent.map(() => result);
    try {
      // Another account may be here by now, and have records with the same ids.
      if (!run.isCurrent()) throw new StaleRunError();
      await this.takeAnswer(kind, rows, { items, cursor, result });
    } catch (error) {
      if (error instanceof StaleRunError) return sent.map(() => ({ isSent: false, isPostponed: true }));
      throw error;
    }
    return sent.map((one, place) => resultOf(kind, one, result.ackIds[place] ?? '', result.reply));
  }

  /**
   * Whether all that may belong to records of this kind has been fetched. Nobody may delete for an account what it has
   * filled, without having seen that.
   */
  private hasWhatBelongsTo({ entityType }: CloudKind, positions: ReadonlyMap<number, PullPosition>): boolean {
    return [...this.needs.kinds.values()].every(
      kind => !kind.after?.includes(entityType) || positions.get(syncDataTypeCodes[kind.entityType])?.cursor,
    );
  }

  private async takeAnswer(
    kind: CloudKind,
    rows: KeptRows,
    sent: { readonly items: readonly WireItem[]; readonly cursor: number; readonly result: Accepted },
  ): Promise<void> {
    const { items, cursor, result } = sent;
    const dataType = syncDataTypeCodes[kind.entityType];
    kind.noteAnswer?.(result.reply);
    const known = items.filter(({ id }) => id > 0).map(({ id }) => `${id}`);
    await rows.forgetPushedRows(dataType, known);
    // For some kinds the answer also brings what others have changed.
    const changes = result.reply[`${wireNameOf(kind.entityType)}_changes`];
    const kept = Array.isArray(changes) ? changes.map(row => new KeptRow(row)) : [];
    const reached = result.lastServerTime ?? 0;
    if (reached > cursor)
      await rows.store(dataType, { kept, position: { cursor: reached, era: result.era } });
    else await rows.store(dataType, { written: writtenOf(result) });
    // The service has more than what was sent just now.
    if (reached <= cursor || kept.length > 0) this.needs.pull();
  }

  /**
   * Lets the service rest when it cannot be reached, or finds something new each time: it is not asked again for each
   * change.
   */
  private noteOutcome(result: PushResult): void {
    const { queue, users, pull } = this.needs;
    const { code = 0 } = result.ok ? {} : result;
    const isOut = code === -100 || code === 408 || code === 429 || code >= 500;
    this.failures = isOut ? this.failures + 1 : 0;
    if (result.ok) this.refusals = 0;
    if (isOut)
      this.rest(Math.max(retryDelay(this.failures - 1), users.api.restTime), () => queue.processQueue());
    if (code !== pullFirst) return;
    this.refusals++;
    // Only after the first refusal there is a pull at once. Later ones come after a pause: what was pulled before it
    // would be old again.
    if (this.refusals === 1) pull();
    else this.rest(retryDelay(this.refusals - 2), pull);
  }

  /**
   * Rests for as long as the service has asked for. What leaves now would only wait, and each pull would wait for it.
   */
  private keepAskedRest(): void {
    const { queue, users } = this.needs;
    const { restTime } = users.api;
    if (restTime > 0 && !this.cancelRest) this.rest(restTime, () => queue.processQueue());
  }

  private rest(milliseconds: number, goOn: () => void): void {
    const { clock } = this.needs;
    this.restEnd = clock.instant + milliseconds;
    this.cancelRest = clock.after(milliseconds, () => {
      this.cancelRest = null;
      goOn();
    });
  }
}

/**
 * Whether the service never had what is deleted here. Such a record came with the app, and the account may use it all
 * the same.
 */
function isUnheardDeletion({ operation, remoteId, firstCreate }: OutgoingChange): boolean {
  return operation === 'delete' && remoteId === '' && firstCreate === null;
}

/**
 * The ids of records of which a later version of the app has written something that this one cannot read. To send them
 * would delete that.
 */
async function findUnreadable(kind: CloudKind, rows: KeptRows): Promise<ReadonlySet<string>> {
  const kept = (await rows.read()).get(syncDataTypeCodes[kind.entityType]) ?? [];
  const isUnreadable = (row: KeptRow) => {
    if (!row.isWhole) return false;
    const read = row.read();
    try {
      return !read.isDeleted && kind.fromRow(read, null) === null;
    } catch {
      return true;
    }
  };
  return new Set(kept.filter(isUnreadable).map(({ identity }) => identity));
}

/** How new the rows are that the service has written, by their ids. */
function writtenOf({ ackIds, reply }: Accepted): ReadonlyMap<string, number> {
  const times: readonly unknown[] = Array.isArray(reply.update_time_list) ? reply.update_time_list : [];
  const pairs = ackIds.map((id, place) => [id, parseInteger(times[place]) ?? 0] as const);
  return new Map(pairs.filter(([, time]) => time > 0));
}

/** Writes as many changes as it can, from the first on. A failure when the first cannot be written. */
function encodeAll(kind: CloudKind, changes: readonly OutgoingChange[]): readonly Sent[] | SendFailure {
  const encoded: Sent[] = [];
  for (const change of changes) {
    try {
      encoded.push({ change, item: itemOf(kind, change) });
    } catch (error) {
      if (encoded.length === 0) return failureOf(error);
      break;
    }
  }
  return encoded;
}

function itemOf(kind: CloudKind, change: OutgoingChange): WireItem {
  const { remoteId, firstCreate, operation, record, previous, id, deletedParts } = change;
  // A creation without an answer goes once more as it went: the service knows it by its text.
  if (!remoteId) return firstCreate ? JSON.parse(firstCreate) : creationOf(kind, record ?? previous);
  const isDeletion = operation === 'delete' || !record;
  const item = isDeletion
    ? (kind.toDeletion?.(id, record ?? previous, deletedParts) ?? { clientId: id, data: null })
    : kind.toPushItem(record, previous);
  return normalisePushItem(item, { remoteId, isDeletion });
}

/**
 * The item that creates a record. A built-in one that was deleted here is created first: by the id that it gets it can
 * be deleted there.
 */
function creationOf(kind: CloudKind, record: object | null): WireItem {
  if (!record) throw new Error('没有找到要上传的内容');
  return normalisePushItem(kind.toPushItem(record, null), { remoteId: '', isDeletion: false });
}

async function noteCreation({ change, item }: Sent): Promise<void> {
  if (item.id === 0 && !change.firstCreate) await change.noteCreate(JSON.stringify(item));
}

function resultOf(kind: CloudKind, { change, item }: Sent, id: string, reply: JsonObject): SendResult {
  const { record, operation } = change;
  const isDeletion = operation === 'delete' || !record;
  try {
    if (item.id === 0 && (isDeletion || JSON.stringify(creationOf(kind, record)) !== JSON.stringify(item))) {
      const { client_id: clientId, user_data: userData, data } = item;
      const row = { id, clientId, userData, data: JSON.parse(data), isDeleted: false, updateTime: 0 };
      return { isSent: false, known: kind.fromRow(row, record) };
    }
    if (isDeletion) return { isSent: true };
    const answered = kind.withRemoteId(record, id);
    return { isSent: true, record: kind.withAnswer?.(answered, reply) ?? answered };
  } catch (error) {
    return failureOf(error);
  }
}
