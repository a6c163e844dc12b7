import { type SyncEntityType, syncDataTypeCodes } from '../../app_state/enumerations.ts';
import { nextTurn } from '../../base/async/in_turns.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { type CloudRun, StaleRunError } from '../cloud_access.ts';
import type { CloudKind, PullResult } from '../cloud_kind.ts';
import type { SyncQueueManager } from '../queue/sync_queue_manager.ts';
import type { UserManager } from '../session/user_manager.ts';
import { wireNameOf } from '../sync_scopes.ts';
import type { SyncedKind } from '../synced_kind.ts';
import { type Applied, applyRows } from './apply_rows.ts';
import { KeptRow, KeptRows, type PullPosition } from './kept_rows.ts';
import { PullError } from './pull_error.ts';
import { batchPull, cursorQuery, type PulledPage, readPage } from './pull_request.ts';

/** A kind with what is known of its records on this side. */
export interface PulledKind {
  readonly cloud: CloudKind;
  readonly synced: SyncedKind;
  /** The whole list is asked for. */
  readonly isWhole: boolean;
}

interface RunNeeds {
  readonly users: UserManager;
  readonly queue: SyncQueueManager;
  readonly run: CloudRun;
  /** What others belong to comes before them. */
  readonly kinds: readonly PulledKind[];
  /** For the user, who may look at it meanwhile. */
  showProgress(text: string): void;
}

/** Few enough that the window draws and answers between them. */
const rowsPerChange = 50;
const nowhere: PullPosition = { cursor: 0, page: '' };
const pagesBroken = '分页拉取未完成，原游标已保留';

/** Brings what is new in the cloud into the stores, once. Fails with a `StaleRunError` when nobody wants it any more. */
export class PullRun implements PullResult {
  /** Why something has not come. */
  readonly notices = new Set<string>();
  readonly changed = new Set<SyncEntityType>();
  readonly whole = new Set<SyncEntityType>();
  readonly incomplete = new Set<SyncEntityType>();
  private readonly rows: KeptRows;
  private readonly kept = new Map<SyncEntityType, readonly KeptRow[]>();

  constructor(private readonly needs: RunNeeds) {
    this.rows = new KeptRows(needs.queue.database.database, needs.run);
  }

  async run(): Promise<void> {
    const { kinds, showProgress } = this.needs;
    showProgress('正在拉取分类、列表、标签...');
    const kept = await this.rows.read();
    for (const { cloud } of kinds) this.kept.set(cloud.entityType, kept.get(codeOf(cloud)) ?? []);
    // What an earlier pull has left comes before what was changed since.
    for (const kind of kinds) await this.applyKept(kind);

    const stored = await this.rows.readPositions();
    const positionOf = ({ cloud, isWhole }: PulledKind) =>
      (isWhole ? null : stored.get(codeOf(cloud))) ?? nowhere;
    const asked = kinds.filter(kind => !positionOf(kind).page);
    const query = asked.map(kind => queryOf(kind.cloud, positionOf(kind).cursor));
    const answer = asked.length > 0 ? await this.ask(Object.assign({}, ...query)) : {};
    for (const kind of kinds) {
      if (kind.cloud.after) showProgress('正在拉取日程、待办、记录...');
      await this.take(kind, positionOf(kind), answer);
    }
    for (const { cloud } of kinds) await cloud.afterPull?.(this);
  }

  /** Its list, page by page: each is applied before the next one is asked for. */
  private async take(kind: PulledKind, position: PullPosition, answer: JsonObject): Promise<void> {
    const { entityType, after = [] } = kind.cloud;
    if (after.some(type => this.incomplete.has(type))) {
      this.incomplete.add(entityType);
      return;
    }
    try {
      let page = position.page
        ? await this.nextPage(kind, position)
        : this.firstPage(kind, position.cursor, answer);
      await this.keep(kind, position, page);
      while (page.next) {
        page = await this.nextPage(kind, { ...position, page: page.next });
        await this.keep(kind, position, page);
      }
      if (position.cursor === 0 && this.kept.get(entityType)?.length === 0) this.whole.add(entityType);
    } catch (error) {
      if (!(error instanceof PullError)) throw error;
      this.incomplete.add(entityType);
      this.notices.add(error.message);
    }
  }

  private firstPage({ cloud, synced }: PulledKind, cursor: number, answer: JsonObject): PulledPage {
    cloud.noteAnswer?.(answer);
    const page = readPage(answer, wireNameOf(cloud.entityType), cursor);
    // Without the deletions, what was deleted elsewhere would stay here.
    const hasDeletions = cursor > 0 || answer[deletionsKeyOf(cloud)] === true;
    if (hasDeletions || [...synced.records()].every(record => !synced.remoteIdOf(record))) return page;
    throw new PullError('首次拉取中断，等待云端确认删除记录', false);
  }

  private async nextPage({ cloud }: PulledKind, { cursor, page }: PullPosition): Promise<PulledPage> {
    try {
      const answer = await this.ask({ ...queryOf(cloud, cursor), pull_page: page });
      const next = readPage(answer, wireNameOf(cloud.entityType), cursor);
      if (page.startsWith(`${next.cursor}.`) && next.next !== page && next.rows.length > 0) return next;
    } catch (error) {
      if (!(error instanceof PullError)) throw error;
      if (error.mayPass) throw new PullError(pagesBroken, true);
    }
    // This list has no such page any more: next time it comes from its beginning.
    await this.rows.store(codeOf(cloud), { position: { cursor, page: '' } });
    throw new PullError(pagesBroken, true);
  }

  private async keep(kind: PulledKind, { cursor }: PullPosition, page: PulledPage): Promise<void> {
    const { entityType, label } = kind.cloud;
    const rows = new Map(page.rows.map(row => new KeptRow(row)).map(row => [row.identity, row]));
    const earlier = (this.kept.get(entityType) ?? []).filter(({ identity }) => !rows.has(identity));
    this.kept.set(entityType, [...earlier, ...rows.values()]);
    // Noted when all of them are here: until then they would come again.
    const position = page.next ? { cursor, page: page.next } : { cursor: page.cursor, page: '' };
    const [fault] = await this.applyKept(kind, position);
    if (fault === undefined) return;
    this.notices.add(`部分${label}暂未处理，原始数据已保留，下次同步重新检查：${fault}`);
    console.info(`[Pull] ${label} rejected raw rows retained for retry`);
  }

  /** Gives why some could not be applied. Rows with a position are not stored yet. */
  private async applyKept(kind: PulledKind, position?: PullPosition): Promise<readonly string[]> {
    const { entityType } = kind.cloud;
    const code = codeOf(kind.cloud);
    const rows = this.kept.get(entityType) ?? [];
    const left: KeptRow[] = [];
    const faults: string[] = [];
    // Forgotten with the next write: each one costs, and to apply a row twice does no harm.
    const applied: KeptRow[] = [];
    for (let first = 0; first < rows.length; first += rowsPerChange) {
      if (first > 0) await nextTurn();
      const some = rows.slice(first, first + rowsPerChange);
      if (position) await this.rows.store(code, { applied: applied.splice(0), kept: some });
      const outcome = await this.apply(kind, some);
      applied.push(...outcome.done);
      left.push(...some.filter(row => !outcome.done.includes(row)));
      faults.push(...outcome.faults);
    }
    await this.rows.store(code, { applied, position });
    this.kept.set(entityType, left);
    return faults;
  }

  /** One that a store refuses does not keep out the others. */
  private async apply(kind: PulledKind, rows: readonly KeptRow[]): Promise<Applied> {
    try {
      return await this.applyTogether(kind, rows);
    } catch (error) {
      if (error instanceof StaleRunError) throw error;
      if (rows.length === 1) {
        console.error(`单条云数据暂未处理，原文已保留：${error}`);
        return { done: [], met: [], faults: [String(error)], obsolete: [] };
      }
    }
    const single: Applied[] = [];
    for (const row of rows) single.push(await this.apply(kind, [row]));
    return {
      done: single.flatMap(({ done }) => done),
      met: [],
      faults: single.flatMap(({ faults }) => faults),
      obsolete: [],
    };
  }

  private async applyTogether(kind: PulledKind, rows: readonly KeptRow[]): Promise<Applied> {
    const { cloud, synced } = kind;
    const { queue, run } = this.needs;
    this.check();
    const waiting = () => queue.waitingForCloud(synced);
    const applied = await applyRows({ cloud, synced, waiting, isCurrent: run.isCurrent }, rows);
    this.check();
    await queue.noteMet(synced, applied.met);
    if (applied.done.length > 0) this.changed.add(cloud.entityType);
    const takenBack = await Promise.all(applied.obsolete.map(entry => queue.takeBack(entry)));
    if (!takenBack.includes(true)) return applied;
    const later = await this.applyTogether(
      kind,
      rows.filter(row => !applied.done.includes(row)),
    );
    return { ...later, done: [...applied.done, ...later.done] };
  }

  private async ask(query: Readonly<Record<string, string>>): Promise<JsonObject> {
    this.check();
    return batchPull(this.needs.users, this.needs.run, query);
  }

  private check(): void {
    if (!this.needs.run.isCurrent()) throw new StaleRunError();
  }
}

function codeOf({ entityType }: CloudKind): number {
  return syncDataTypeCodes[entityType];
}

function deletionsKeyOf(kind: CloudKind): string {
  return `recover_deleted_${codeOf(kind)}`;
}

function queryOf(kind: CloudKind, cursor: number): Readonly<Record<string, string>> {
  return {
    ...(cursor === 0 && { [deletionsKeyOf(kind)]: '1' }),
    ...cursorQuery(wireNameOf(kind.entityType), cursor),
  };
}
