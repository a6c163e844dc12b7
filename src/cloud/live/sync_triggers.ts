import { syncDataTypeCodes } from '../../app_state/enumerations.ts';
import { ServiceKey } from '../../app_state/services.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel, Clock } from '../../base/time/clock.ts';
import { CloudAccess, type CloudRun } from '../cloud_access.ts';
import type { CloudEngine } from '../cloud_engine.ts';
import type { SyncQueueManager } from '../queue/sync_queue_manager.ts';
import type { UserManager } from '../session/user_manager.ts';
import { anySyncScopeEnabled, isCloudSyncEnabledForDataType } from '../sync_scopes.ts';
import { ServerPushClient } from './server_push_client.ts';
import type { SseSyncEvent } from './sync_notices.ts';

interface TriggerNeeds {
  readonly clock: Clock;
  readonly settings: Pick<AppSettings, 'syncScopeRevision' | 'enableCloudSync' | 'isSyncScopeEnabled'>;
  readonly users: UserManager;
  readonly queue: Pick<
    SyncQueueManager,
    'waiting' | 'persistAndProcess' | 'retryDelayedTasks' | 'retryFailedTasks'
  >;
  readonly engine: Pick<CloudEngine, 'changes' | 'isPulling' | 'lastPullSucceeded' | 'pullAll'>;
}

const minute = 60_000;
const interval = 15 * minute;
/** After so long an absence there is a pull. A shorter one misses little: the service tells of changes. */
const longAbsence = 5 * minute;
/** The least time between two pulls for notices. */
const shortestPause = 2_000;

/** Begins the sync by itself, as long as somebody is signed in and wants it. */
export class SyncTriggers {
  /** Tells that periods have changed elsewhere: they are synced by a run of their own. */
  readonly periodNotices = new ChangeNotifier();
  private readonly access: CloudAccess;
  private readonly push: ServerPushClient;
  private readonly listening: Cancel[] = [];
  /** Null when there is nobody to sync for. */
  private run: CloudRun | null = null;
  private pulledAt = Number.NEGATIVE_INFINITY;
  /** Whether a notice has come since the last pull began. */
  private isBehind = false;
  private cancelPause: Cancel | null = null;
  private cancelTick: Cancel | null = null;

  constructor(private readonly needs: TriggerNeeds) {
    this.access = new CloudAccess(needs);
    this.push = new ServerPushClient({ ...needs, tell: event => this.onServerPushEvent(event) });
  }

  start(): void {
    const { engine, settings, users } = this.needs;
    this.listening.push(
      users.sessionChangeCount.listen(() => this.followAccess()),
      settings.syncScopeRevision.listen(() => this.followAccess()),
      engine.changes.listen(() => this.followPull()),
      users.api.silences.listen(() => this.push.doubt()),
    );
    this.followAccess();
    this.tick();
  }

  hidden(): void {
    this.push.isWatched = false;
  }

  /** Called when somebody looks again, or the machine has slept. */
  back(): void {
    this.push.isWatched = true;
    if (!this.run) return;
    this.push.ensureConnected();
    if (this.isDue(longAbsence)) void this.needs.engine.pullAll();
  }

  /**
   * Connects anew, since the machine has a network again: the line may have ended without a word. Once it is open, all
   * that has failed is sent.
   */
  online(): void {
    if (!this.run) return;
    this.push.disconnect();
    this.push.ensureConnected();
  }

  /** Syncs when the user asks for it. Resolves when all is tried, also what had failed for good. */
  async syncAll(): Promise<void> {
    const { engine, queue, users } = this.needs;
    // The service may not have said yet whose session it is.
    if (!this.run) await users.refreshUserInfo();
    if (!this.run) return;
    this.push.ensureConnected();
    queue.retryFailedTasks();
    await Promise.all([users.refreshUserInfo({ silent: true }), engine.pullAll()]);
  }

  /** Ends all this, as when another window takes over. */
  stop(): void {
    for (const cancel of this.listening) cancel();
    this.run = null;
    this.push.disconnect();
    this.cancelPause?.();
    this.cancelTick?.();
  }

  /** Begins or ends the sync, after a change of user or settings. */
  private followAccess(): void {
    const former = this.run;
    if (former?.isCurrent()) return;
    this.run = anySyncScopeEnabled(this.needs.settings) ? this.access.begin() : null;
    if (this.run?.userId !== former?.userId) this.push.disconnect();
    if (!this.run) return;
    this.push.ensureConnected();
    void this.needs.engine.pullAll();
  }

  private followPull(): void {
    const { clock, engine } = this.needs;
    if (engine.isPulling) {
      this.isBehind = false;
      return;
    }
    this.pulledAt = clock.instant;
    this.pullIfBehind();
  }

  private onServerPushEvent({ action, dataType }: SseSyncEvent): void {
    if (action === 'connected') void this.catchUp();
    if (action !== 'sync_notify') return;
    if (dataType === syncDataTypeCodes.cycle) this.periodNotices.notify();
    else if (dataType === null || isCloudSyncEnabledForDataType(this.needs.settings, dataType)) {
      this.isBehind = true;
      this.pullIfBehind();
    }
  }

  /** Tries again what has failed, now that the service can be reached. */
  private async catchUp(): Promise<void> {
    const { engine, queue } = this.needs;
    if (engine.isPulling || !engine.lastPullSucceeded) await engine.pullAll();
    queue.retryDelayedTasks();
  }

  /** Pulls if a notice has come since the last pull began: that one may have read the kind before it changed. */
  private pullIfBehind(): void {
    const { clock, engine } = this.needs;
    if (!this.isBehind || engine.isPulling) return;
    this.cancelPause?.();
    const pause = this.pulledAt + shortestPause - clock.instant;
    if (this.isDue(shortestPause)) void engine.pullAll();
    else this.cancelPause = clock.after(pause, () => this.pullIfBehind());
  }

  /**
   * Pulls when it is time. The clock decides, since timers stand still while the machine sleeps, and are slow in a
   * hidden window.
   */
  private tick(): void {
    const { clock, engine, queue } = this.needs;
    this.cancelTick = clock.after(minute, () => this.tick());
    if (this.run && this.isDue(interval)) void engine.pullAll();
    // A disk that was full may have room again.
    if (queue.waiting.length > 0) {
      queue.persistAndProcess().catch(error => console.error('同步队列保存/处理失败: ', error));
    }
  }

  private isDue(pause: number): boolean {
    // Somebody may have set the clock back.
    return Math.abs(this.needs.clock.instant - this.pulledAt) >= pause;
  }
}

export const syncTriggersKey = new ServiceKey<SyncTriggers>('syncTriggers');
