import { type SyncEntityType, syncDataTypeCodes } from '../../app_state/enumerations.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { UsageEvents } from '../../app_state/usage_events.ts';
import { withTimeLimit } from '../../base/async/time_limit.ts';
import type { Cancel, Clock } from '../../base/time/clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { nonRetryableSyncCodes, syncErrorMessage } from '../result_codes.ts';
import { longestRetryDelay, retryDelay } from '../retry_delay.ts';
import { isCloudSyncEnabledForDataType } from '../sync_scopes.ts';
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
import { SyncQueueEntry, untried } from './sync_queue_entry.ts';
import type { WaitingEntries } from './waiting_entries.ts';

interface LoopNeeds {
  readonly clock: Clock;
  readonly settings: Pick<AppSettings, 'enableCloudSync' | 'isSyncScopeEnabled'>;
  readonly usage: UsageEvents;
  readonly entries: WaitingEntries;
  readonly kinds: ReadonlyMap<SyncEntityType, SyncedKind>;
  /** Stores what has become of the entries. */
  save(): Promise<void>;
  /** Something is on its way. */
  tellOfStep(): void;
  /** Looks whether a record was made anew while its deletion was sent. */
  queueReturned(kind: SyncedKind, id: string): void;
}

type AnySender = ChangeSender | BatchSender;

/** An entry that can go now, with the record as it is stored. */
interface Outgoing {
  readonly kind: SyncedKind;
  readonly entry: SyncQueueEntry;
  readonly record: object | null;
}

const mostTogether = 50;
/** Codes of the cloud for what may be the fault of one change among several. */
const faultsOfOne: readonly number[] = [-1, -10, -17, -19, -20, 400, 422];
/** Longer than any sender waits for its server: one that hangs would hold up all others. */
const longestSend = 180_000;
/** A longer timer would be of no use after the clock was set. */
const longestPause = 600_000;
const shortestPause = 80;
const usageOfFinalFailures: Readonly<Record<number, string>> = {
  401: 'sync_fail_auth',
  405: 'sync_fail_method',
};

/** Sends what waits, by request, and what fails again at ever longer intervals. */
export class QueueLoop {
  private readonly senders = new Map<Destination, AnySender>();
  /** Failed with others. */
  private readonly sentAlone = new Set<string>();
  private running: Promise<void> | null = null;
  private hasNews = false;
  private isStopped = false;
  /** By their keys the versions that are on their way. */
  private readonly underWay = new Map<string, object | null>();
  private step: { readonly destination: Destination; readonly end: Promise<void> } | null = null;
  private cancelRetry: Cancel | null = null;

  constructor(private readonly needs: LoopNeeds) {}

  addSender(destination: Destination, sender: AnySender): void {
    this.senders.set(destination, sender);
  }

  /** Its server may answer at any moment. */
  isSending(key: string): boolean {
    return this.underWay.has(key);
  }

  /** Whether that is this very version; null for its deletion. */
  isSendingVersion(key: string, record: object | null): boolean {
    return this.isSending(key) && this.underWay.get(key) === record;
  }

  /** Resolves when nothing is on its way there any more, and what was answered is stored. */
  async whenQuiet(destination: Destination): Promise<void> {
    while (this.step?.destination === destination) await this.step.end;
  }

  /** Looks for what can go now. */
  process(): void {
    this.hasNews = true;
    // Thousands may wait where nobody is signed in.
    const canSend = [...this.senders.values()].some(sender => isReady(sender));
    if (this.isStopped || this.running || !canSend) return;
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

  /** What waits for its next try goes at once: the reason may be gone, as with a network that is back. */
  retryDelayedTasks(): void {
    const { entries } = this.needs;
    for (const sender of this.senders.values()) sender.endRest?.();
    for (const entry of entries.all) {
      if (entry.nextRetryTime) entries.put(entry.copyWith({ nextRetryTime: null }));
    }
    this.process();
  }

  /** Tries at once what has failed, also what would not be tried again. Gives how many there are. */
  retryFailedTasks(only?: string): number {
    for (const sender of this.senders.values()) sender.endRest?.();
    const failed = this.needs.entries.all.filter(
      entry =>
        (only === undefined || entry.key === only) &&
        (entry.retryCount > 0 || entry.errorMessage !== null) &&
        !this.isPaused(entry),
    );
    for (const entry of failed)
      if (!this.isSending(entry.key)) this.needs.entries.put(entry.copyWith(untried));
    console.info(`[Queue] 重置失败任务: ${failed.length}`);
    this.process();
    return failed.length;
  }

  private async run(): Promise<void> {
    while (this.hasNews && !this.isStopped) {
      this.hasNews = false;
      for (const keys of this.batches(this.dueEntries())) {
        const entries = keys.flatMap(key => this.needs.entries.find(key) ?? []);
        const due = entries.filter(entry => this.isDue(entry));
        if (due.length > 0 && !this.isStopped) await this.processEntries(due);
      }
    }
    this.scheduleRetry();
  }

  /** What others belong to goes first. */
  private dueEntries(): readonly SyncQueueEntry[] {
    const placeOf = ({ entityType, isDeletion }: SyncQueueEntry) => {
      const { priority = 0, deletionPriority = priority } = this.needs.kinds.get(entityType) ?? {};
      return isDeletion ? deletionPriority : priority;
    };
    return this.needs.entries.all
      .filter(entry => this.isDue(entry))
      .sort((a, b) => placeOf(a) - placeOf(b) || a.createdAt.compareTo(b.createdAt));
  }

  /** Nobody sends it, now or soon: its kind is switched off, or this version cannot send it. */
  isPaused({ entityType, categoryId }: SyncQueueEntry): boolean {
    const { kinds, settings } = this.needs;
    const kind = kinds.get(entityType);
    const destination = kind ? destinationOf(kind, categoryId) : null;
    const sender = destination && this.senders.get(destination);
    if (!sender || sender.takes?.(entityType) === false) return true;
    return destination === 'cloud' && !isCloudSyncEnabledForDataType(settings, syncDataTypeCodes[entityType]);
  }

  isDue(entry: SyncQueueEntry): boolean {
    const wait = this.waitOf(entry);
    // No wait is that long: the clock was set back.
    return (wait <= 0 || wait > longestRetryDelay) && isRetryable(entry) && this.isOpen(entry);
  }

  private waitOf({ nextRetryTime }: SyncQueueEntry): number {
    return nextRetryTime ? nextRetryTime.instant - this.needs.clock.instant : 0;
  }

  /** Whether there is somebody to send it. */
  private isOpen(entry: SyncQueueEntry): boolean {
    const kind = this.needs.kinds.get(entry.entityType);
    if (!kind?.isLoaded) return false;
    const destination = destinationOf(kind, entry.categoryId);
    if (destination === null) return true;
    return !this.isPaused(entry) && isReady(this.senders.get(destination));
  }

  /** The keys of what goes with one request, as far as its server takes several. */
  private batches(due: readonly SyncQueueEntry[]): readonly (readonly string[])[] {
    const batches: string[][] = [];
    let former = '';
    for (const { key, entityType, categoryId, isDeletion } of due) {
      const kind = this.needs.kinds.get(entityType);
      const destination = kind ? destinationOf(kind, categoryId) : null;
      const sender = destination && this.senders.get(destination);
      const isAlone = !sender || 'send' in sender || this.sentAlone.has(key);
      const group = isAlone ? key : `${destination} ${entityType} ${isDeletion}`;
      const batch = batches.at(-1);
      if (batch && group === former && batch.length < mostTogether) batch.push(key);
      else batches.push([key]);
      former = group;
    }
    return batches;
  }

  /** All for the same server. */
  private async processEntries(entries: readonly SyncQueueEntry[]): Promise<void> {
    const { kinds, save, queueReturned } = this.needs;
    const outgoing = entries.flatMap(entry => this.prepare(entry) ?? []);
    const [first] = outgoing;
    const destination = first && destinationOf(first.kind, first.entry.categoryId);
    const sender = destination && this.senders.get(destination);
    if (destination && sender) {
      const end = this.bring(sender, outgoing);
      this.step = { destination, end };
      await end;
      this.step = null;
    }
    for (const { entityType, entityId, isDeletion } of entries) {
      const kind = kinds.get(entityType);
      if (kind && isDeletion) queueReturned(kind, entityId);
    }
    await save().catch(error => console.error('[Queue]', error));
  }

  private async bring(sender: AnySender, outgoing: readonly Outgoing[]): Promise<void> {
    for (const { entry, record } of outgoing) this.underWay.set(entry.key, record);
    this.needs.tellOfStep();
    const results = await this.send(sender, outgoing);
    for (const [place, one] of outgoing.entries()) {
      const result = results[place];
      if (result) await this.takeResult(one, result, outgoing.length > 1);
      else this.hasNews = true;
      this.underWay.delete(one.entry.key);
    }
  }

  /** Null: it waits for something else, or nobody has to hear of it any more. */
  private prepare(entry: SyncQueueEntry): Outgoing | null {
    const { entries, kinds } = this.needs;
    const { key, entityType, entityId, categoryId, isDeletion } = entry;
    const kind = kinds.get(entityType);
    if (!kind) return null;
    const destination = destinationOf(kind, categoryId);
    const record = isDeletion && !kind.isDeleted ? null : kind.find(entityId);
    // What is built in has come back where another device has changed it.
    const isBack = isDeletion && !entry.remoteId && !entry.firstCreate && kind.find(entityId) !== null;
    // Of some kinds a deleted record stays, also where it was deleted elsewhere.
    const isGone = !record || kind.isDeleted?.(record) === true;
    const isObsolete = isDeletion ? isBack || isUnknownToServer(entry) : isGone;
    if (destination === null || isObsolete) {
      console.info(`[Queue] drop obsolete ${entityType} entry ${entityId}`);
      entries.remove(key);
      return null;
    }
    const isWaiting = record && !isDeletion && destination === 'cloud' && kind.isWaitingForParent?.(record);
    return isWaiting ? null : { kind, entry, record };
  }

  private async send(sender: AnySender, outgoing: readonly Outgoing[]): Promise<readonly SendResult[]> {
    const changes = outgoing.map(one => this.changeOf(one));
    const [change] = changes;
    try {
      const sent =
        'sendTogether' in sender
          ? sender.sendTogether(changes)
          : Promise.all(change ? [sender.send(change)] : []);
      return await withTimeLimit(this.needs.clock, longestSend, sent);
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
      async noteCreate(request) {
        const current = entries.find(key);
        if (!current) throw new Error(`${entityType} ${entityId} was taken back`);
        entries.put(current.copyWith({ firstCreate: request }));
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
    // Others may have waited for it.
    this.hasNews = true;
    this.sentAlone.delete(key);
    if (!entries.find(key)) return;
    if (record && answered) {
      // The record first: with an id that only the queue knew, another record could take its place after a crash.
      await kind.acknowledge(record, answered);
      this.noteVersion(kind, key, kind.remoteIdOf(answered), answered);
    }
    if (entries.find(key)?.revision === revision) entries.remove(key);
  }

  /** The record gets its id and keeps its unsent mark: `known` is no version that is stored here. */
  private async noteKnown({ kind, entry }: Outgoing, known: object): Promise<void> {
    this.hasNews = true;
    await kind.acknowledge(known, known);
    this.noteVersion(kind, entry.key, kind.remoteIdOf(known), known);
  }

  /** What the server has of it now, under this id. Null: nothing. */
  noteVersion(kind: SyncedKind, key: string, remoteId: string, version: object | null): void {
    const { entries } = this.needs;
    const waiting = entries.find(key);
    if (!waiting) return;
    entries.put(
      new SyncQueueEntry({
        ...waiting,
        operationType: waiting.isDeletion ? 'delete' : 'update',
        remoteId: remoteId || waiting.remoteId,
        firstCreate: null,
        previous: version && JSON.stringify(kind.toPayload(version)),
      }),
    );
  }

  /** One of them is to blame, and must not keep the others here. */
  private sendAlone({ key, firstCreate }: SyncQueueEntry, { neverLeft }: SendFailure): void {
    const { entries } = this.needs;
    const waiting = entries.find(key);
    if (waiting && neverLeft) entries.put(waiting.copyWith({ firstCreate }));
    this.sentAlone.add(key);
    this.hasNews = true;
  }

  private noteFailure(entry: SyncQueueEntry, failure: SendFailure): void {
    const { code, text, neverLeft, isPostponed } = failure;
    const { entries, clock, usage } = this.needs;
    const { key, entityType, entityId, revision } = entry;
    const waiting = entries.find(key);
    if (!waiting) return;
    const isFinal = code !== undefined && nonRetryableSyncCodes.has(code);
    // What was refused for good is not there either from an earlier request.
    const firstCreate = isFinal ? null : entry.firstCreate;
    const current = neverLeft ? waiting.copyWith({ firstCreate }) : waiting;
    if (isPostponed || current.revision !== revision) {
      entries.put(current);
      this.hasNews ||= !isPostponed;
      return;
    }
    const delay = retryDelay(current.retryCount);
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
    // What a server says may quote the record.
    console.info(`[Queue] ${next} ${entityType} ${entityId} code=${code}`);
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

/** An error that would come again does not keep the user from trying. */
function isRetryable({ errorCode }: SyncQueueEntry): boolean {
  return errorCode === null || !nonRetryableSyncCodes.has(errorCode);
}

function isReady(sender: AnySender | undefined): boolean {
  return sender !== undefined && sender.isReady?.() !== false;
}

/** Null: nobody has to hear of it any more. */
export function destinationOf(kind: SyncedKind, categoryId = ''): Destination | null {
  return kind.destinationOf ? kind.destinationOf(categoryId) : 'cloud';
}
