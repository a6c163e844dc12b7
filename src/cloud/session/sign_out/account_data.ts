import type { SyncEntityType } from '../../../app_state/enumerations.ts';
import { ServiceKey } from '../../../app_state/services.ts';
import { textForm } from '../../../base/text/stored_values.ts';
import type { Databases } from '../../../platform/sqlite.ts';
import { failureReason } from '../../../ui_common/feedback/stored_or_told.ts';
import { destinationOf } from '../../queue/queue_loop.ts';
import type { SyncQueueManager } from '../../queue/sync_queue_manager.ts';
import type { KeptRecords, SyncedKind } from '../../synced_kind.ts';
import { AccountMarks } from './account_marks.ts';

/** What a folder has of the account beside the records that the queue knows. It joins in its `start.ts`. */
export interface AccountTraces {
  /** There is something that only this device has. */
  hasUnsent?(): boolean | Promise<boolean>;
  /**
   * The account leaves: all of it goes that is elsewhere, too, and with `givesUp` the rest of it. Comes before the records
   * go, and once more where that was cut off.
   */
  remove?(givesUp: boolean): unknown;
  /** The account goes on under another id. Comes once more where that was cut off. */
  move?(formerId: number, userId: number): unknown;
}

const stepNames: Readonly<Record<SyncEntityType, string>> = {
  event: '清理自建云日程',
  todo: '清理待办',
  category: '清理日历分类',
  todoList: '清理清单',
  todoTag: '重置标签',
  record: '清理追踪',
  recordCategory: '清理追踪',
  recordGroup: '清理追踪',
  recordTag: '清理追踪',
  note: '清理便签',
  noteGroup: '清理便签',
  arrange: '清理排班',
  course: '清理课程表',
};

/** All that this device has of the account that is signed in, or was the last one. */
export class AccountData {
  readonly marks: AccountMarks;
  private readonly traces = new Map<string, AccountTraces>();
  private readonly drafts = new Map<SyncedKind, ReadonlySet<string>>();

  constructor(
    private readonly queue: SyncQueueManager,
    private readonly databases: Pick<Databases, 'vacuum'>,
  ) {
    this.marks = new AccountMarks(queue.database.database);
  }

  /** The name stands before the reason when it fails. */
  join(name: string, traces: AccountTraces): void {
    this.traces.set(name, traces);
  }

  /** Fails when not all is loaded: what is missing in memory may be unsent. */
  async saveDrafts(): Promise<void> {
    const { allKinds: kinds } = this.queue;
    if (kinds.some(({ isLoaded }) => !isLoaded)) throw new Error('本地数据尚未加载完成，请稍后重试退出账号');
    for (const kind of kinds) this.drafts.set(kind, (await kind.saveDrafts?.()) ?? new Set());
    await this.queue.persistQueue();
  }

  /** What waits for other servers does not count: they are the same whoever is signed in. */
  async hasPendingSyncWork(): Promise<boolean> {
    const { queue } = this;
    const waitsForCloud = queue.waiting.some(entry => this.isForCloud(entry.entityType, entry.categoryId));
    if (waitsForCloud || queue.allKinds.some(kind => this.hasUnsentRecord(kind))) return true;
    if ((await this.unreadableIds()).length > 0) return true;
    for (const { hasUnsent } of this.traces.values()) if (await hasUnsent?.()) return true;
    return false;
  }

  /** Gives whether something stays that is still to be sent. */
  async handleLogoutCleanup(givesUp: boolean): Promise<boolean> {
    const { queue } = this;
    let isRetained = false;
    for (const [name, { remove }] of this.traces) await runCleanupStep(name, () => remove?.(givesUp));
    // What belongs to others goes before them.
    for (const kind of queue.allKinds.toSorted((a, b) => b.priority - a.priority)) {
      // Somebody may work on meanwhile.
      isRetained ||= !givesUp && (await this.hasPendingSyncWork());
      // Without its calendar nobody would hear of a deletion any more.
      const places = new Set(queue.waiting.map(({ categoryId }) => categoryId));
      const kept: KeptRecords = {
        has: id => !givesUp && (places.has(id) || this.isUnsent(kind, id)),
        forSameAccount: isRetained,
      };
      await runCleanupStep(stepNames[kind.entityType], () => kind.removeSent?.(kept));
    }
    await runCleanupStep('clearQueue', async () => {
      if (givesUp) await queue.database.removeUnreadable(await this.unreadableIds());
      await queue.clearQueue(entry => givesUp && this.isForCloud(entry.entityType, entry.categoryId));
    });
    // Without room on the disk, the account leaves all the same.
    await this.databases.vacuum().catch(error => console.error('[SignOut]', error));
    isRetained ||= !givesUp && (await this.hasPendingSyncWork());
    console.info('handleLogoutCleanup 完成：已清理同步数据，保留本地未上云新数据');
    return isRetained;
  }

  /** The service has lost the account, and its owner has made it anew: all that is here goes up again. */
  async moveTo(formerId: number, userId: number): Promise<void> {
    for (const { move } of this.traces.values()) await move?.(formerId, userId);
    await this.marks.keep(userId);
  }

  private isForCloud(entityType: SyncEntityType, categoryId?: string): boolean {
    const kind = this.queue.kindOf(entityType);
    return kind !== null && destinationOf(kind, categoryId) === 'cloud';
  }

  private hasUnsentRecord(kind: SyncedKind): boolean {
    if (this.drafts.get(kind)?.size) return true;
    for (const record of kind.records()) if (this.isUnsentRecord(kind, record)) return true;
    return false;
  }

  private isUnsent(kind: SyncedKind, id: string): boolean {
    const record = kind.find(id);
    return (
      this.queue.isWaiting(kind.entityType, id) ||
      this.drafts.get(kind)?.has(id) === true ||
      (record !== null && this.isUnsentRecord(kind, record))
    );
  }

  private isUnsentRecord(kind: SyncedKind, record: object): boolean {
    return kind.isUnsent(record) && this.isForCloud(kind.entityType, kind.categoryIdOf?.(record));
  }

  /** Of what waits for the cloud. */
  private async unreadableIds(): Promise<readonly number[]> {
    const { queue } = this;
    if (queue.database.unreadableEntryIds.size === 0) return [];
    const rows = await queue.database.readUnreadable();
    return rows.flatMap(({ id, entityType, categoryId }) => {
      const kind = queue.allKinds.find(known => known.entityType === (entityType ?? 'event'));
      return kind && this.isForCloud(kind.entityType, textForm(categoryId) ?? '') ? Number(id) : [];
    });
  }
}

async function runCleanupStep(name: string, step: () => unknown): Promise<void> {
  try {
    await step();
  } catch (error) {
    throw new Error(`${name}失败：${failureReason(error)}`, { cause: error });
  }
}

/** There only when the app has the address of a service. */
export const accountDataKey = new ServiceKey<AccountData>('accountData');
