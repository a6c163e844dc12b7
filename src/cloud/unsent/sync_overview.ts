import { ServiceKey } from '../../app_state/services.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { Listenable } from '../../base/change/change_notifier.ts';
import type { Cancel, Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { CloudEngine } from '../cloud_engine.ts';
import type { SyncTriggers } from '../live/sync_triggers.ts';
import { PullError } from '../pull/pull_error.ts';
import { previousOf } from '../queue/cloud_waiting.ts';
import { destinationOf } from '../queue/queue_loop.ts';
import type { SyncQueueDatabase } from '../queue/sync_queue_database.ts';
import type { SyncQueueEntry } from '../queue/sync_queue_entry.ts';
import type { SyncQueueManager } from '../queue/sync_queue_manager.ts';
import { noNetworkMessage } from '../result_codes.ts';
import type { UserManager } from '../session/user_manager.ts';
import { anySyncScopeEnabled } from '../sync_scopes.ts';
import type { SyncedKind } from '../synced_kind.ts';
import { type ChangeState, overallStatus, type SyncStatusGlobal } from './overall_status.ts';

/** What is kept in step past the queue and the engine. */
interface OtherSync {
  readonly changes: Listenable;
  readonly isBusy: boolean;
  /** What the user has to know of it. */
  readonly problem?: string | null;
  /** The user wants it up to date. */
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

/** So long after a pull there is nothing new to ask for. */
const shortestPause = 15_000;

/** What waits to be sent, how it stands with the sync as a whole, and what the user can do about both. */
export class SyncOverview implements Listenable {
  /** Filled by whoever runs them. */
  periods: OtherSync | null = null;
  accounts: OtherSync | null = null;

  constructor(private readonly needs: OverviewNeeds) {}

  listen(listener: () => void): Cancel {
    const { queue, engine, users, settings } = this.needs;
    const sources = [
      queue.revision,
      engine.changes,
      engine.pullProgress,
      users.sessionChangeCount,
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
      isPulling: engine.isPulling || (triggers !== null && !queue.isLoaded),
      lacksRows: this.pullNotice !== null,
      areAccountsBusy: this.accounts?.isBusy === true,
      changes: this.states(),
    });
  }

  /** Without what is switched off, and what only a newer version can send. */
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

  get lastPullAt(): DateTime | null {
    return this.needs.engine.lastPullAt;
  }

  isSending(entry: SyncQueueEntry): boolean {
    return this.needs.queue.isSending(entry);
  }

  /** The record as it is now, or as its server still has it. */
  recordOf(entry: SyncQueueEntry): { readonly title: string; readonly place: readonly string[] } {
    const kind = this.needs.queue.kindOf(entry.entityType);
    const present = entry.isDeletion ? null : kind?.find(entry.entityId);
    const record = present ?? (kind && previousOf(kind, entry));
    if (!kind || !record) return { title: '', place: [] };
    return { title: kind.titleOf(record), place: (present && kind.placeOf?.(record)) ?? [] };
  }

  retryAll(): void {
    this.needs.queue.retryFailedTasks();
  }

  retry(entry: SyncQueueEntry): void {
    console.info(`单条重试: ${entry.entityType} ${entry.entityId}`);
    this.needs.queue.retryFailedTasks(entry);
  }

  /** Nobody hears of the change: it stays on this device. What was deleted comes back. */
  async remove({ key, operationType }: SyncQueueEntry): Promise<void> {
    const { queue } = this.needs;
    const entry = queue.waiting.find(waiting => waiting.key === key);
    const kind = entry && queue.kindOf(entry.entityType);
    // Something else may have become of it while the user was asked.
    if (!kind || entry.operationType !== operationType || queue.isSending(entry)) return;
    if (entry.isDeletion) await this.takeDeletionBack(entry, kind);
    else await this.keepHere(entry, kind);
  }

  /** When the user asks for it. False: it cannot be done, or was done just now. Fails when not all has come. */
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

  private async keepHere(entry: SyncQueueEntry, kind: SyncedKind): Promise<void> {
    const { queue, engine } = this.needs;
    const record = kind.find(entry.entityId);
    // What others belong to is needed sooner or later: it stays marked, and the next start queues it again.
    const holdsOthers = engine.kindsWithin(entry.entityType).length > 0;
    const isNeeded = record && holdsOthers && kind.remoteIdOf(record) === '';
    if (record && !isNeeded) await kind.acknowledge(record, record);
    await queue.takeBack(entry);
  }

  private async takeDeletionBack(entry: SyncQueueEntry, kind: SyncedKind): Promise<void> {
    const { queue, engine } = this.needs;
    const { entityType, entityId, categoryId } = entry;
    const previous = previousOf(kind, entry);
    if (destinationOf(kind, categoryId) !== 'cloud') {
      if ((await queue.takeBack(entry)) && previous) await kind.putBack?.(previous);
      return;
    }
    const lost = [entityType, ...(kind.deletedPartsKey ? engine.kindsWithin(entityType) : [])];
    // First, so that all of it comes back also when the app ends now.
    await engine.forgetPositions(lost);
    const kept = kind.find(entityId);
    if (kept) await kind.acknowledge(kept, kept);
    if (!(await queue.takeBack(entry))) return;
    if (previous)
      await engine.kindOf(entityType)?.change(edit => edit.put(previous, kind.find(entityId), false));
    // It may have changed there since.
    await engine.fetchAgain(lost);
  }

  private get pullNotice(): string | null {
    const { pullNotice } = this.needs.engine;
    return pullNotice === noNetworkMessage ? null : pullNotice;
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

/** Only where the app has a service. */
export const syncOverviewKey = new ServiceKey<SyncOverview>('syncOverview');
