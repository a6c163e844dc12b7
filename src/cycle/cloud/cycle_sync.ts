import { syncDataTypeCodes } from '../../app_state/enumerations.ts';
import { ServiceKey } from '../../app_state/services.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel, Clock } from '../../base/time/clock.ts';
import { CloudAccess, type CloudRun, StaleRunError } from '../../cloud/cloud_access.ts';
import { PullError } from '../../cloud/pull/pull_error.ts';
import { noNetworkMessage } from '../../cloud/result_codes.ts';
import { retryDelay } from '../../cloud/retry_delay.ts';
import type { UserManager } from '../../cloud/session/user_manager.ts';
import { isCloudSyncEnabledForDataType } from '../../cloud/sync_scopes.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import { cycleErrorMessage } from '../rules/cycle_values.ts';
import { guestAccount } from '../store/cycle_database.ts';
import type { CycleManager } from '../store/cycle_manager.ts';

interface SyncNeeds {
  readonly clock: Clock;
  readonly settings: AppSettings;
  readonly users: UserManager;
  readonly cycles: CycleManager;
}

const dataType = syncDataTypeCodes.cycle;
/**
 * How often new changes of another device are taken in before the run gives up: that device may be faster, but not for
 * ever.
 */
const mostPulls = 3;

/**
 * Keeps periods the same on all devices of an account. They have a run of their own: first all that is new is taken in, then
 * what is unsent goes. Nobody who changes records waits for it.
 */
export class CycleSync {
  /** Tells of the beginning and the end of each run. */
  readonly changes = new ChangeNotifier();
  private readonly access: CloudAccess;
  private running: Promise<void> | null = null;
  private isWantedAgain = false;
  /** Whether all that the cloud has is here, and the other way round. */
  private isInStep = false;
  private notice: string | null = null;
  /**
   * The keys of records that wait for the next run: the cloud refuses them, or has a version that cannot be read here.
   */
  private readonly waiting = new Set<string>();
  private failures = 0;
  private cancelRetry: Cancel | null = null;

  constructor(private readonly needs: SyncNeeds) {
    this.access = new CloudAccess(needs);
  }

  get isCycleCloudSyncAvailable(): boolean {
    const { settings, users } = this.needs;
    return users.hasUsableCloudSession && isCloudSyncEnabledForDataType(settings, dataType);
  }

  get isBusy(): boolean {
    return this.running !== null;
  }

  /** Tells the user what the last run could not do. */
  get problem(): string | null {
    const misses = this.notice !== noNetworkMessage || this.needs.cycles.unsentRows.length > 0;
    return this.isCycleCloudSyncAvailable && misses ? this.notice : null;
  }

  /**
   * Takes in what is new and sends what is unsent. Never fails: `problem` tells. Whoever calls meanwhile waits until
   * all is done once more.
   */
  syncCycleData(): Promise<void> {
    this.isWantedAgain = true;
    this.running ??= this.runUntilDone();
    return this.running;
  }

  /** Sends what may be unsent after a change. */
  recordsChanged(): void {
    if (!this.running && this.hasMore()) void this.syncCycleData();
  }

  /** Moves what was recorded before the sign-in to the account, as far as nothing of the account is in its place. */
  async mergeGuestRecords(accountKey: string): ReturnType<CycleManager['takeGuestRecords']> {
    const { cycles } = this.needs;
    const checkAccount = () => {
      const isSame = accountKey === cycles.accountKey && accountKey !== guestAccount;
      if (!isSame) throw new RefusedChangeError('账号已切换，请重新打开');
    };
    checkAccount();
    if (!this.isCycleCloudSyncAvailable) {
      throw new RefusedChangeError('请登录并开启生理周期云同步，检查账号已有记录后再合并');
    }
    await this.syncCycleData();
    checkAccount();
    if (!this.isInStep) {
      throw new RefusedChangeError('暂时无法核对云端记录，请联网后重试。登录前的记录仍保留在本机。');
    }
    return cycles.takeGuestRecords();
  }

  /** Ends all work when another window takes over. */
  stop(): void {
    this.access.stop();
    this.cancelRetry?.();
  }

  private async runUntilDone(): Promise<void> {
    this.cancelRetry?.();
    // This gives whoever has begun the run time to see it running.
    await null;
    this.changes.notify();
    let pulls = 0;
    while (this.isWantedAgain || (this.notice === null && this.hasMore())) {
      this.isWantedAgain = false;
      this.isInStep = false;
      const run = await this.begin();
      if (!run) {
        this.notice = null;
        // Somebody may have signed in meanwhile.
        if (this.isWantedAgain) continue;
        break;
      }
      try {
        const { CycleExchange } = await import('./cycle_exchange.ts');
        const { users, cycles } = this.needs;
        const exchange = new CycleExchange({ users, cycles, run, waiting: this.waiting });
        const { isDone, notice } = await exchange.pullAndPush();
        pulls = isDone ? 0 : pulls + 1;
        if (pulls === mostPulls) throw new PullError('另一台设备有更新，请再次同步', true);
        this.isWantedAgain ||= !isDone;
        this.isInStep = isDone && notice === null;
        this.notice = notice;
      } catch (error) {
        if (error instanceof StaleRunError || !run.isCurrent()) continue;
        this.notice = error instanceof PullError ? error.message : cycleErrorMessage(error);
        console.error('[PersonalRecords] sync', error instanceof PullError ? '' : error);
      }
    }
    this.running = null;
    if (this.notice === null) this.failures = 0;
    else this.retryLater();
    this.changes.notify();
  }

  /** Begins a run. Null when the user does not want it, nobody is signed in, or the records cannot be read. */
  private async begin(): Promise<CloudRun | null> {
    const { cycles, settings } = this.needs;
    const isLoaded = await cycles.whenLoaded().then(
      () => true,
      () => false,
    );
    const { cloud } = cycles.reminderSettings;
    if (cloud !== null && settings.cloudSyncModules.cycle === undefined) {
      settings.setSyncScopeEnabled('cycle', cloud);
    }
    return isLoaded && this.isCycleCloudSyncAvailable ? this.access.begin() : null;
  }

  private hasMore(): boolean {
    const { unsentRows } = this.needs.cycles;
    return this.isCycleCloudSyncAvailable && unsentRows.some(({ entityKey }) => !this.waiting.has(entityKey));
  }

  private retryLater(): void {
    const { clock } = this.needs;
    this.cancelRetry = clock.after(retryDelay(this.failures++), () => void this.syncCycleData());
  }
}

/** Provided only when the app has the address of a service. */
export const cycleSyncKey = new ServiceKey<CycleSync>('cycleSync');
