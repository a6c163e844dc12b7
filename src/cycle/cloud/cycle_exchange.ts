import { syncDataTypeCodes } from '../../app_state/enumerations.ts';
import { type CloudRun, StaleRunError } from '../../cloud/cloud_access.ts';
import { bringBack, type ChangedRow } from '../../cloud/pull/bring_back.ts';
import { PullError } from '../../cloud/pull/pull_error.ts';
import { batchPull, cursorQuery, isServiceBehind } from '../../cloud/pull/pull_request.ts';
import type { Sight } from '../../cloud/pull/seen_eras.ts';
import { pushBatch } from '../../cloud/push/push_batch.ts';
import { countBatchFit, mostItems, normalisePushItem } from '../../cloud/push/push_item.ts';
import { syncErrorMessage } from '../../cloud/result_codes.ts';
import type { UserManager } from '../../cloud/session/user_manager.ts';
import { cycleErrorMessage } from '../rules/cycle_values.ts';
import { withReminderRule } from '../rules/reminder_plan.ts';
import { CycleEntityRow } from '../store/cycle_entity_row.ts';
import type { CycleManager } from '../store/cycle_manager.ts';
import type { CycleRecords } from '../store/cycle_records.ts';
import { rowsAfterPull } from '../store/pulled_rows.ts';
import { cycleKeyOf, readCyclePage, readCycleRow } from './pulled_row.ts';

interface ExchangeNeeds {
  readonly users: UserManager;
  readonly cycles: CycleManager;
  readonly run: CloudRun;
  /** Gets the keys of records that have to wait for the next run. */
  readonly waiting: Set<string>;
}

const dataType = syncDataTypeCodes.cycle;
const pullFirst = -21;
/** Answers by which the service refuses this item, but may take others. */
const itemRefusals: ReadonlySet<number> = new Set([-10, -1, -19, -20, -17, 400, 422]);

/** Takes in all that is new in the cloud, then sends what is unsent. */
export class CycleExchange {
  constructor(private readonly needs: ExchangeNeeds) {}

  /**
   * Takes in and sends. `isDone` is false when something is new in the cloud and has to be taken in before the rest can
   * go.
   */
  async pullAndPush() {
    const { waiting } = this.needs;
    waiting.clear();
    const { rows, seen } = await this.fetchNew();
    const faults = await this.take(rows, seen);
    const isDone = await this.pushAll(seen, faults.length === 0);
    if (waiting.size === 0) return { isDone, notice: null };
    const notice = '其余周期记录已同步，部分项目暂未处理，下次同步重新检查';
    return { isDone, notice: faults.length > 0 ? `${notice}：${faults[0]}` : notice };
  }

  /** All that is new in the cloud, with what could not be read the last time. */
  private async fetchNew(): Promise<{ readonly rows: readonly unknown[]; readonly seen: Sight }> {
    const { users, run, cycles } = this.needs;
    const { seen: before } = cycles;
    const rows: unknown[] = [];
    for (let page = ''; ; ) {
      const query = { ...cursorQuery('cycle', before), ...(page && { pull_page: page }) };
      const answer = await batchPull(users, run, query);
      if (isServiceBehind(answer, 'cycle')) {
        await this.bringBack();
        return this.fetchNew();
      }
      const { next, cursor, era, ...list } = readCyclePage(answer, before);
      if (page !== '' && next === page) throw new PullError('分页拉取未完成，原游标已保留', true);
      rows.push(...list.rows);
      if (next === '') return { rows, seen: { cursor, era } };
      page = next;
    }
  }

  /** Gives the service back what it has lost since this device last asked. Deleted records are still known here. */
  private async bringBack(): Promise<void> {
    const { users, run, cycles } = this.needs;
    const items = cycles.rowsOfCloud.map(row => {
      const { remoteId, dirty, previous, payload } = row;
      const sent = dirty ? previous && { ...row, payload: previous, deleted: false } : { ...row, payload };
      return [`${remoteId}`, sent && toWireItem(sent)] as const;
    });
    const held = {
      ...cycles.seen,
      dataType,
      items: new Map(items),
      findDeleted: async () => [],
      merge: (rows: readonly ChangedRow[]) => this.keepAsUnsent(rows),
    };
    const sights = await bringBack(users, run, [held]);
    await this.change(sights.get(dataType) ?? null, () => []);
  }

  /**
   * Marks records as unsent that others have changed as well, since the service had lost them: they are merged with
   * what comes.
   */
  private keepAsUnsent(rows: readonly ChangedRow[]): Promise<void> {
    return this.change(null, records =>
      rows.flatMap(({ id, data }) => {
        const row = records.all.find(({ remoteId }) => `${remoteId}` === id);
        const previous = data ? JSON.parse(data) : null;
        return row ? new CycleEntityRow(row.payload, { ...row, dirty: true, previous }) : [];
      }),
    );
  }

  /**
   * Stores what came from the cloud. Gives what is wrong with rows that cannot be read; they come again with the next
   * run.
   */
  private async take(rows: readonly unknown[], seen: Sight): Promise<readonly string[]> {
    const faults: string[] = [];
    const pulled: CycleEntityRow[] = [];
    for (const row of rows) {
      try {
        pulled.push(readCycleRow(row));
      } catch (error) {
        // What is sent of the same record would take the place of this row.
        this.needs.waiting.add(cycleKeyOf(row));
        faults.push(cycleErrorMessage(error));
      }
    }
    if (faults.length > 0) console.error(`[PersonalRecords] ${faults.length} rows could not be read`);
    await this.change(faults.length > 0 ? null : seen, (records, instant) => {
      const taken = rowsAfterPull(records, pulled, instant);
      return [...taken, ...this.sharedRule(records.with(taken), instant)];
    });
    return faults;
  }

  /** Changes the records, but writes nothing any more for an account that has left. */
  private change(
    seen: Sight | null,
    work: (records: CycleRecords, instant: number) => readonly CycleEntityRow[],
  ): Promise<void> {
    return this.needs.cycles.changeRows((records, instant) => {
      if (!this.needs.run.isCurrent()) throw new StaleRunError();
      return work(records, instant);
    }, seen);
  }

  /** The settings with a reminder for the whole account, where an earlier version had one on each device. */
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

  private async pushAll(seen: Sight, isWhole: boolean): Promise<boolean> {
    const { users, run } = this.needs;
    let most = mostItems;
    let reached = seen;
    let hasAll = true;
    for (let unsent = this.unsent(); unsent.length > 0; unsent = this.unsent()) {
      const unknown = unsent.filter(({ deleted, remoteId }) => deleted && remoteId === 0);
      // All that the cloud has is here by now: nobody has heard of these records.
      if (unknown.length > 0) {
        await this.noteSent(null, unknown, []);
        continue;
      }
      const items = unsent.slice(0, most).map(toWireItem);
      const batch = items.slice(0, countBatchFit(items));
      const result = await pushBatch(users, run, { dataType, items: batch, ...reached });
      if (!run.isCurrent()) throw new StaleRunError();
      if (result.ok) {
        const { ackIds, lastServerTime: time, era } = result;
        const isAnswered = ackIds.length === batch.length && ackIds.every(id => Number(id) > 0);
        if (!isAnswered || time === null || time < reached.cursor) {
          throw new PullError('云端同步回执不完整，请重试', true);
        }
        await this.noteSent(isWhole ? { cursor: time, era } : null, unsent.slice(0, batch.length), ackIds);
        // Otherwise the cloud has more than what was sent just now.
        hasAll &&= time > reached.cursor;
        reached = { cursor: time, era };
      } else if (result.code === pullFirst) return false;
      else if (result.code !== undefined && itemRefusals.has(result.code)) {
        // One item may be to blame: from now on each goes alone.
        if (batch.length === 1) this.needs.waiting.add(unsent[0]?.entityKey ?? '');
        most = 1;
      } else {
        const text = result.text ?? (result.code === undefined ? null : syncErrorMessage(result.code));
        throw new PullError(text ?? '同步失败，记录已保存在本机', true);
      }
    }
    return hasAll;
  }

  private unsent(): readonly CycleEntityRow[] {
    return this.needs.cycles.unsentRows.filter(({ entityKey }) => !this.needs.waiting.has(entityKey));
  }

  /** Marks records as sent. What was changed meanwhile stays unsent. */
  private noteSent(
    seen: Sight | null,
    sent: readonly CycleEntityRow[],
    ids: readonly string[],
  ): Promise<void> {
    return this.change(seen, records =>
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

function toWireItem({
  entityKey,
  payload,
  remoteId,
  deleted,
}: Pick<CycleEntityRow, 'entityKey' | 'payload' | 'remoteId' | 'deleted'>) {
  const item = { clientId: entityKey, data: payload, userData: entityKey };
  return normalisePushItem(item, { remoteId: `${remoteId || ''}`, isDeletion: deleted });
}
