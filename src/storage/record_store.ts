import type { ChangeEffects, RecordChange } from '../app_state/effects.ts';
import type { SyncEntityType } from '../app_state/enumerations.ts';
import type { Statement } from '../platform/sqlite.ts';
import type { DayChanges, DaySpan } from './day_changes.ts';
import type { ItemChange, ItemEdit } from './item_edit.ts';
import { RefusedChangeError } from './refused_change_error.ts';
import { StoreQueue } from './store_queue.ts';
import type { UntoldDeletions } from './untold_deletions.ts';

/** One thing to do after a change, with what the log says when it fails. */
type Follower<Edit> = readonly [failure: string, run: (edit: Edit) => unknown];

const waits = '已保存在本机，等待加入同步队列';

/** What is different about one kind of record: how it is read, written and followed up. */
export interface RecordKind<Edit extends ItemEdit<object>> {
  readonly kind: SyncEntityType;
  /** Name of the store in the log. */
  readonly label: string;
  /** Deletions that nobody has been told of yet, in the file of the records. Null where no row is ever deleted. */
  readonly untold: UntoldDeletions | null;

  /** Reads all that is stored into memory. */
  read(): Promise<void>;
  /** Collects changes that belong together, on top of what is stored now. */
  newEdit(): Edit | Promise<Edit>;
  /** The changes that the cloud and outside calendars have to hear of. */
  changesToTell(edit: Edit): readonly RecordChange[];
  /** Stores the changes and runs the statements in one transaction. */
  write(edit: Edit, statements: readonly Statement[]): Promise<unknown>;
  /** Brings memory up to what was written. */
  show(edit: Edit): void;
  /** Undoes this change of a record, but keeps what was changed in it since. */
  takeBack?(edit: Edit, change: ChangeOf<Edit>): void;

  /** What else is done after a change of this kind. It comes before the common steps, since the cloud may need it. */
  readonly followers?: readonly Follower<Edit>[];
  /** The days on which the calendar may show something else now. */
  changedDays?(edit: Edit): readonly DaySpan[];
  /** The ids of items whose reminders have to be planned anew. */
  remindedIds?(edit: Edit): readonly string[];
  /** Counts the change for the usage reports. */
  count?(edit: Edit): void;
  isOnWidgets?(edit: Edit): boolean;
}

type ChangeOf<Edit> = Edit extends ItemEdit<infer Item> ? ItemChange<Item> : never;

interface StoreNeeds {
  readonly effects: ChangeEffects;
  /** Told which days have changed; missing for kinds that the calendar does not show. */
  readonly days?: DayChanges;
}

/**
 * The way that every change of a record takes: through the queue into the database, from there into memory, then to all
 * who have to hear of it. A change that cannot be stored fails and changes nothing. Once it is stored, a step that
 * fails costs only itself.
 */
export class RecordStore<Edit extends ItemEdit<object>> extends StoreQueue {
  constructor(
    private readonly kind: RecordKind<Edit>,
    private readonly needs: StoreNeeds,
  ) {
    super(kind.label, () => this.readAll(), needs.effects);
  }

  /** Runs `work` and stores all its changes in one transaction, or none. `work` must not wait for another change. */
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
        // Taking back a new record would delete what was written in it since.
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
    // A deletion left from an earlier run may be out of date: its record may have come back.
    const stored = await this.kind.newEdit();
    await this.tell(deletions.filter(deletion => !stored.has(deletion)));
    await this.kind.untold?.remove(deletions);
  }

  private async readAll(): Promise<void> {
    // Not awaited yet, so that the first page does not wait for it.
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
