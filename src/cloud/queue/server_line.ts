import type { SyncEntityType } from '../../app_state/enumerations.ts';
import type { UsageEvents } from '../../app_state/usage_events.ts';
import { withTimeLimit } from '../../base/async/time_limit.ts';
import { readList } from '../../base/text/stored_values.ts';
import type { Cancel, Clock } from '../../base/time/clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { nonRetryableSyncCodes, syncErrorMessage } from '../result_codes.ts';
import { longestRetryDelay, retryDelay } from '../retry_delay.ts';
import type {
  BatchSender,
  ChangeSender,
  Destination,
  OutgoingChange,
  SendFailure,
  SendResult,
  SyncedKind,
} from '../synced_kind.ts';
import { previousOf } from './cloud_waiting.ts';
import { failureOf } from './failure_of.ts';
import { isUnknownToServer } from './merge_entries.ts';
import type { SyncQueueEntry } from './sync_queue_entry.ts';
import type { WaitingEntries } from './waiting_entries.ts';

export type AnySender = ChangeSender | BatchSender;

export interface LineNeeds {
  readonly clock: Clock;
  readonly usage: UsageEvents;
  readonly entries: WaitingEntries;
  readonly kinds: ReadonlyMap<SyncEntityType, SyncedKind>;
  /** The versions that are on their way to any server, by their entry keys; null for a deletion. */
  readonly underWay: Map<string, object | null>;
  /** Stores what has become of the entries. */
  save(): Promise<void>;
  /** Tells that something is on its way. */
  tellOfStep(): void;
  /** Queues a record that was made anew while its deletion was sent. */
  queueReturned(kind: SyncedKind, id: string): void;
}

interface OwnNeeds extends LineNeeds {
  readonly destination: Destination;
  readonly sender: AnySender;
  /** Whether a change waits for this server, and nobody has switched it off. */
  isMeant(entry: SyncQueueEntry): boolean;
  /** Lets all lines look for what can go: a change that came meanwhile may be meant for another server. */
  lookAgain(): void;
}

/** An entry that can go now, with the record as it is stored. */
interface Outgoing {
  readonly kind: SyncedKind;
  readonly entry: SyncQueueEntry;
  readonly record: object | null;
}

const mostTogether = 50;
/** Codes of the cloud for what may be the fault of one change among several. */
const faultsOfOne: readonly number[] = [-1, -10, -17, -19, -20, 400, 422];
/**
 * After this time the queue goes on without an answer: one that never comes would hold up all others. No sender waits
 * that long for its server.
 */
const longestSend = 180_000;
/** The longest timer until the next try: the clock may be set meanwhile. */
const longestPause = 600_000;
const shortestPause = 80;
const usageOfFinalFailures: Readonly<Record<number, string>> = {
  401: 'sync_fail_auth',
  405: 'sync_fail_method',
};

/** Sends what waits for one server, and again at ever longer intervals what has failed. */
export class ServerLine {
  /** Keys of changes that have failed together with others. */
  private readonly sentAlone = new Set<string>();
  private running: Promise<void> | null = null;
  private step: Promise<void> | null = null;
  private hasNews = false;
  private isStopped = false;
  private cancelRetry: Cancel | null = null;

  constructor(private readonly needs: OwnNeeds) {}

  /** Resolves when nothing is on its way there any more, and what was answered is stored. */
  async whenQuiet(): Promise<void> {
    while (this.step) await this.step;
  }

  /** Looks for what can go now. */
  process(): void {
    this.hasNews = true;
    if (this.isStopped || this.running || !this.isReady) return;
    this.running = this.run()
      .catch(error => console.error('[Queue]', error))
      .finally(() => {
        this.running = null;
        if (this.hasNews) this.process();
      });
  }

  /** Resolves when what is on its way has been answered. */
  async stop(): Promise<void> {
    this.isStopped = true;
    this.cancelRetry?.();
    await this.running;
  }

  /** Ends a pause after failures. False: the server still wants to be left alone. */
  endRest(): boolean {
    const { sender } = this.needs;
    sender.endRest?.();
    return !sender.restLeft;
  }

  isDue(entry: SyncQueueEntry): boolean {
    const wait = this.waitOf(entry);
    // No wait is that long: the clock was set back.
    const isTime = wait <= 0 || wait > longestRetryDelay;
    return isTime && isRetryable(entry) && this.isReady && this.isOpen(entry);
  }

  /** Whether the server can be asked now: not while nobody is signed in, or while it wants to be left alone. */
  get isReady(): boolean {
    return this.needs.sender.isReady?.() !== false;
  }

  get keepsSent(): boolean {
    return this.needs.sender.keepsSent === true;
  }

  private isOpen(entry: SyncQueueEntry): boolean {
    const { isMeant, kinds, sender } = this.needs;
    const { entityType } = entry;
    return kinds.get(entityType)?.isLoaded === true && sender.takes?.(entityType) !== false && isMeant(entry);
  }

  private async run(): Promise<void> {
    while (this.hasNews && !this.isStopped) {
      this.hasNews = false;
      const passed = new Set<string>();
      const next = () => this.nextEntries(entry => !passed.has(versionOf(entry)));
      for (let some = next(); some.length > 0 && !this.isStopped; some = next()) {
        for (const entry of some) passed.add(versionOf(entry));
        for (const keys of this.batches(some)) {
          const entries = keys.flatMap(key => this.needs.entries.find(key) ?? []);
          const due = entries.filter(entry => this.isDue(entry));
          if (due.length > 0 && !this.isStopped) await this.processEntries(due);
        }
      }
    }
    this.scheduleRetry();
  }

  /** The changes that go next. What others belong to goes before them, and is deleted after them. */
  private nextEntries(isNew: (entry: SyncQueueEntry) => boolean): readonly SyncQueueEntry[] {
    const { entries, kinds, underWay } = this.needs;
    const placeOf = ({ entityType, isDeletion }: SyncQueueEntry) => {
      const { priority = 0, deletionPriority = priority } = kinds.get(entityType) ?? {};
      return isDeletion ? deletionPriority : priority;
    };
    const due = entries.all.filter(entry => isNew(entry) && !underWay.has(entry.key) && this.isDue(entry));
    const next = due.length > mostTogether ? this.latestOf(due) : due.filter(entry => !this.isBlocked(entry));
    return next.sort((a, b) => placeOf(a) - placeOf(b) || a.createdAt.compareTo(b.createdAt));
  }

  /**
   * The latest changes, as many as fit into one request: what the user has just changed does not wait behind thousands
   * of others.
   */
  private latestOf(due: SyncQueueEntry[]): SyncQueueEntry[] {
    const { kinds } = this.needs;
    const edgeOf = ({ entityType, isDeletion }: SyncQueueEntry) =>
      kinds.get(entityType)?.deletionPriority === undefined ? 0 : isDeletion ? 1 : -1;
    due.sort((a, b) => edgeOf(a) - edgeOf(b) || b.createdAt.compareTo(a.createdAt));
    const next: SyncQueueEntry[] = [];
    for (const entry of due) {
      const [first = entry] = next;
      const isAlike = groupOf(entry) === groupOf(first);
      if (isAlike && !this.isBlocked(entry)) next.push(entry);
      if (next.length === mostTogether) break;
    }
    return next;
  }

  /** Divides changes into requests, as far as the server takes several with one. Gives their keys. */
  private batches(due: readonly SyncQueueEntry[]): readonly (readonly string[])[] {
    const batches: string[][] = [];
    let former = '';
    for (const entry of due) {
      const { key } = entry;
      const isAlone = 'send' in this.needs.sender || this.sentAlone.has(key);
      const group = isAlone ? key : groupOf(entry);
      const batch = batches.at(-1);
      if (batch && group === former && batch.length < mostTogether) batch.push(key);
      else batches.push([key]);
      former = group;
    }
    return batches;
  }

  private async processEntries(entries: readonly SyncQueueEntry[]): Promise<void> {
    const { kinds, save, queueReturned } = this.needs;
    const outgoing = entries.flatMap(entry => this.prepare(entry) ?? []);
    if (outgoing.length > 0) {
      this.step = this.bring(outgoing);
      await this.step;
      this.step = null;
    }
    for (const { entityType, entityId, isDeletion } of entries) {
      const kind = kinds.get(entityType);
      if (kind && isDeletion) queueReturned(kind, entityId);
    }
    await save().catch(error => console.error('[Queue]', error));
  }

  private async bring(outgoing: readonly Outgoing[]): Promise<void> {
    const { entries, underWay, tellOfStep, lookAgain } = this.needs;
    for (const { entry, record } of outgoing) underWay.set(entry.key, record);
    tellOfStep();
    const results = await this.send(outgoing);
    for (const [place, one] of outgoing.entries()) {
      const result = results[place];
      if (result) await this.takeResult(one, result, outgoing.length > 1);
      else this.hasNews = true;
      underWay.delete(one.entry.key);
    }
    const isChanged = ({ entry: { key, revision } }: Outgoing) =>
      (entries.find(key)?.revision ?? revision) !== revision;
    if (outgoing.some(isChanged)) lookAgain();
  }

  /** The change as it goes now. Null: it waits for something else, or nobody has to hear of it any more. */
  private prepare(entry: SyncQueueEntry): Outgoing | null {
    const { entries, kinds } = this.needs;
    const { key, entityType, entityId, isDeletion } = entry;
    const kind = kinds.get(entityType);
    if (!kind) return null;
    const record = isDeletion && !kind.isDeleted ? null : kind.find(entityId);
    // A built-in record that was deleted here comes back when another device has changed it.
    const isBack = isDeletion && !entry.remoteId && !entry.firstCreate && kind.find(entityId) !== null;
    // Some kinds keep deleted records, also where these were deleted elsewhere.
    const isGone = !record || kind.isDeleted?.(record) === true;
    const isObsolete = isDeletion ? isBack || isUnknownToServer(entry) : isGone;
    if (isObsolete) {
      console.info(`[Queue] drop obsolete ${entityType} entry ${entityId}`);
      entries.remove(key);
      return null;
    }
    return this.isBlocked(entry) ? null : { kind, entry, record };
  }

  /** Whether something else has to be there before the record. */
  private isBlocked({ entityType, entityId, isDeletion }: SyncQueueEntry): boolean {
    if (isDeletion || this.needs.destination !== 'cloud') return false;
    const kind = this.needs.kinds.get(entityType);
    const record = kind?.find(entityId);
    return record ? kind?.isWaitingForParent?.(record) === true : false;
  }

  private async send(outgoing: readonly Outgoing[]): Promise<readonly SendResult[]> {
    const { clock, sender } = this.needs;
    const changes = outgoing.map(one => this.changeOf(one));
    const [change] = changes;
    try {
      const sent =
        'sendTogether' in sender
          ? sender.sendTogether(changes)
          : Promise.all(change ? [sender.send(change)] : []);
      return await withTimeLimit(clock, longestSend, sent);
    } catch (error) {
      return changes.map(() => failureOf(error));
    }
  }

  private changeOf({ kind, entry, record }: Outgoing): OutgoingChange {
    const { entries, save } = this.needs;
    const { key, entityType, entityId, operationType, remoteId, categoryId, firstCreate } = entry;
    return {
      entityType,
      id: entityId,
      operation: operationType,
      record,
      previous: previousOf(kind, entry),
      remoteId,
      categoryId,
      firstCreate,
      deletedParts: readList(entry.payload?.[kind.deletedPartsKey ?? ''])?.map(String),
      async noteCreate(request, sent) {
        const current = entries.find(key);
        if (!current) throw new Error(`${entityType} ${entityId} was taken back`);
        const previous = current.previous ?? (sent && JSON.stringify(kind.toPayload(sent)));
        entries.put(current.copyWith({ firstCreate: request, previous }));
        await save();
      },
    };
  }

  private async takeResult(one: Outgoing, result: SendResult, wasWithOthers: boolean): Promise<void> {
    const { entry, record } = one;
    try {
      if (result.isSent) await this.finish(one, result.record ?? record);
      else if ('known' in result) await this.noteKnown(one, result.known);
      else if (wasWithOthers && faultsOfOne.includes(result.code ?? 0)) this.sendAlone(entry, result);
      else this.noteFailure(entry, result);
    } catch (error) {
      this.noteFailure(entry, { isSent: false, text: `保存服务端记录 ID 失败：${error}` });
    }
  }

  private async finish({ kind, entry, record }: Outgoing, answered: object | null): Promise<void> {
    const { entries } = this.needs;
    const { key, revision } = entry;
    // Other changes may have waited for this one.
    this.hasNews = true;
    this.sentAlone.delete(key);
    const left = entries.find(key);
    // A sender that notes what it sends has removed the entry by now, if all has arrived.
    if (this.keepsSent && left?.revision === revision) this.noteFailure(entry, { isSent: false });
    if (!left || this.keepsSent) return;
    if (record && answered) {
      // The record first: with an id that only the queue knew, another record could take its place after a crash.
      await kind.acknowledge(record, answered);
      entries.noteVersion(kind, key, kind.remoteIdOf(answered), answered);
    }
    if (entries.find(key)?.revision === revision) entries.remove(key);
  }

  /** Stores the id of the record, which keeps its unsent mark: `known` is no version that is stored here. */
  private async noteKnown({ kind, entry }: Outgoing, known: object): Promise<void> {
    this.hasNews = true;
    await kind.acknowledge(known, known);
    this.needs.entries.noteVersion(kind, entry.key, kind.remoteIdOf(known), known);
  }

  /**
   * Sends a change alone the next time: one of those that failed together is to blame, and must not keep the others
   * here.
   */
  private sendAlone({ key, firstCreate }: SyncQueueEntry, { neverLeft }: SendFailure): void {
    const { entries } = this.needs;
    const waiting = entries.find(key);
    if (waiting && neverLeft) entries.put(waiting.copyWith({ firstCreate }));
    this.sentAlone.add(key);
    this.hasNews = true;
  }

  private noteFailure(entry: SyncQueueEntry, failure: SendFailure): void {
    const { code, text, neverLeft, isPostponed } = failure;
    const { entries, clock, sender, usage } = this.needs;
    const { key, entityType, entityId, revision } = entry;
    const waiting = entries.find(key);
    if (!waiting) return;
    const isFinal = code !== undefined && nonRetryableSyncCodes.has(code);
    // What is refused for good has not arrived with an earlier request either.
    const firstCreate = isFinal ? null : entry.firstCreate;
    const current = neverLeft ? waiting.copyWith({ firstCreate }) : waiting;
    if (isPostponed || current.revision !== revision) {
      entries.put(current);
      this.hasNews ||= !isPostponed;
      return;
    }
    const delay = Math.max(retryDelay(current.retryCount), sender.restLeft ?? 0);
    entries.put(
      current.copyWith({
        errorCode: code ?? null,
        errorMessage: text ?? (code === undefined ? '未知错误' : syncErrorMessage(code)),
        retryCount: isFinal ? 5 : current.retryCount + 1,
        nextRetryTime: isFinal ? null : DateTime.fromInstant(clock.instant + delay),
      }),
    );
    if (isFinal) usage.record(usageOfFinalFailures[code] ?? 'sync_fail_invalid', { type: entityType });
    const next = isFinal ? 'non-retry stop' : `retry in ${delay / 1000}s`;
    // The server's own words are left out: they may quote the record.
    console.info(`[Queue] ${next} ${entityType} ${entityId} code=${code}`);
  }

  private waitOf({ nextRetryTime }: SyncQueueEntry): number {
    return nextRetryTime ? nextRetryTime.instant - this.needs.clock.instant : 0;
  }

  private scheduleRetry(): void {
    this.cancelRetry?.();
    if (this.isStopped) return;
    let next = Number.POSITIVE_INFINITY;
    for (const entry of this.needs.entries.all) {
      if (entry.nextRetryTime && isRetryable(entry) && this.isOpen(entry)) {
        next = Math.min(next, this.waitOf(entry));
      }
    }
    if (next === Number.POSITIVE_INFINITY) return;
    const pause = Math.max(shortestPause, Math.min(longestPause, next));
    this.cancelRetry = this.needs.clock.after(pause, () => this.process());
  }
}

/** Whether the change is tried again by itself. The user can also try one whose error would come again. */
function isRetryable({ errorCode }: SyncQueueEntry): boolean {
  return errorCode === null || !nonRetryableSyncCodes.has(errorCode);
}

/** Changes of the same group may go with one request. */
function groupOf({ entityType, isDeletion }: SyncQueueEntry): string {
  return `${entityType} ${isDeletion}`;
}

/** Names the change as it is now: after a later one of the same record it is another version. */
function versionOf({ id, revision }: SyncQueueEntry): string {
  return `${id} ${revision}`;
}
