import { syncDataTypeCodes } from '../../app_state/enumerations.ts';
import { ServiceKey } from '../../app_state/services.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel, Clock } from '../../base/time/clock.ts';
import { CloudAccess, type CloudRun, StaleRunError } from '../../cloud/cloud_access.ts';
import { batchPull, cursorQuery, PullError } from '../../cloud/pull/pull_request.ts';
import { pushBatch } from '../../cloud/push/push_batch.ts';
import { countBatchFit, mostItems, normalisePushItem } from '../../cloud/push/push_item.ts';
import { syncErrorMessage } from '../../cloud/result_codes.ts';
import { retryDelay } from '../../cloud/retry_delay.ts';
import type { UserManager } from '../../cloud/session/user_manager.ts';
import { isCloudSyncEnabledForDataType } from '../../cloud/sync_scopes.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import { cycleErrorMessage } from '../rules/cycle_values.ts';
import { withReminderRule } from '../rules/reminder_plan.ts';
import { guestAccount } from '../store/cycle_database.ts';
import { CycleEntityRow } from '../store/cycle_entity_row.ts';
import type { CycleManager } from '../store/cycle_manager.ts';
import type { CycleRecords } from '../store/cycle_records.ts';
import { rowsAfterPull } from '../store/pulled_rows.ts';
import { cycleKeyOf, readCyclePage, readCycleRow } from './pulled_row.ts';

interface SyncNeeds {
  readonly clock: Clock;
  readonly settings: AppSettings;
  readonly users: UserManager;
  readonly cycles: CycleManager;
}

const dataType = syncDataTypeCodes.cycle;
const pullFirst = -21;
/** The service does not take this item; others may go. */
const itemRefusals: ReadonlySet<number> = new Set([-10, -1, -19, -20, -17, 400, 422]);
/** Another device may be faster, but not for ever. */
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
  /** All that the cloud has is here, and the other way round. */
  private isInStep = false;
  private notice: string | null = null;
  /** Records that have to wait for the next run: of one the cloud has what cannot be read here, or it refuses them. */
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

  /** What the last run could not do, for the user. */
  get problem(): string | null {
    return this.isCycleCloudSyncAvailable ? this.notice : null;
  }

  /** Never fails: `problem` tells. Whoever calls meanwhile waits until all is done once more. */
  syncCycleData(): Promise<void> {
    this.isWantedAgain = true;
    this.running ??= this.runUntilDone();
    return this.running;
  }

  /** Something may be unsent. */
  recordsChanged(): void {
    if (!this.running && this.hasMore()) void this.syncCycleData();
  }

  /** What was recorded before the sign-in moves to the account, as far as nothing of the account is in its place. */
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

  /** Another window takes over. */
  stop(): void {
    this.access.stop();
    this.cancelRetry?.();
  }

  private async runUntilDone(): Promise<void> {
    this.cancelRetry?.();
    // Whoever began it sees it running.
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
        const { isDone, notice } = await this.pullAndPush(run);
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

  /** Null: the user does not want it, nobody is signed in, or the records cannot be read. */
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
    return this.isCycleCloudSyncAvailable && this.unsent().length > 0;
  }

  private retryLater(): void {
    const { clock } = this.needs;
    this.cancelRetry = clock.after(retryDelay(this.failures++), () => void this.syncCycleData());
  }

  /** Not done: something is new in the cloud and has to be taken in before the rest can go. */
  private async pullAndPush(run: CloudRun) {
    this.waiting.clear();
    const { rows, cursor } = await this.fetchNew(run);
    const faults = await this.take(run, rows, cursor);
    const isDone = await this.pushAll(run, cursor, faults.length === 0);
    if (this.waiting.size === 0) return { isDone, notice: null };
    const notice = '其余周期记录已同步，部分项目暂未处理，下次同步重新检查';
    return { isDone, notice: faults.length > 0 ? `${notice}：${faults[0]}` : notice };
  }

  /** With what came in vain the last time. */
  private async fetchNew(run: CloudRun) {
    const { cursor } = this.needs.cycles;
    const rows: unknown[] = [];
    for (let page = ''; ; ) {
      const query = { ...cursorQuery('cycle', cursor), ...(page && { pull_page: page }) };
      const { next, ...answer } = readCyclePage(await batchPull(this.needs.users, run, query), cursor);
      if (page !== '' && next === page) throw new PullError('分页拉取未完成，原游标已保留', true);
      rows.push(...answer.rows);
      if (next === '') return { rows, cursor: answer.cursor };
      page = next;
    }
  }

  /** Gives what is wrong with those that cannot be read. They come again with the next run. */
  private async take(run: CloudRun, rows: readonly unknown[], cursor: number): Promise<readonly string[]> {
    const faults: string[] = [];
    const pulled: CycleEntityRow[] = [];
    for (const row of rows) {
      try {
        pulled.push(readCycleRow(row));
      } catch (error) {
        // What is sent of the same record would take its place.
        this.waiting.add(cycleKeyOf(row));
        faults.push(cycleErrorMessage(error));
      }
    }
    if (faults.length > 0) console.error(`[PersonalRecords] ${faults.length} rows could not be read`);
    await this.change(run, faults.length > 0 ? 0 : cursor, (records, instant) => {
      const taken = rowsAfterPull(records, pulled, instant);
      return [...taken, ...this.sharedRule(records.with(taken), instant)];
    });
    return faults;
  }

  /** Nothing is written any more for an account that has left. */
  private change(
    run: CloudRun,
    cursor: number,
    work: (records: CycleRecords, instant: number) => readonly CycleEntityRow[],
  ): Promise<void> {
    return this.needs.cycles.changeRows((records, instant) => {
      if (!run.isCurrent()) throw new StaleRunError();
      return work(records, instant);
    }, cursor);
  }

  /** Earlier versions had a reminder on each device. It becomes that of the account. */
  private sharedRule(records: CycleRecords, instant: number): readonly CycleEntityRow[] {
    const { reminderSettings } = this.needs.cycles;
    const { settings } = records;
    const stored = records.rowOf('settings:default');
    const isFree = !stored || !(stored.dirty || stored.deleted);
    if (settings.reminderRuleId !== '' || !reminderSettings.reminders || !isFree) return [];
    const payload = {
      ...withReminderRule(settings, reminderSettings).toJson(),
      reminder_rule_migration: true,
    };
    return [records.changedRow(payload, instant, false)];
  }

  private async pushAll(run: CloudRun, cursor: number, isWhole: boolean): Promise<boolean> {
    let most = mostItems;
    let reached = cursor;
    let hasAll = true;
    for (let unsent = this.unsent(); unsent.length > 0; unsent = this.unsent()) {
      const unknown = unsent.filter(({ deleted, remoteId }) => deleted && remoteId === 0);
      // All that the cloud has is here by now: nobody has heard of these.
      if (unknown.length > 0) {
        await this.noteSent(run, 0, unknown, []);
        continue;
      }
      const items = unsent.slice(0, most).map(toWireItem);
      const batch = items.slice(0, countBatchFit(items));
      const result = await pushBatch(this.needs.users, run, { dataType, items: batch, cursor: reached });
      if (!run.isCurrent()) throw new StaleRunError();
      if (result.ok) {
        const { ackIds, lastServerTime: time } = result;
        const isAnswered = ackIds.length === batch.length && ackIds.every(id => Number(id) > 0);
        if (!isAnswered || time === null || time < reached) {
          throw new PullError('云端同步回执不完整，请重试', true);
        }
        await this.noteSent(run, isWhole ? time : 0, unsent.slice(0, batch.length), ackIds);
        // Else there is more than what was sent just now.
        hasAll &&= time > reached;
        reached = time;
      } else if (result.code === pullFirst) return false;
      else if (result.code !== undefined && itemRefusals.has(result.code)) {
        // One of them may be to blame.
        if (batch.length === 1) this.waiting.add(unsent[0]?.entityKey ?? '');
        most = 1;
      } else {
        const text = result.text ?? (result.code === undefined ? null : syncErrorMessage(result.code));
        throw new PullError(text ?? '同步失败，记录已保存在本机', true);
      }
    }
    return hasAll;
  }

  private unsent(): readonly CycleEntityRow[] {
    return this.needs.cycles.unsentRows.filter(({ entityKey }) => !this.waiting.has(entityKey));
  }

  /** What was changed meanwhile stays unsent. */
  private noteSent(
    run: CloudRun,
    cursor: number,
    sent: readonly CycleEntityRow[],
    ids: readonly string[],
  ): Promise<void> {
    return this.change(run, cursor, records =>
      sent.flatMap((row, place) => {
        const present = records.rowOf(row.entityKey);
        if (!present) return [];
        const { payload, deleted, revision } = present;
        const remoteId = Number(ids[place] ?? 0);
        const dirty = revision !== row.revision;
        const previous = dirty && !row.deleted ? row.payload : null;
        return new CycleEntityRow(payload, { remoteId, dirty, deleted, revision, previous });
      }),
    );
  }
}

function toWireItem({ entityKey, payload, remoteId, deleted }: CycleEntityRow) {
  const item = { clientId: entityKey, data: payload, userData: entityKey };
  return normalisePushItem(item, { remoteId: `${remoteId || ''}`, isDeletion: deleted });
}

/** There only when the app has the address of a service. */
export const cycleSyncKey = new ServiceKey<CycleSync>('cycleSync');
