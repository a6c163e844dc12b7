import type { ChangeEffects, RecordChange } from '../app_state/effects.ts';
import type { SyncEntityType } from '../app_state/enumerations.ts';
import type { Statement } from '../platform/sqlite.ts';
import type { DayChanges, DaySpan } from './day_changes.ts';
import type { ItemChange, ItemEdit } from './item_edit.ts';
import { RefusedChangeError } from './refused_change_error.ts';
import { StoreQueue } from './store_queue.ts';
import type { UntoldDeletions } from './untold_deletions.ts';

/** What the log says when it fails, and what it does. */
type Follower<Edit> = readonly [failure: string, run: (edit: Edit) => unknown];

const waits = '已保存在本机，等待加入同步队列';

/** What is different about one kind of record. */
export interface RecordKind<Edit extends ItemEdit<object>> {
  readonly kind: SyncEntityType;
  /** Names its store in the log. */
  readonly label: string;
  /** In the file with the records. Null where no row is ever deleted. */
  readonly untold: UntoldDeletions | null;

  /** Reads all that is stored into memory. */
  read(): Promise<void>;
  /** Collects changes that belong together, on top of what is stored now. */
  newEdit(): Edit | Promise<Edit>;
  /** What the cloud and outside calendars have to hear of. */
  changesToTell(edit: Edit): readonly RecordChange[];
  /** All of it or nothing. The statements belong to it. */
  write(edit: Edit, statements: readonly Statement[]): Promise<unknown>;
  /** Takes into memory what is written. */
  show(edit: Edit): void;
  /** Makes the record what it was before this change, but for what has changed otherwise since. */
  takeBack?(edit: Edit, change: ChangeOf<Edit>): void;

  /** What follows a change of this kind alone. It comes first, since the cloud may need it. */
  readonly followers?: readonly Follower<Edit>[];
  /** On which the calendar may show something else now. */
  changedDays?(edit: Edit): readonly DaySpan[];
  /** Of the items whose reminders are planned anew. */
  remindedIds?(edit: Edit): readonly string[];
  /** Counts what the user has done. */
  count?(edit: Edit): void;
  isOnWidgets?(edit: Edit): boolean;
}

type ChangeOf<Edit> = Edit extends ItemEdit<infer Item> ? ItemChange<Item> : never;

interface StoreNeeds {
  readonly effects: ChangeEffects;
  /** Of the calendar, for what it shows. */
  readonly days?: DayChanges;
}

/**
 * The way that every change takes: through the queue into the database, from there into memory, then to all who have to
 * hear of it. One that cannot be stored fails and changes nothing. What follows costs only itself when it fails.
 */
export class RecordStore<Edit extends ItemEdit<object>> extends StoreQueue {
  constructor(
    private readonly kind: RecordKind<Edit>,
    private readonly needs: StoreNeeds,
  ) {
    super(kind.label, () => this.readAll(), needs.effects);
  }

  /** For what belongs together: all of it is stored or nothing. The work must not wait for another change. */
  change<T>(work: (edit: Edit) => T | Promise<T>): Promise<T> {
    return this.run(async () => {
      const edit = await this.kind.newEdit();
      const result = await work(edit);
      if (!edit.isEmpty) await this.store(edit);
      return result;
    });
  }

  private async store(edit: Edit): Promise<void> {
    const { kind } = this;
    const changes = kind.changesToTell(edit);
    const deletions = changes.filter(({ operation }) => operation === 'delete');
    const untold = (await kind.untold?.statementsFor(deletions)) ?? [];
    await kind.write(edit, [...untold, ...edit.statements]);
    kind.show(edit);
    const followers: readonly Follower<Edit>[] = [
      [waits, () => this.tellDeletions(deletions)],
      ...(kind.followers ?? []),
      ['日历没有更新', () => this.reportDays(kind.changedDays?.(edit))],
      ['提醒没有更新', () => this.planReminders(kind.remindedIds?.(edit))],
      [waits, () => this.tell(changes.filter(({ operation }) => operation !== 'delete'))],
      ['更改没有读出', () => this.tellUser(edit)],
      ['使用统计没有记录', () => kind.count?.(edit)],
      ['小组件没有更新', () => kind.isOnWidgets?.(edit) && this.needs.effects.redrawWidgets(kind.kind)],
    ];
    for (const [failure, run] of followers) await this.attempt(failure, () => run(edit));
  }

  private tellUser({ changes }: Edit): void {
    const own = changes.filter(({ sync }) => sync);
    if (own.length === 0) return;
    this.needs.effects.stored(this.kind.kind, own, () =>
      this.change(edit => {
        // What was written in a new one since would go with it.
        if (own.some(change => !change.before && edit.isEditedSince(change))) {
          throw new RefusedChangeError('后来又有改动，没有撤销');
        }
        for (const change of own.toReversed()) this.kind.takeBack?.(edit, change as ChangeOf<Edit>);
      }),
    );
  }

  private reportDays(days: readonly DaySpan[] = []): void {
    if (days.length > 0) this.needs.days?.report(days);
  }

  private planReminders(ids: readonly string[] = []): void {
    if (ids.length > 0) this.needs.effects.planReminders(this.kind.kind, ids);
  }

  private async tell(changes: readonly RecordChange[]): Promise<void> {
    if (changes.length > 0) await this.needs.effects.queue(changes);
  }

  private async tellDeletions(deletions: readonly RecordChange[]): Promise<void> {
    if (deletions.length === 0) return;
    // What was left from an earlier run may have come back since.
    const stored = await this.kind.newEdit();
    await this.tell(deletions.filter(deletion => !stored.has(deletion)));
    await this.kind.untold?.remove(deletions);
  }

  private async readAll(): Promise<void> {
    // Side by side, so that the first page does not wait for it.
    const untold = this.attempt(waits, () => this.kind.untold?.load());
    await this.kind.read();
    const deletions = (await untold) ?? [];
    await this.attempt(waits, () => this.tellDeletions(deletions));
  }

  private async attempt<T>(failure: string, run: () => T | Promise<T>): Promise<T | null> {
    try {
      return await run();
    } catch (error) {
      console.error(`[${this.kind.label}] ${failure}: ${error}`);
      return null;
    }
  }
}
