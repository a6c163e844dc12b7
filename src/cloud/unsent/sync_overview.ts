import type { SyncEntityType } from '../../app_state/enumerations.ts';
import { ServiceKey } from '../../app_state/services.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { Listenable } from '../../base/change/change_notifier.ts';
import type { Cancel, Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import type { CloudEngine } from '../cloud_engine.ts';
import type { SyncTriggers } from '../live/sync_triggers.ts';
import { PullError } from '../pull/pull_error.ts';
import { previousOf } from '../queue/cloud_waiting.ts';
import type { SyncQueueDatabase } from '../queue/sync_queue_database.ts';
import type { SyncQueueEntry } from '../queue/sync_queue_entry.ts';
import type { SyncQueueManager } from '../queue/sync_queue_manager.ts';
import { isNoAnswerMessage } from '../result_codes.ts';
import type { UserManager } from '../session/user_manager.ts';
import { anySyncScopeEnabled } from '../sync_scopes.ts';
import type { SyncedKind } from '../synced_kind.ts';
import { type ChangeState, overallStatus, type SyncStatusGlobal } from './overall_status.ts';
import { WaitingChanges } from './waiting_changes.ts';

/** A sync of its own, past the queue and the engine. */
interface OtherSync {
  readonly changes: Listenable;
  readonly isBusy: boolean;
  /** What the user has to know of it. */
  readonly problem?: string | null;
  /** Brings all up to date, when the user asks for it. */
  refresh?(): Promise<unknown>;
}

interface OverviewNeeds {
  readonly clock: Clock;
  readonly settings: Pick<AppSettings, 'syncScopeRevision' | 'enableCloudSync' | 'isSyncScopeEnabled'>;
  readonly users: UserManager;
  readonly queue: Pick<
    SyncQueueManager,
    | 'revision'
    | 'isLoaded'
    | 'lastSaveError'
    | 'waiting'
    | 'kindOf'
    | 'isEntryPausedByScope'
    | 'isSending'
    | 'isDue'
    | 'retryFailedTasks'
    | 'takeBack'
  > & { readonly database: Pick<SyncQueueDatabase, 'unreadableEntriesMessage'> };
  readonly engine: Pick<
    CloudEngine,
    | 'changes'
    | 'isPulling'
    | 'pullNotice'
    | 'pullProgress'
    | 'lastPullAt'
    | 'kindOf'
    | 'kindsWithin'
    | 'forgetPositions'
    | 'fetchAgain'
  >;
  /** Null in the examples: nothing of them is sent. */
  readonly triggers: Pick<SyncTriggers, 'syncAll'> | null;
}

/** For so long after a pull there is nothing new to ask for. */
const shortestPause = 15_000;
/**
 * The longest that it takes to delete a list with thousands of todos. What was deleted long before is no part of it.
 */
const longestDeletion = 60_000;
/**
 * Without an answer for so long, something may be missed. It is more than a night and the way to work without a
 * network.
 */
const longestSilence = 12 * 60 * 60 * 1000;

/** Tells what waits to be sent and how it stands with the sync as a whole, and does what the user can do about both. */
export class SyncOverview implements Listenable {
  /** Both are filled by the folders that run them. */
  periods: OtherSync | null = null;
  accounts: OtherSync | null = null;
  readonly changes: WaitingChanges;

  constructor(private readonly needs: OverviewNeeds) {
    this.changes = new WaitingChanges(needs.queue);
  }

  listen(listener: () => void): Cancel {
    const { queue, engine, users, settings } = this.needs;
    const sources = [
      queue.revision,
      engine.changes,
      engine.pullProgress,
      users.sessionChangeCount,
      users.api.uploads.ofOthers,
      settings.syncScopeRevision,
      ...[this.periods, this.accounts].flatMap(other => other?.changes ?? []),
    ];
    const cancels = sources.map(source => source.listen(listener));
    return () => {
      for (const cancel of cancels) cancel();
    };
  }

  get status(): SyncStatusGlobal {
    const { settings, users, queue, engine, triggers } = this.needs;
    return overallStatus({
      isPaused: !settings.enableCloudSync || !anySyncScopeEnabled(settings),
      havePeriodsFailed: this.periodsProblem !== null,
      arePeriodsBusy: this.periods?.isBusy === true,
      isSessionExpired: users.isSessionExpired,
      isQueueDamaged: queue.lastSaveError !== null || queue.database.unreadableEntriesMessage !== null,
      isPulling: engine.isPulling || (triggers !== null && !queue.isLoaded) || this.othersUnsent > 0,
      lacksRows: this.pullNotice !== null,
      areAccountsBusy: this.accounts?.isBusy === true,
      changes: this.states(),
    });
  }

  /** What waits and will be sent: without what is switched off, and what has no sender in this version. */
  get entries(): readonly SyncQueueEntry[] {
    const { queue } = this.needs;
    return queue.waiting.filter(entry => !queue.isEntryPausedByScope(entry));
  }

  get periodsProblem(): string | null {
    const { problem } = this.periods ?? {};
    return problem ? `生理周期：${problem}` : null;
  }

  /** What needs the user's attention beside single changes. */
  get syncStatusDetail(): string | null {
    const { queue } = this.needs;
    const { unreadableEntriesMessage } = queue.database;
    return queue.lastSaveError ?? unreadableEntriesMessage ?? this.pullNotice ?? this.periodsProblem;
  }

  /** What is being fetched at the moment. */
  get pullProgress(): string | null {
    return this.needs.engine.pullProgress.value;
  }

  /** How much other devices have yet to send, as far as anybody knows. */
  get othersUnsent(): number {
    return this.needs.users.api.uploads.ofOthers.value;
  }

  get lastPullAt(): DateTime | null {
    return this.needs.engine.lastPullAt;
  }

  isSending(entry: SyncQueueEntry): boolean {
    return this.needs.queue.isSending(entry);
  }

  retryAll(): void {
    this.needs.queue.retryFailedTasks();
  }

  retry(entry: SyncQueueEntry): void {
    console.info(`单条重试: ${entry.entityType} ${entry.entityId}`);
    this.needs.queue.retryFailedTasks(entry);
  }

  /**
   * Gives up a change, so that nobody hears of it. One for the cloud stays on this device; what was deleted comes back.
   */
  async remove({ key, operationType }: SyncQueueEntry): Promise<void> {
    const { queue } = this.needs;
    const entry = queue.waiting.find(waiting => waiting.key === key);
    const kind = entry && queue.kindOf(entry.entityType);
    // Something else may have become of the change while the user was asked.
    if (!kind || entry.operationType !== operationType || queue.isSending(entry)) return;
    if (this.changes.isOutside(entry)) await this.changes.giveUpOutside(entry);
    else if (entry.isDeletion) await this.takeDeletionBack(entry, kind);
    else if (!this.isNeeded(entry)) await this.keepHere(entry, kind);
  }

  /** Syncs when the user asks for it. False: that cannot be done, or was done just now. Fails when not all has come. */
  async requestManualSync(): Promise<boolean> {
    const { clock, settings, engine, triggers } = this.needs;
    if (!triggers || !settings.enableCloudSync) return false;
    const since = clock.instant - (engine.lastPullAt?.instant ?? 0);
    const isInStep = this.entries.length === 0 && this.syncStatusDetail === null;
    if (isInStep && since >= 0 && since < shortestPause) return false;
    for (const other of [this.periods, this.accounts]) {
      other?.refresh?.().catch(error => console.error('[SyncOverview]', error));
    }
    await triggers.syncAll();
    if (engine.pullNotice !== null) throw new PullError(engine.pullNotice, true);
    return true;
  }

  /** Whether something that lies in the record cannot be sent without it. */
  isNeeded({ key, entityType, isDeletion, remoteId }: SyncQueueEntry): boolean {
    const { queue, engine } = this.needs;
    if (isDeletion || remoteId !== '') return false;
    if (engine.kindsWithin(entityType).length > 0) return true;
    return queue.waiting.some(other => {
      const kind = queue.kindOf(other.entityType);
      const record = other.isDeletion ? null : kind?.find(other.entityId);
      return record && kind?.ownersOf?.(record).includes(key);
    });
  }

  private async keepHere(entry: SyncQueueEntry, kind: SyncedKind): Promise<void> {
    const record = kind.find(entry.entityId);
    if (record) await kind.acknowledge(record, record);
    await this.needs.queue.takeBack(entry);
  }

  private async takeDeletionBack(entry: SyncQueueEntry, kind: SyncedKind): Promise<void> {
    const { queue, engine } = this.needs;
    const { entityType } = entry;
    const parts = this.deletedWith(entry, kind.deletedPartsKey);
    const lost = new Set([entityType, ...parts.map(part => part.entityType)]);
    if (kind.deletedPartsKey) for (const type of engine.kindsWithin(entityType)) lost.add(type);
    // This comes first, so that all is back also when the app ends now.
    await engine.forgetPositions([...lost]);
    const kept = kind.find(entry.entityId);
    if (kept) await kind.acknowledge(kept, kept);
    const all = [entry, ...parts];
    const areBack = await Promise.all(all.map(one => queue.takeBack(one)));
    if (!areBack.includes(true)) return;
    for (const type of lost) {
      const back = all.filter((one, place) => areBack[place] && one.entityType === type);
      await this.putBack(type, back);
    }
    // The records may have changed there since.
    await engine.fetchAgain([...lost]);
  }

  /** The deletions that nobody has heard of and that the user has made together with this one. */
  private deletedWith(owner: SyncQueueEntry, partsKey = ''): readonly SyncQueueEntry[] {
    const { queue } = this.needs;
    const remoteIds = owner.payload?.[partsKey];
    const isNamed = ({ remoteId }: SyncQueueEntry) =>
      Array.isArray(remoteIds) && remoteIds.includes(remoteId);
    const isOfThatMoment = ({ createdAt }: SyncQueueEntry) =>
      Math.abs(owner.createdAt.instant - createdAt.instant) < longestDeletion;
    return queue.waiting.filter(
      entry => entry.isDeletion && (isNamed(entry) || (entry.isPartOf(owner) && isOfThatMoment(entry))),
    );
  }

  private async putBack(entityType: SyncEntityType, entries: readonly SyncQueueEntry[]): Promise<void> {
    const { queue, engine } = this.needs;
    const kind = queue.kindOf(entityType);
    if (!kind || entries.length === 0) return;
    await engine.kindOf(entityType)?.change(edit => {
      for (const entry of entries) {
        const previous = previousOf(kind, entry);
        if (previous) edit.put(previous, kind.find(entry.entityId), false);
      }
    });
  }

  /**
   * Why not all has come, if that matters: whoever has no network for a while misses nothing, once all has come. After
   * longer nobody can tell.
   */
  private get pullNotice(): string | null {
    const { clock, engine } = this.needs;
    const { lastPullAt, pullNotice } = engine;
    if (lastPullAt === null || !isNoAnswerMessage(pullNotice)) return pullNotice;
    if (clock.instant - lastPullAt.instant < longestSilence) return null;
    return `最近同步 ${monthDayText(lastPullAt)}，此后没有收到新内容：没有网络，或云服务没有应答`;
  }

  private *states(): Generator<ChangeState> {
    const { queue } = this.needs;
    for (const entry of queue.waiting) {
      if (!queue.isEntryPausedByScope(entry)) yield this.stateOf(entry);
    }
  }

  private stateOf(entry: SyncQueueEntry): ChangeState {
    const { clock, queue } = this.needs;
    if (queue.isSending(entry)) return 'sending';
    if (entry.errorMessage) return 'failed';
    const kind = queue.kindOf(entry.entityType);
    const record = entry.isDeletion ? null : kind?.find(entry.entityId);
    if (record && kind?.isWaitingForParent?.(record)) return 'blocked';
    if (queue.isDue(entry)) return 'due';
    return entry.nextRetryTime && entry.nextRetryTime.instant > clock.instant ? 'waiting' : 'blocked';
  }
}

/** There only when the app has a service. */
export const syncOverviewKey = new ServiceKey<SyncOverview>('syncOverview');
