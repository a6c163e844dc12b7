import type { ChangeEffects, RecordChange } from '../../app_state/effects.ts';
import type { SyncEntityType, SyncOperationType } from '../../app_state/enumerations.ts';
import { ServiceKey } from '../../app_state/services.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { UsageEvents } from '../../app_state/usage_events.ts';
import { Debouncer } from '../../base/async/debouncer.ts';
import { inTurns } from '../../base/async/in_turns.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import type { Device } from '../../platform/device.ts';
import type { SqlRow } from '../../platform/sqlite.ts';
import type { BatchSender, ChangeSender, Destination, SyncedKind } from '../synced_kind.ts';
import { CloudWaiting, type MetVersion, previousOf } from './cloud_waiting.ts';
import { noAnswer, tooLate } from './failure_of.ts';
import { isUnknownToServer, mergeEntries, withoutReturned } from './merge_entries.ts';
import { destinationOf, QueueLoop } from './queue_loop.ts';
import { SyncQueueDatabase } from './sync_queue_database.ts';
import { entryKey, ownersKey, SyncQueueEntry } from './sync_queue_entry.ts';
import { WaitingEntries } from './waiting_entries.ts';

interface SyncQueueNeeds {
  readonly device: Pick<Device, 'databases' | 'clock' | 'isDemo'>;
  readonly settings: Pick<AppSettings, 'enableCloudSync' | 'isSyncScopeEnabled'>;
  readonly effects: Pick<ChangeEffects, 'saving'>;
  readonly usage: UsageEvents;
}

/**
 * Keeps every change that is meant for another server until it has arrived there. The stores mark in their rows what is
 * unsent, so nothing is lost that was not queued in time.
 */
export class SyncQueueManager {
  /** Rises when something waits, leaves, fails or has arrived. */
  readonly revision = new RevisionCounter();
  readonly database: SyncQueueDatabase;
  /** Why the last save has failed, for the user. Null after one that succeeds. */
  lastSaveError: string | null = null;

  private readonly kinds = new Map<SyncEntityType, SyncedKind>();
  private readonly entries: WaitingEntries;
  private readonly loop: QueueLoop;
  /**
   * Saves and sends a moment after a change. The next change of the user's would wait for a save, and many together
   * cost no more than one.
   */
  private readonly saveSoon: Debouncer;
  private isStarted = false;

  constructor(private readonly needs: SyncQueueNeeds) {
    const { device, settings, usage } = needs;
    this.database = new SyncQueueDatabase(device.databases);
    this.entries = new WaitingEntries(this.database, (waiting, later) => this.merge(waiting, later));
    this.saveSoon = new Debouncer(device.clock, 20, () => this.persistAndProcess());
    this.loop = new QueueLoop({
      clock: device.clock,
      settings,
      usage,
      entries: this.entries,
      kinds: this.kinds,
      save: () => this.persistQueue(),
      tellOfStep: () => this.revision.increment(),
      queueReturned: (kind, id) => this.queueReturned(kind, id),
    });
  }

  /** Called before the stores are loaded. */
  addKind<Item extends object>(kind: SyncedKind<Item>): void {
    this.kinds.set(kind.entityType, kind);
  }

  addSender<Item extends object>(destination: Destination, sender: ChangeSender<Item> | BatchSender): void {
    this.loop.addSender(destination, sender);
    this.processQueue();
  }

  /**
   * Starts the queue, once all stores are loaded. What they hold unsent is queued when it is not yet, as after a crash.
   */
  async init(): Promise<void> {
    if (this.needs.device.isDemo) return;
    this.isStarted = true;
    await this.entries.load();
    console.info(`同步队列加载完成: ${this.entries.all.length} 条`);
    await this.followStores();
    this.saveSoon.schedule();
  }

  /**
   * Removes the entries of an account that has left with its records. What the stores still hold unsent is queued anew.
   */
  async clearQueue(isGone: (entry: SyncQueueEntry) => boolean): Promise<void> {
    await this.entries.load();
    for (const entry of this.entries.all) if (isGone(entry)) this.entries.remove(entry.key);
    await this.followStores();
    await this.persistQueue();
  }

  /**
   * Takes in the entries of an account that has returned, ahead of their records. Else the records would be queued anew
   * if the app ended in between, and nobody knew any more what the server has of them.
   */
  async expect(entries: readonly SyncQueueEntry[]): Promise<void> {
    if (entries.length === 0) return;
    await this.entries.load();
    for (const entry of entries) this.entries.put(entry.copyWith({ id: 0 }));
    await this.persistQueue();
  }

  /**
   * Queues the unsent records of an account that has returned, now that they are here, and keeps its unreadable
   * entries.
   */
  async takeIn(unreadable: readonly SqlRow[]): Promise<void> {
    await this.entries.load();
    await this.database.keepUnreadable(unreadable);
    await this.followStores();
    await this.persistQueue();
  }

  /**
   * Queues changes. Resolves when none of them can be lost any more: deletions are stored, and any other record says in
   * its own row that it is unsent.
   */
  async queue(changes: readonly RecordChange[]): Promise<void> {
    if (this.needs.device.isDemo) return;
    await inTurns(changes, change => this.enqueueEntry(change));
    if (changes.some(({ operation }) => operation === 'delete')) await this.persistQueue();
    this.saveSoon.schedule();
  }

  /** Takes back what waits for calendars that are deleted on this device alone. */
  async cancelCalendarSyncTasks(
    categoryIds: readonly string[],
    isMeant: (entityId: string) => boolean = () => true,
  ): Promise<void> {
    await this.entries.load();
    const ids = new Set(categoryIds);
    const canceled = this.entries.all.filter(
      ({ categoryId, entityId }) => ids.has(categoryId) && isMeant(entityId),
    );
    if (canceled.length === 0) return;
    for (const { key } of canceled) this.entries.remove(key);
    console.info(`[Queue] cancel calendar sync tasks removed=${canceled.length}`);
    await this.persistQueue();
  }

  get isLoaded(): boolean {
    return this.entries.isLoaded;
  }

  /** The changes that have not arrived yet. */
  get waiting(): readonly SyncQueueEntry[] {
    return this.entries.all;
  }

  /** Resolves when the stored entries are read. Before that nobody knows what waits. */
  whenLoaded(): Promise<void> {
    return this.entries.load();
  }

  /**
   * Whether a record has changes to be sent. Whoever fetches from a server leaves such a record as it is here, also one
   * that is deleted here.
   */
  isWaiting(entityType: SyncEntityType, id: string): boolean {
    return this.entries.find(entryKey(entityType, id)) !== null;
  }

  /** The deletion of a record, as long as its server has not heard of it. */
  waitingDeletion(entityType: SyncEntityType, id: string): SyncQueueEntry | null {
    const entry = this.entries.find(entryKey(entityType, id));
    return entry?.isDeletion ? entry : null;
  }

  /**
   * What waits for this calendar, by its ids at the server: of deleted records nothing else is known there. An id may be
   * that of a first request whose answer never came.
   */
  waitingRemoteIds(categoryId: string): readonly string[] {
    const waiting = this.entries.all.filter(entry => entry.categoryId === categoryId);
    return waiting.flatMap(({ remoteId, firstCreate }) => [remoteId || [], firstCreate ?? []].flat());
  }

  /** Changes that servers have refused several times. A server that is out of reach refuses nothing. */
  get refusals(): readonly SyncQueueEntry[] {
    return this.entries.all.filter(
      ({ errorCode, errorMessage, retryCount }) =>
        retryCount >= 3 && errorMessage !== null && errorCode !== noAnswer && errorCode !== tooLate,
    );
  }

  kindOf(entityType: SyncEntityType): SyncedKind | null {
    return this.kinds.get(entityType) ?? null;
  }

  get allKinds(): readonly SyncedKind[] {
    return [...this.kinds.values()];
  }

  /** The changes of one kind that wait for the cloud, for whoever takes in what comes from there. */
  waitingForCloud(kind: SyncedKind): CloudWaiting {
    const waiting = this.entries.all.filter(
      entry => entry.entityType === kind.entityType && destinationOf(kind, entry.categoryId) === 'cloud',
    );
    return new CloudWaiting(kind, waiting);
  }

  /** Resolves when nothing is on its way to the cloud, and what was answered is stored. */
  whenQuiet(): Promise<void> {
    return this.loop.whenQuiet('cloud');
  }

  /** Notes what the cloud has now of records that are still to be sent. */
  async noteMet(kind: SyncedKind, versions: readonly MetVersion[]): Promise<void> {
    if (versions.length === 0) return;
    for (const { id, remoteId, theirs } of versions) {
      const record = kind.find(id);
      // Without an entry, what is here would never go, and never give way either.
      if (record) this.queueUnsent(kind, record);
      this.entries.noteVersion(kind, entryKey(kind.entityType, id), remoteId, theirs);
    }
    await this.persistQueue();
  }

  /**
   * Notes what requests to a linked calendar have said of records since `noteThere`, and what the next one says, before
   * it leaves: the last one first, null where the record is gone.
   */
  async noteSent(kind: SyncedKind, sent: ReadonlyMap<string, readonly (object | null)[]>): Promise<void> {
    for (const [id, records] of sent) {
      const waiting = this.entries.find(entryKey(kind.entityType, id));
      const texts = records.map(record => record && JSON.stringify(kind.toPayload(record)));
      if (waiting) this.entries.put(waiting.copyWith({ sent: texts }));
    }
    await this.persistQueue();
  }

  /**
   * Notes what a linked calendar has now. What stands here as it is there, or is gone in both, need not be sent any
   * more.
   */
  async noteThere(
    kind: SyncedKind,
    ids: readonly string[],
    there: ReadonlyMap<string, object>,
  ): Promise<void> {
    for (const id of ids) {
      const theirs = there.get(id) ?? null;
      const record = kind.find(id);
      const key = entryKey(kind.entityType, id);
      if (record ? !kind.isUnsent(record) : !theirs) this.entries.remove(key);
      else {
        if (record) this.queueUnsent(kind, record);
        this.entries.noteVersion(kind, key, theirs ? kind.remoteIdOf(theirs) : '', theirs);
      }
    }
    await this.persistQueue();
  }

  /**
   * Whether nobody sends the change, now or soon: its kind is switched off, or this version has no sender for its
   * server.
   */
  isEntryPausedByScope(entry: SyncQueueEntry): boolean {
    return this.loop.isPaused(entry);
  }

  isSending({ key }: SyncQueueEntry): boolean {
    return this.loop.isSending(key);
  }

  /** Whether the change can go at this moment. */
  isDue(entry: SyncQueueEntry): boolean {
    return this.loop.isDue(entry);
  }

  /** How many changes could go to the cloud at this moment, with those that are on their way. */
  get dueForCloud(): number {
    return this.loop.countDue('cloud');
  }

  /** Takes back a change of which nobody is to hear. False: it is on its way already, or has arrived. */
  async takeBack({ key }: SyncQueueEntry): Promise<boolean> {
    if (!this.entries.find(key) || this.loop.isSending(key)) return false;
    this.entries.remove(key);
    await this.persistQueue();
    return true;
  }

  /**
   * Tries again what has failed, or one such change: the reason may be gone, such as a wrong password. Gives how many
   * are tried.
   */
  retryFailedTasks(only?: SyncQueueEntry): number {
    const count = this.loop.retryFailedTasks(({ key }) => !only || key === only.key);
    if (count > 0) this.saveSoon.schedule();
    return count;
  }

  /** Tries again what outside calendars have refused, once these were fetched: they may take it by now. */
  retryRefusedTasks(): void {
    this.loop.retryFailedTasks(({ errorCode }) => errorCode === 401 || errorCode === 405);
  }

  /** Tries at once what waits for its next try: the way may be free again, as when somebody comes back. */
  retryDelayedTasks(): void {
    if (this.isStarted) this.loop.retryDelayedTasks();
  }

  /** Looks for what can go now. */
  processQueue(): void {
    if (this.isStarted) this.loop.process();
  }

  /** Stores what waits before it is sent. */
  async persistAndProcess(): Promise<void> {
    await this.persistQueue();
    this.processQueue();
  }

  /** Stores what waits. Fails when that cannot be done; the next change tries again. */
  persistQueue(): Promise<void> {
    const saved = this.save();
    this.needs.effects.saving(saved);
    return saved;
  }

  /** Sends nothing more and stores what waits, as when another window takes over. */
  async stop(): Promise<void> {
    this.saveSoon.cancel();
    await this.loop.stop();
    await this.persistQueue();
  }

  private async save(): Promise<void> {
    try {
      await this.entries.save();
      this.lastSaveError = null;
    } catch (error) {
      this.lastSaveError = `本地同步任务保存失败，请重试：${error}`;
      throw error;
    } finally {
      this.revision.increment();
    }
  }

  private enqueueEntry(change: RecordChange): void {
    const { kind: entityType, operation, id, record, previous } = change;
    const kind = this.kinds.get(entityType);
    if (!kind) return;
    const key = entryKey(entityType, id);
    const waiting = this.entries.find(key);
    const isToldAgain = operation === 'create' && !previous && waiting?.operationType === 'create';
    const isDeletion = operation === 'delete';
    // The store still has a calendar when its deletion is told.
    const version = isDeletion && !kind.isDeleted ? null : kind.find(id);
    if (isToldAgain || this.loop.isSendingVersion(key, version)) return;

    const categoryId = kind.categoryIdOf?.(record) ?? '';
    const keepsSent = this.loop.keepsSent(kind, categoryId);
    const known = previousOf(kind, waiting ?? undefined);
    if (waiting && known && previous && !isDeletion && !keepsSent) {
      const before = kind.toPayload(previous);
      const left = withoutReturned(kind.toPayload(known), before, kind.toPayload(record), kind.follows);
      this.entries.put(waiting.copyWith({ previous: JSON.stringify(left) }));
    }
    const remoteId = kind.remoteIdOf(record);
    // Where `previous` was never sent either, it is not what the server has.
    const isKnown =
      previous !== null &&
      (isDeletion
        ? remoteId !== '' || kind.isBuiltIn?.(previous) === true
        : remoteId !== '' && !kind.isUnsent(previous));
    this.entries.add(
      new SyncQueueEntry({
        entityType,
        entityId: id,
        operationType: isDeletion || remoteId !== '' ? operation : 'create',
        createdAt: this.needs.device.clock.now,
        remoteId,
        categoryId,
        previous: isKnown && previous ? JSON.stringify(kind.toPayload(previous)) : null,
        payload: isDeletion ? deletionPayload(kind, change) : null,
      }),
    );
  }

  /** What has to be sent when a later change of the same record comes. Null: nothing is left to send. */
  private merge(waiting: SyncQueueEntry | null, later: SyncQueueEntry): SyncQueueEntry | null {
    const isSending = this.loop.isSending(later.key);
    const { deletedPartsKey } = this.kinds.get(later.entityType) ?? {};
    const merged = waiting ? mergeEntries(waiting, later, { isSending, deletedPartsKey }) : later;
    return merged.isDeletion && !isSending && isUnknownToServer(merged) ? null : merged;
  }

  /** Brings the entries in step with the unsent marks in the stores. */
  private async followStores(): Promise<void> {
    for (const kind of this.kinds.values()) {
      if (kind.isLoaded) {
        await inTurns(kind.records(), record => this.queueUnsent(kind, record), 1_000);
      }
    }
    await inTurns(this.entries.all, ({ key }) => this.removeObsolete(key), 1_000);
  }

  /**
   * Queues a record that is marked as unsent and has no entry. The marks are right, since they are stored together with
   * the records.
   */
  private queueUnsent(kind: SyncedKind, listed: object): void {
    const record = kind.find(kind.idOf(listed));
    if (!record || !kind.isUnsent(record)) return;
    const waiting = this.entries.find(entryKey(kind.entityType, kind.idOf(record)));
    // The entry may name a calendar that the record has left, and that may be gone.
    const isAtHome = waiting?.categoryId === (kind.categoryIdOf?.(record) ?? '');
    if (!isAtHome || waiting.isDeletion !== isDeleted(kind, record)) this.queueRecord(kind, record, 'update');
  }

  /**
   * Removes an entry without an unsent record: the change has arrived and the app did not live to note that here, or
   * the record went with its calendar.
   */
  private removeObsolete(key: string): void {
    const entry = this.entries.find(key);
    if (!entry || entry.isDeletion) return;
    const kind = this.kinds.get(entry.entityType);
    if (!kind?.isLoaded) return;
    const record = kind.find(entry.entityId);
    if (!record || !kind.isUnsent(record)) this.entries.remove(key);
  }

  private queueRecord(kind: SyncedKind, record: object, operation: SyncOperationType): void {
    if (destinationOf(kind, kind.categoryIdOf?.(record)) === null) return;
    this.enqueueEntry({
      kind: kind.entityType,
      operation: isDeleted(kind, record) ? 'delete' : operation,
      id: kind.idOf(record),
      record,
      previous: null,
    });
  }

  /** Queues a record that was made anew while its deletion was sent. */
  private queueReturned(kind: SyncedKind, id: string): void {
    const record = kind.find(id);
    if (!record || isDeleted(kind, record) || !kind.isUnsent(record)) return;
    this.queueRecord(kind, record, 'create');
    this.processQueue();
  }
}

function isDeleted(kind: SyncedKind, record: object): boolean {
  return kind.isDeleted?.(record) === true;
}

/** What a deletion says beside the id. */
function deletionPayload(
  kind: SyncedKind,
  { record, deletedEventRemoteIds }: RecordChange,
): JsonObject | null {
  const owners = kind.ownersOf?.(record);
  const payload =
    kind.deletionPayload || owners
      ? { ...kind.deletionPayload?.(record), ...(owners && { [ownersKey]: owners }) }
      : null;
  const { deletedPartsKey } = kind;
  if (!deletedPartsKey) return payload;
  return { ...payload, remote_id: kind.remoteIdOf(record), [deletedPartsKey]: deletedEventRemoteIds ?? [] };
}

export const syncQueueManagerKey = new ServiceKey<SyncQueueManager>('syncQueueManager');
