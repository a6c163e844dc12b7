import type { DataNotices } from '../app_state/data_notices.ts';
import { SyncEntityType, syncDataTypeCodes } from '../app_state/enumerations.ts';
import { ServiceKey } from '../app_state/services.ts';
import type { AppSettings } from '../app_state/settings/app_settings.ts';
import { ChangeNotifier, ValueNotifier } from '../base/change/change_notifier.ts';
import type { Cancel, Clock } from '../base/time/clock.ts';
import { DateTime } from '../base/time/date_time.ts';
import { deviceTimeZone } from '../base/time/device_zone.ts';
import type { Databases } from '../platform/sqlite.ts';
import { CloudAccess, type CloudRun, StaleRunError } from './cloud_access.ts';
import type { CloudKind } from './cloud_kind.ts';
import { PullError } from './pull/pull_error.ts';
import type { PulledKind } from './pull/pull_run.ts';
import type { SyncQueueManager } from './queue/sync_queue_manager.ts';
import { retryDelay } from './retry_delay.ts';
import type { UserManager } from './session/user_manager.ts';
import { isCloudSyncEnabledForDataType } from './sync_scopes.ts';

interface EngineNeeds {
  readonly clock: Clock;
  readonly settings: Pick<AppSettings, 'syncScopeRevision' | 'enableCloudSync' | 'isSyncScopeEnabled'>;
  readonly queue: SyncQueueManager;
  readonly databases: Pick<Databases, 'unread' | 'repairs'>;
  /** Whether the file of a store is missing, as on a new device. */
  readonly hasLostFiles: Promise<boolean>;
  readonly notices: Pick<DataNotices, 'tell'>;
  /** Null: the app has no service, and nothing is sent or fetched. */
  readonly users: UserManager | null;
}

const interruptedKey = 'interrupted_cloud_pull_started_at_ms';
const secondsOfDay = 86_400;
/** How long a sign-out waits for a service that says nothing. */
const longestCheck = 5_000;
const lastPullKeyOf = ({ userId }: CloudRun) => `last_cloud_pull_at_ms:${userId}`;

/**
 * Brings changes to the cloud and back. It knows no store: kinds join with `addKind`. While a pull is under way nothing is
 * sent, and a pull begins once what is being sent has been answered. Nobody else waits for anybody.
 */
export class CloudEngine {
  /** Tells of the beginning and the end of each pull. */
  readonly changes = new ChangeNotifier();
  /** Tells that the service was put back to an earlier state, and lacks what it has been told since. */
  readonly losses = new ChangeNotifier();
  /** What a pull is doing, for the user. Null: there is none. */
  readonly pullProgress = new ValueNotifier<string | null>(null);
  /** Why the last pull has not brought everything. For the user. */
  pullNotice: string | null = null;
  lastPullSucceeded = false;
  /** When a pull has last brought everything, also before this start of the app. */
  lastPullAt: DateTime | null = null;

  private readonly kinds = new Map<SyncEntityType, CloudKind>();
  private readonly access: CloudAccess;
  private isStarted = false;
  private pull: Promise<void> | null = null;
  private retryAttempt = 0;
  private cancelRetry: Cancel | null = null;
  /** Whether the next pull also brings back what may have got lost here. */
  private isRefilling = false;
  /** Whether the service was put back to an earlier state, and still lacks what this device has seen. */
  private isServiceBehind = false;

  constructor(private readonly needs: EngineNeeds) {
    const { queue, users, databases } = needs;
    this.access = new CloudAccess(needs);
    if (!users) return;
    const refill = () => void this.refillMended().catch(error => console.error('[CloudEngine]', error));
    databases.repairs.listen(refill);
    if (databases.repairs.value.length > 0) refill();
    users.sessionChangeCount.listen(() => {
      if (!users.currentUser) this.forgetPulls();
      queue.processQueue();
    });
  }

  /** Lets the queue send to the cloud. */
  async addSender(): Promise<void> {
    const { queue, users } = this.needs;
    if (!users) return;
    const { CloudSender } = await import('./push/cloud_sender.ts');
    const sender = new CloudSender({
      ...this.needs,
      users,
      access: this.access,
      kinds: this.kinds,
      // Rows that an earlier start has left are applied before anything is sent.
      isPulling: () => !this.isStarted || this.isPulling,
      pull: () => void this.pullAll(),
    });
    queue.addSender('cloud', sender);
  }

  addKind<Item extends object>(kind: CloudKind<Item>): void {
    this.kinds.set(kind.entityType, kind);
  }

  /** How records of this kind are sent and read. */
  kindOf(entityType: SyncEntityType): CloudKind | null {
    return this.kinds.get(entityType) ?? null;
  }

  /** The kinds whose records belong to records of this kind. */
  kindsWithin(entityType: SyncEntityType): readonly SyncEntityType[] {
    return [...this.kinds.values()].flatMap(kind =>
      kind.after?.includes(entityType) ? kind.entityType : [],
    );
  }

  get isPulling(): boolean {
    return this.pull !== null;
  }

  /** Called once all stores are loaded. Goes on with a pull that was cut off. */
  async start(): Promise<void> {
    await this.refillLost().catch(error => console.error('[CloudEngine]', error));
    const isCutOff = await this.wasCutOff().catch(() => true);
    this.isStarted = true;
    if (isCutOff) void this.pullAll();
    else this.needs.queue.processQueue();
  }

  /**
   * Takes in what has changed in the cloud. Never fails: `lastPullSucceeded` and `pullNotice` tell what has become of it.
   * Whoever calls during a pull waits for that one, which may have asked already.
   */
  pullAll(): Promise<void> {
    if (!this.isStarted || !this.access.isOpen()) return Promise.resolve();
    this.pull ??= this.pullUntilCurrent().finally(() => {
      this.pull = null;
      this.pullProgress.value = null;
      this.changes.notify();
      this.needs.queue.processQueue();
    });
    return this.pull;
  }

  /**
   * Gives the service what it lacks, before an account leaves this device: after the service was put back, the last
   * copy of something may be here. True when the service has everything again, as far as anybody knows.
   */
  async giveBack(): Promise<boolean> {
    const { clock, users } = this.needs;
    const pull = this.pullAll();
    await Promise.race([pull, new Promise<void>(resolve => clock.after(longestCheck, resolve))]);
    if (this.isServiceBehind) await pull;
    return !this.isServiceBehind && !users?.isSessionExpired;
  }

  /** Makes the next pull bring all records of these kinds, also those that were here before. */
  async forgetPositions(types: readonly SyncEntityType[]): Promise<void> {
    const codes = types.map(type => syncDataTypeCodes[type]);
    const { askForWholeLists } = await import('./pull/kept_rows.ts');
    await askForWholeLists(this.needs.queue.database.database, codes);
  }

  /** Fetches all records of these kinds, when something that was deleted here is wanted back. */
  async fetchAgain(types: readonly SyncEntityType[]): Promise<void> {
    await this.forgetPositions(types);
    while (this.pull) {
      // A pull under way notes how far it has come, and so undoes this.
      await this.pull;
      await this.forgetPositions(types);
    }
    await this.pullAll();
  }

  /**
   * Fetches everything again after a damaged file was mended, since not all of it could be saved. This is done at once:
   * the next start knows nothing of the damage.
   */
  private async refillMended(): Promise<void> {
    const { clock, databases, queue } = this.needs;
    const types = [...SyncEntityType.values];
    for (const { keptAs } of databases.repairs.value) {
      const key = `refilled_after:${keptAs}`;
      // Each window hears of all repairs since the app was started.
      if ((await queue.database.readMeta(key)) !== null) continue;
      await this.forgetPositions(types);
      this.isRefilling = true;
      await queue.database.writeMeta(key, clock.instant);
      if (this.isStarted) await this.fetchAgain(types);
    }
  }

  /** Makes the next pull bring all that the service has when files are missing here. */
  private async refillLost(): Promise<void> {
    if (!(await this.needs.hasLostFiles)) return;
    await this.forgetPositions([...SyncEntityType.values]);
    this.isRefilling = true;
  }

  /** Stops fetching, as when another window takes over. */
  stop(): void {
    this.access.stop();
    this.cancelRetry?.();
  }

  /** Forgets how the pulls of the former account went. */
  private forgetPulls(): void {
    this.cancelRetry?.();
    this.pullNotice = null;
    this.lastPullSucceeded = false;
    this.lastPullAt = null;
    this.isServiceBehind = false;
    this.retryAttempt = 0;
    this.changes.notify();
  }

  private async wasCutOff(): Promise<boolean> {
    const { database } = this.needs.queue;
    const run = this.access.begin();
    if (!run) return false;
    const lastAt = await database.readMeta(lastPullKeyOf(run));
    if (lastAt !== null) this.lastPullAt = DateTime.inZone(lastAt, deviceTimeZone()).asWall();
    const startedAt = await database.readMeta(interruptedKey);
    if (startedAt === null) {
      const { KeptRows } = await import('./pull/kept_rows.ts');
      return new KeptRows(database.database, run).hasSome();
    }
    console.info(
      `[SyncRecovery] 检测到上次云端拉取中断 startedAt=${startedAt}，将在后台定时器就绪后立即补同步`,
    );
    return true;
  }

  /** Pulls, and once more where settings or user have changed meanwhile. */
  private async pullUntilCurrent(): Promise<void> {
    this.cancelRetry?.();
    // By then `pullAll` has noted the pull, and whoever listens sees it running.
    await null;
    this.changes.notify();
    for (let run = this.access.begin(); run; run = run.isCurrent() ? null : this.access.begin()) {
      await this.pullOnce(run);
    }
  }

  private async pullOnce(run: CloudRun): Promise<void> {
    const { clock, queue, users } = this.needs;
    if (!users) return;
    let notice: string | null = null;
    let mayRetry = true;
    try {
      await queue.whenLoaded();
      await queue.whenQuiet();
      if (!run.isCurrent()) return;
      await queue.database.writeMeta(interruptedKey, clock.instant);
      const showProgress = (text: string) => {
        this.pullProgress.value = text;
      };
      const { PullRun } = await import('./pull/pull_run.ts');
      const isUnreadable = this.needs.databases.unread.idsByPlace.size > 0;
      const kinds = await this.kindsToPull(run);
      const tellOfLoss = () => {
        this.isServiceBehind = true;
        this.losses.notify();
      };
      const pull = new PullRun({ users, queue, run, kinds, isUnreadable, showProgress, tellOfLoss });
      await pull.run();
      this.isServiceBehind = false;
      notice = [...pull.notices].join('；') || null;
      if (this.isRefilling && pull.returned > 0) {
        this.needs.notices.tell('returned', `本机缺少的 ${pull.returned} 条内容已从云端找回`);
      }
      this.isRefilling &&= notice !== null;
    } catch (error) {
      if (error instanceof StaleRunError || !run.isCurrent()) return;
      mayRetry = !(error instanceof PullError) || error.mayPass;
      notice = error instanceof PullError ? error.message : `同步数据处理失败，请稍后重试：${error}`;
      console.error('云同步拉取处理失败，未确认本轮成功：', error);
    }
    await queue.database.deleteMeta(interruptedKey).catch(error => console.error('[Pull]', error));
    if (!run.isCurrent()) return;
    this.pullNotice = notice;
    this.lastPullSucceeded = notice === null;
    if (notice === null) {
      this.lastPullAt = clock.now;
      await queue.database
        .writeMeta(lastPullKeyOf(run), clock.instant)
        .catch(error => console.error('[Pull]', error));
      this.retryAttempt = 0;
    } else if (mayRetry) {
      this.cancelRetry = clock.after(retryDelay(this.retryAttempt++), () => void this.pullAll());
    }
  }

  /** The kinds to ask for. What others belong to comes before them. */
  private async kindsToPull({ userId }: CloudRun): Promise<readonly PulledKind[]> {
    const { clock, queue, settings } = this.needs;
    const ordered = new Set<CloudKind>();
    const seen = new Set<CloudKind>();
    const add = (kind: CloudKind | undefined) => {
      if (!kind || seen.has(kind)) return;
      seen.add(kind);
      for (const type of kind.after ?? []) add(this.kinds.get(type));
      ordered.add(kind);
    };
    for (const kind of this.kinds.values()) add(kind);
    const pulled: PulledKind[] = [];
    for (const cloud of ordered) {
      const code = syncDataTypeCodes[cloud.entityType];
      const synced = queue.kindOf(cloud.entityType);
      if (!synced?.isLoaded || !isCloudSyncEnabledForDataType(settings, code)) continue;
      const lease = `cloud_catalog_retry:${userId}:${code}`;
      const lacksSome = cloud.lacksSome?.() === true;
      const isWhole = lacksSome && (await queue.database.tryAcquireLease(lease, secondsOfDay, clock.instant));
      pulled.push({ cloud, synced, isWhole });
    }
    return pulled;
  }
}

export const cloudEngineKey = new ServiceKey<CloudEngine>('cloudEngine');
