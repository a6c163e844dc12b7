import { type SyncEntityType, syncDataTypeCodes } from '../../app_state/enumerations.ts';
import { nextTurn } from '../../base/async/in_turns.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { type CloudRun, StaleRunError } from '../cloud_access.ts';
import type { CloudKind, PullResult } from '../cloud_kind.ts';
import type { SyncQueueManager } from '../queue/sync_queue_manager.ts';
import type { UserManager } from '../session/user_manager.ts';
import { wireNameOf } from '../sync_scopes.ts';
import type { SyncedKind } from '../synced_kind.ts';
import { type Applied, applyRows, reasonOf } from './apply_rows.ts';
import { bringBack } from './bring_back.ts';
import { heldKind } from './held_kind.ts';
import { KeptRow, KeptRows, latestSeen, nothingSeen, type PullPosition } from './kept_rows.ts';
import { PullError } from './pull_error.ts';
import {
  batchPull,
  cursorQuery,
  hasReturned,
  isServiceBehind,
  type PulledPage,
  readPage,
} from './pull_request.ts';
import type { Sight } from './seen_eras.ts';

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
  /** Some of what is stored here could not be read. */
  readonly isUnreadable: boolean;
  /** For the user, who may look at it meanwhile. */
  showProgress(text: string): void;
  /** The service lacks what it had. */
  tellOfLoss(): void;
}

interface FirstAnswer {
  readonly answer: JsonObject;
  positionOf(kind: PulledKind): PullPosition;
}

/** Few enough that the window draws and answers between them. */
const rowsPerChange = 50;
const pagesBroken = '分页拉取未完成，原游标已保留';

/** Brings what is new in the cloud into the stores, once. Fails with a `StaleRunError` when nobody wants it any more. */
export class PullRun implements PullResult {
  /** Why something has not come. */
  readonly notices = new Set<string>();
  readonly changed = new Set<SyncEntityType>();
  readonly whole = new Set<SyncEntityType>();
  readonly incomplete = new Set<SyncEntityType>();
  readonly broughtBack = new Set<SyncEntityType>();
  /** How many records had been here before, and have come once more. */
  returned = 0;
  /** The data folder is a copy, of another device or of an earlier day: what waits in it may have been sent long ago. */
  private isCopied = false;
  /** Kinds of which the data folder is an earlier copy, as the service says. */
  private readonly putBack = new Set<SyncEntityType>();
  /** Kinds of which something was damaged on its way. */
  private readonly damaged = new Set<SyncEntityType>();
  private readonly rows: KeptRows;
  private readonly kept = new Map<SyncEntityType, readonly KeptRow[]>();
  /**
   * What a service that was put back has told, by the number of the kind. Stored only with the rows that follow: what
   * has not come yet would pass for deleted here.
   */
  private sights: ReadonlyMap<number, Sight> = new Map();

  constructor(private readonly needs: RunNeeds) {
    this.rows = new KeptRows(needs.queue.database.database, needs.run);
  }

  async run(): Promise<void> {
    const { kinds, showProgress } = this.needs;
    showProgress('正在拉取分类、列表、标签...');
    const kept = await this.rows.read();
    const [device, former] = await Promise.all([this.needs.users.api.getDeviceId(), this.rows.readDevice()]);
    this.isCopied = former !== null && former !== device;
    for (const { cloud } of kinds) this.kept.set(cloud.entityType, kept.get(codeOf(cloud)) ?? []);
    // What an earlier pull has left comes before what was changed since.
    for (const kind of kinds) await this.applyKept(kind);

    let first = await this.askForAll();
    const behind = kinds.filter(({ cloud }) => isServiceBehind(first.answer, wireNameOf(cloud.entityType)));
    // Only a device that has seen earlier eras can have seen something deleted that is back.
    const doubtful = kinds.filter(
      kind =>
        hasReturned(first.answer, wireNameOf(kind.cloud.entityType)) &&
        first.positionOf(kind).era.includes(','),
    );
    if (behind.length + doubtful.length > 0) {
      await this.bringBack(behind, doubtful, first);
      // A device that had not seen all of a kind has brought back only a part of it.
      first = await this.askForAll(behind.filter(({ cloud }) => this.broughtBack.has(cloud.entityType)));
    }
    for (const kind of kinds) {
      if (kind.cloud.after) showProgress('正在拉取日程、待办、记录...');
      await this.take(kind, first.positionOf(kind), first.answer);
    }
    const isOld = this.isCopied || this.putBack.size > 0;
    // Rows that wait for an answer, or for something else, are as old as the rest.
    const isThrough = this.incomplete.size === 0 && !(isOld && [...this.kept.values()].some(rows => rows[0]));
    if (isThrough && (isOld || former === null)) await this.rows.storeDevice(device);
    for (const { cloud } of kinds) await cloud.afterPull?.(this);
  }

  /**
   * Asks for all kinds with one request, but for lists that have come in part: they go on from there. Of what was
   * brought back the service hears how much that was.
   */
  private async askForAll(broughtBack: readonly PulledKind[] = []): Promise<FirstAnswer> {
    const stored = await this.rows.readPositions();
    const positionOf = ({ cloud, isWhole }: PulledKind) => {
      const position = { ...(stored.get(codeOf(cloud)) ?? nothingSeen), ...this.sights.get(codeOf(cloud)) };
      return isWhole && !position.isWhole ? { ...position, page: '', isWhole } : position;
    };
    const asked = this.needs.kinds.filter(kind => !positionOf(kind).page);
    const query = asked.map(kind => ({
      ...queryOf(kind.cloud, positionOf(kind)),
      ...(broughtBack.includes(kind) && {
        [`${wireNameOf(kind.cloud.entityType)}_eras`]: positionOf(kind).era,
      }),
    }));
    return { positionOf, answer: asked.length > 0 ? await this.ask(Object.assign({}, ...query)) : {} };
  }

  /** What the service has lost since this device last asked. Of the doubtful kinds only deletions are told. */
  private async bringBack(
    behind: readonly PulledKind[],
    doubtful: readonly PulledKind[],
    { positionOf, answer }: FirstAnswer,
  ): Promise<void> {
    const { users, run, queue, isUnreadable, showProgress } = this.needs;
    showProgress('正在向云端补传内容...');
    if (behind.length > 0) this.needs.tellOfLoss();
    const held = [...behind, ...doubtful].map(kind => {
      const position = positionOf(kind);
      kind.cloud.noteAnswer?.(answer);
      // What could not be read here, or is lost, was not deleted.
      const knowsAll = !isUnreadable && (kind.isWhole || !position.isWhole);
      if (knowsAll && behind.includes(kind)) this.broughtBack.add(kind.cloud.entityType);
      const kept = this.kept.get(kind.cloud.entityType) ?? [];
      const { items, ...others } = heldKind({ ...kind, queue, kept, knowsAll });
      const nothingNew = new Map([...items.keys()].map(id => [id, null]));
      const takeId = async (former: string, id: string) => {
        await others.takeId?.(former, id);
        await this.forgetKept(kind, former);
      };
      return { ...position, ...others, takeId, items: behind.includes(kind) ? items : nothingNew };
    });
    this.sights = await bringBack(users, run, held);
  }

  /** Forgets a row that the service has under another id now: that one comes as well. */
  private async forgetKept({ cloud }: PulledKind, id: string): Promise<void> {
    const rows = this.kept.get(cloud.entityType) ?? [];
    await this.rows.store(codeOf(cloud), { applied: rows.filter(({ identity }) => identity === id) });
    this.kept.set(
      cloud.entityType,
      rows.filter(({ identity }) => identity !== id),
    );
  }

  /** Its list, page by page: each is applied before the next one is asked for. */
  private async take(kind: PulledKind, position: PullPosition, answer: JsonObject): Promise<void> {
    const { entityType, after = [] } = kind.cloud;
    if (after.some(type => this.incomplete.has(type))) {
      this.incomplete.add(entityType);
      return;
    }
    try {
      let page = position.page ? await this.nextPage(kind, position) : this.firstPage(kind, position, answer);
      await this.keep(kind, position, page);
      while (page.next) {
        page = await this.nextPage(kind, { ...position, page: page.next });
        await this.keep(kind, position, page);
      }
      if (startOf(position) === 0 && this.kept.get(entityType)?.length === 0) this.whole.add(entityType);
    } catch (error) {
      if (!(error instanceof PullError)) throw error;
      this.incomplete.add(entityType);
      this.notices.add(error.message);
    }
  }

  private firstPage({ cloud, synced }: PulledKind, position: PullPosition, answer: JsonObject): PulledPage {
    const cursor = startOf(position);
    cloud.noteAnswer?.(answer);
    const page = readPage(answer, wireNameOf(cloud.entityType), position, cursor);
    // Without the deletions, what was deleted elsewhere would stay here.
    const hasDeletions = cursor > 0 || answer[deletionsKeyOf(cloud)] === true;
    if (hasDeletions || [...synced.records()].every(record => !synced.remoteIdOf(record))) return page;
    throw new PullError('首次拉取中断，等待云端确认删除记录', false);
  }

  private async nextPage({ cloud }: PulledKind, position: PullPosition): Promise<PulledPage> {
    const { page } = position;
    try {
      const answer = await this.ask({ ...queryOf(cloud, position), pull_page: page });
      const next = readPage(answer, wireNameOf(cloud.entityType), position, startOf(position));
      if (page.startsWith(`${next.cursor}.`) && next.next !== page && next.rows.length > 0) return next;
    } catch (error) {
      if (!(error instanceof PullError)) throw error;
      if (error.mayPass) throw new PullError(pagesBroken, true);
    }
    // This list has no such page any more: next time it comes from its beginning.
    await this.rows.store(codeOf(cloud), { position: { ...position, page: '' } });
    throw new PullError(pagesBroken, true);
  }

  private async keep(kind: PulledKind, begun: PullPosition, page: PulledPage): Promise<void> {
    const { entityType, label } = kind.cloud;
    const rows = new Map(page.rows.map(row => new KeptRow(row)).map(row => [row.identity, row]));
    const sentBefore = begun.isWhole ? sentIds(kind) : null;
    const before = this.kept.get(entityType) ?? [];
    const earlier = before.filter(({ identity }) => !rows.has(identity));
    this.kept.set(entityType, [...earlier, ...rows.values()]);
    if (page.isPutBack) {
      this.putBack.add(entityType);
      // The service says it once, and some rows can only be applied later.
      await this.rows.storeDevice('');
    }
    // Noted when all of them are here: until then they would come again.
    const { cursor, era, next } = page;
    const position = next ? { ...begun, page: next } : { cursor, era, page: '', isWhole: false };
    const knownWires = new Set(before.map(({ wire }) => wire));
    const [fault] = await this.applyKept(kind, left => {
      // What was damaged on its way comes again; damaged twice in the same way, it lies so at the service.
      const isDamaged = left.some(row => !row.isWhole && !knownWires.has(row.wire));
      if (isDamaged) this.damaged.add(entityType);
      return this.damaged.has(entityType) ? { ...begun, page: '' } : position;
    });
    for (const id of sentBefore ? sentIds(kind) : []) {
      const isOld = (rows.get(id)?.updateTime ?? Number.POSITIVE_INFINITY) <= begun.cursor;
      if (isOld && !sentBefore?.has(id)) this.returned++;
    }
    if (fault === undefined) return;
    const reason = fault && `：${fault}`;
    this.notices.add(`部分${label}暂未处理，原始数据已保留，下次同步重新检查${reason}`);
    console.info(`[Pull] ${label} rejected raw rows retained for retry`);
  }

  /**
   * Applies the kept rows of a kind, and gives why some could not be. With `positionAfter` they are new, and are stored
   * before they are applied.
   */
  private async applyKept(
    kind: PulledKind,
    positionAfter?: (left: readonly KeptRow[]) => Omit<PullPosition, 'written'>,
  ): Promise<readonly string[]> {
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
      if (positionAfter) await this.rows.store(code, { applied: applied.splice(0), kept: some });
      const outcome = await this.apply(kind, some);
      applied.push(...outcome.done);
      left.push(...some.filter(row => !outcome.done.includes(row)));
      faults.push(...outcome.faults);
    }
    await this.rows.store(code, { applied, position: positionAfter?.(left) });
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
        return { done: [], met: [], faults: [reasonOf(error)], obsolete: [] };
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
    const isPutBack = this.isCopied || this.putBack.has(cloud.entityType);
    const needs = { cloud, synced, waiting, isCurrent: run.isCurrent, isPutBack };
    const applied = await applyRows(needs, rows);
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

function sentIds({ synced }: PulledKind): ReadonlySet<string> {
  return new Set(Array.from(synced.records(), record => synced.remoteIdOf(record)));
}

/** Rows beyond this cursor are asked for. */
function startOf({ cursor, isWhole }: PullPosition): number {
  return isWhole ? 0 : cursor;
}

function queryOf(kind: CloudKind, position: PullPosition): Readonly<Record<string, string>> {
  const name = wireNameOf(kind.entityType);
  const cursor = startOf(position);
  return {
    ...(cursor === 0 && { [deletionsKeyOf(kind)]: '1' }),
    ...cursorQuery(name, { cursor, era: position.era }),
    ...(latestSeen(position) > cursor && { [`${name}_seen`]: `${latestSeen(position)}` }),
  };
}
