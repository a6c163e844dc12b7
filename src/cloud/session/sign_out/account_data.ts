import type { SyncEntityType } from '../../../app_state/enumerations.ts';
import { ServiceKey } from '../../../app_state/services.ts';
import { textForm } from '../../../base/text/stored_values.ts';
import { type Databases, SqlError, type SqlRow } from '../../../platform/sqlite.ts';
import { failureReason } from '../../../ui_common/feedback/stored_or_told.ts';
import { destinationOf } from '../../queue/queue_loop.ts';
import { entryKey, SyncQueueEntry } from '../../queue/sync_queue_entry.ts';
import type { SyncQueueManager } from '../../queue/sync_queue_manager.ts';
import type { SyncedKind } from '../../synced_kind.ts';
import { AccountMarks } from './account_marks.ts';
import { type RestingRecord, RestingRecords } from './resting_records.ts';

export interface LeavingAccount {
  /** Null: nobody knows, and there is nothing of it that only this device has. */
  readonly userId: number | null;
  /** The account's addresses, as `addressMarks` makes them. */
  readonly addresses: readonly string[];
  /** Whether the account was deleted: nothing of it stays. */
  readonly isDeleted: boolean;
  /** Whether the cloud may have lost what it had: then all of it rests, whether or not it was sent. */
  readonly isLastCopy: boolean;
}

/** What a folder has of the account beside the records that the queue knows. It joins in its `start.ts`. */
export interface AccountTraces {
  /** Whether something is here that the cloud lacks. Without this, all that `rest` gives counts as such. */
  hasUnsent?(): boolean;
  /** What only this device has of the account. It rests here until that is back. Null: nothing. */
  rest?(): string | null | Promise<string | null>;
  /** Takes back what `rest` has given. */
  takeIn?(resting: string): unknown;
  /** Called when the account leaves, before the records go, and once more where that was cut off. */
  remove?(account: LeavingAccount): unknown;
  /** Called when the account goes on under another id, and once more where that was cut off. */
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

/** Kinds of what rests beside records and traces. */
const addressKind = 'address';
const positionKind = 'position';
const unreadableKind = 'unreadable';

/** All that this device has of the account that is signed in, or was the last one, and what rests of others. */
export class AccountData {
  readonly marks: AccountMarks;
  private readonly resting: RestingRecords;
  private readonly traces = new Map<string, AccountTraces>();
  private readonly drafts = new Map<SyncedKind, ReadonlySet<string>>();

  constructor(
    private readonly queue: SyncQueueManager,
    private readonly databases: Pick<Databases, 'openWhenUsed' | 'vacuum'>,
  ) {
    this.marks = new AccountMarks(queue.database.database);
    this.resting = new RestingRecords(databases);
  }

  /** Adds traces. The name stands before the reason when one of their steps fails. */
  join(name: string, traces: AccountTraces): void {
    this.traces.set(name, traces);
  }

  /** Stores what is being written. Fails when not all is loaded: what is missing in memory may be unsent. */
  async saveDrafts(): Promise<void> {
    const { allKinds: kinds } = this.queue;
    if (kinds.some(({ isLoaded }) => !isLoaded)) throw new Error('本地数据尚未加载完成，请稍后重试退出账号');
    for (const kind of kinds) this.drafts.set(kind, (await kind.saveDrafts?.()) ?? new Set());
    await this.queue.persistQueue();
  }

  /**
   * Whether something waits for the cloud. What waits for other servers does not count: they are the same whoever is
   * signed in.
   */
  async hasPendingSyncWork(): Promise<boolean> {
    if (this.waitingForCloud().length > 0) return true;
    for (const kind of this.queue.allKinds) {
      for (const record of kind.records()) if (this.isOnlyHere(kind, record)) return true;
    }
    return (await this.unreadableRows()).length > 0;
  }

  /** Whether something will rest here when the account leaves now. */
  async hasUnsent(): Promise<boolean> {
    for (const traces of this.traces.values()) {
      if (traces.hasUnsent ? traces.hasUnsent() : await traces.rest?.()) return true;
    }
    return this.hasPendingSyncWork();
  }

  /**
   * Takes all of an account off this device. What the cloud lacks rests here until `takeIn`: in no store, so that
   * nobody meets it.
   */
  async handleLogoutCleanup(account: LeavingAccount): Promise<void> {
    const { queue } = this;
    const { userId, isDeleted } = account;
    const aside = new Set<object>();
    const rest = () => runCleanupStep('保留未上传的内容', () => this.putAside(account, aside));
    await rest();
    if (isDeleted && userId) await this.forget(userId);
    // If the sign-out fails and the session goes on, everything is fetched anew: some of it may be gone by then.
    await this.marks.forgetCloud();
    for (const [name, { remove }] of this.traces) await runCleanupStep(name, () => remove?.(account));
    do {
      // What belongs to others goes before them.
      for (const kind of queue.allKinds.toSorted((a, b) => b.priority - a.priority)) {
        const goes = (record: object) => isDeleted || aside.has(record) || !this.isOnlyHere(kind, record);
        await runCleanupStep(stepNames[kind.entityType], () => kind.takeOff?.(goes));
      }
      await runCleanupStep('clearQueue', () => queue.clearQueue(entry => aside.has(entry)));
      // Somebody may have worked on meanwhile.
    } while (await rest());
    // Where there is no room on the disk for this, the account leaves all the same.
    await this.databases.vacuum().catch(error => console.error('[SignOut]', error));
    console.info('handleLogoutCleanup 完成：已清理同步数据，未上云的内容留待原账号');
  }

  /** The accounts that have left something here, with what was made of their addresses. */
  restingAccounts(): Promise<ReadonlyMap<number, readonly string[]>> {
    return this.resting.accountsWith(addressKind);
  }

  /**
   * Takes back what rested of an account that has returned. It is as it was, and waits for the cloud like any change of
   * a device that was off.
   */
  async takeIn(userId: number): Promise<void> {
    const { queue } = this;
    const rows = await this.resting.read(userId);
    const rowsOf = (name: string) => rows.filter(({ kind }) => kind === name);
    const textsOf = (name: string) => rowsOf(name).flatMap(({ record }) => record ?? []);
    // What others lie in comes before them.
    const kinds = queue.allKinds.toSorted((a, b) => a.priority - b.priority);
    const known = new Set<string>([
      ...[addressKind, positionKind, unreadableKind, ...this.traces.keys()],
      ...kinds.map(({ entityType }) => entityType),
    ]);
    const refused = rows.filter(({ kind }) => !known.has(kind));
    for (const kind of kinds) {
      const own = rowsOf(kind.entityType);
      await queue.expect(
        own.flatMap(({ entry }) => (entry === null ? [] : SyncQueueEntry.fromRow(JSON.parse(entry)))),
      );
      refused.push(...(await this.takeInRecords(kind, own)));
    }
    await queue.takeIn(textsOf(unreadableKind).map(text => JSON.parse(text)));
    await this.marks.writePositions(textsOf(positionKind).map(text => JSON.parse(text)));
    for (const [name, traces] of this.traces) for (const text of textsOf(name)) await traces.takeIn?.(text);
    await this.resting.replaceAll(userId, refused);
  }

  /**
   * Takes records back into their store. Gives those that this version cannot use: they rest on, and keep out neither
   * the others nor their owner.
   */
  private async takeInRecords(
    kind: SyncedKind,
    rows: readonly RestingRecord[],
  ): Promise<readonly RestingRecord[]> {
    if (rows.length === 0) return [];
    try {
      const read = kind.fromRow ?? kind.fromPayload;
      const records = rows.flatMap(({ record }) => (record ? read(JSON.parse(record)) : []));
      const deleted = rows.filter(({ record }) => record === null);
      await kind.takeIn?.(records, new Set(deleted.map(({ id }) => id)));
      return [];
    } catch (error) {
      if (error instanceof SqlError) throw error;
      if (rows.length > 1) {
        const refused: RestingRecord[] = [];
        for (const row of rows) refused.push(...(await this.takeInRecords(kind, [row])));
        return refused;
      }
      console.error(`[AccountData] ${rows[0]?.kind} ${rows[0]?.id}: ${error}`);
      return rows;
    }
  }

  /** Removes what rests of an account that was deleted elsewhere, with all that was in it. */
  forget(userId: number): Promise<void> {
    return this.resting.replaceAll(userId, []);
  }

  /**
   * Gives all that is here to a new account, which its owner has made since the service has lost the former one. All
   * goes up again.
   */
  async moveTo(formerId: number, userId: number): Promise<void> {
    for (const { move } of this.traces.values()) await move?.(formerId, userId);
    await this.marks.keep(userId);
  }

  /**
   * Puts aside what only this device has of the account. `aside` has what rests already, as it was then. Gives whether
   * there was more.
   */
  private async putAside(account: LeavingAccount, aside: Set<object>): Promise<boolean> {
    const { userId, isDeleted, isLastCopy, addresses } = account;
    const { queue } = this;
    const isFirst = aside.size === 0;
    const entries = new Map(this.waitingForCloud().map(entry => [entry.key, entry]));
    const rows: RestingRecord[] = [];
    const note = (kind: string, id: string, record: object | string | null, isKnown = false) => {
      const entry = entries.get(`${kind} ${id}`);
      const text = typeof record === 'object' ? record && JSON.stringify(record) : record;
      rows.push({ kind, id, record: text, entry: entry ? JSON.stringify(entry.toRow()) : null, isKnown });
    };
    const leaving = new Set<object>();
    /** A record rests with what it lies in, or it would not find its place again. */
    const take = (kind: SyncedKind, record: object) => {
      if (aside.has(record) || leaving.has(record)) return;
      leaving.add(record);
      for (const key of (kind.placesOf ?? kind.ownersOf)?.(record) ?? []) takePlace(key);
    };
    const takePlace = (key: string) => {
      const kind = queue.allKinds.find(({ entityType }) => key.startsWith(`${entityType} `));
      const place = kind?.find(key.slice(kind.entityType.length + 1));
      if (kind && place) take(kind, place);
    };
    for (const kind of queue.allKinds) {
      for (const record of kind.records()) {
        const rests = isFirst && isLastCopy ? this.isOfCloud(kind, record) : this.isOnlyHere(kind, record);
        if (rests) take(kind, record);
      }
    }
    for (const entry of entries.values()) {
      const { entityType, entityId, categoryId, isDeletion } = entry;
      if (isDeletion && !aside.has(entry) && queue.kindOf(entityType)?.find(entityId) === null) {
        note(entityType, entityId, null);
        // Without its calendar nobody would hear of the deletion any more.
        takePlace(entryKey('category', categoryId));
      }
      aside.add(entry);
    }
    for (const kind of queue.allKinds) {
      for (const record of kind.records()) {
        if (!leaving.has(record)) continue;
        note(
          kind.entityType,
          kind.idOf(record),
          (kind.toRow ?? kind.toPayload)(record),
          !this.isOnlyHere(kind, record),
        );
        aside.add(record);
      }
    }
    const hasMore = rows.some(({ isKnown }) => !isKnown);
    const unreadable = await this.unreadableRows();
    for (const row of unreadable) note(unreadableKind, `${row.id}`, row);
    const forget = () => queue.database.removeUnreadable(unreadable.map(({ id }) => Number(id)));
    if (isDeleted) await forget();
    if (isDeleted || !userId) return false;
    if (isFirst) {
      for (const [name, traces] of this.traces) {
        const text = await traces.rest?.();
        if (text) note(name, '', text);
      }
    }
    if (isFirst && rows.length > 0) {
      for (const row of await this.marks.readPositions(userId)) note(positionKind, `${row.key}`, row, true);
      if (addresses.length > 0) note(addressKind, '', addresses.join(' '));
    }
    await this.resting.put(userId, rows);
    await forget();
    return hasMore;
  }

  private waitingForCloud(): readonly SyncQueueEntry[] {
    return this.queue.waiting.filter(({ entityType, categoryId }) => this.isForCloud(entityType, categoryId));
  }

  private isForCloud(entityType: SyncEntityType, categoryId?: string): boolean {
    const kind = this.queue.kindOf(entityType);
    return kind !== null && destinationOf(kind, categoryId) === 'cloud';
  }

  private isOfCloud(kind: SyncedKind, record: object): boolean {
    return this.isForCloud(kind.entityType, kind.categoryIdOf?.(record));
  }

  /** Whether the cloud lacks the record, also where its owner did not want it to be sent. */
  private isOnlyHere(kind: SyncedKind, record: object): boolean {
    if (!this.isOfCloud(kind, record)) return false;
    if (kind.isUnsent(record) || this.drafts.get(kind)?.has(kind.idOf(record))) return true;
    if (kind.remoteIdOf(record) !== '' || kind.isNothing?.(record)) return false;
    // The cloud need not know a starter that nothing lies in, whatever it is called here.
    const starter = kind.asItCame?.(record);
    return !starter || JSON.stringify(kind.toPayload(starter)) !== JSON.stringify(kind.toPayload(record));
  }

  /** Unreadable entries among what waits for the cloud. */
  private async unreadableRows(): Promise<readonly SqlRow[]> {
    const { queue } = this;
    if (queue.database.unreadableEntryIds.size === 0) return [];
    const rows = await queue.database.readUnreadable();
    return rows.filter(({ entityType, categoryId }) => {
      const kind = queue.allKinds.find(known => known.entityType === (entityType ?? 'event'));
      return kind && this.isForCloud(kind.entityType, textForm(categoryId) ?? '');
    });
  }
}

async function runCleanupStep<T>(name: string, step: () => T): Promise<Awaited<T>> {
  try {
    return await step();
  } catch (error) {
    throw new Error(`${name}失败：${failureReason(error)}`, { cause: error });
  }
}

/** There only when the app has the address of a service. */
export const accountDataKey = new ServiceKey<AccountData>('accountData');
