import type { DataStore } from '../../../app_state/data_store.ts';
import type { ChangeEffects } from '../../../app_state/effects.ts';
import type { SyncOperationType } from '../../../app_state/enumerations.ts';
import { ServiceKey } from '../../../app_state/services.ts';
import { RevisionCounter } from '../../../base/change/change_notifier.ts';
import type { JsonObject } from '../../../base/text/json_object.ts';
import { KeywordMatcher } from '../../../base/text/keyword_matcher.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import type { Databases } from '../../../platform/sqlite.ts';
import { StoreQueue } from '../../../storage/store_queue.ts';
import type { ShiftKind } from '../plan/shift_kind.ts';
import { ShiftPlan } from '../plan/shift_plan.ts';
import { ShiftScheduleDatabase } from './shift_schedule_database.ts';

/** All shift plans. Memory follows when the database has a change; one that fails changes nothing. */
export class ArrangeManager implements DataStore {
  readonly label = 'ArrangeManager';
  readonly revision = new RevisionCounter();
  private list: readonly ShiftPlan[] = [];
  private active: ShiftPlan | null = null;
  private readonly database: ShiftScheduleDatabase;
  private readonly changes: StoreQueue;

  constructor(
    databases: Databases,
    private readonly effects: ChangeEffects,
  ) {
    this.database = new ShiftScheduleDatabase(databases);
    const read = async () => this.show(await this.database.loadPlans());
    this.changes = new StoreQueue(this.label, read, effects);
  }

  /** The newest first. */
  get plans(): readonly ShiftPlan[] {
    return this.list;
  }

  /** The one on the calendar. */
  get activePlan(): ShiftPlan | null {
    return this.active;
  }

  shiftOnActivePlan(day: DateTime): ShiftKind | null {
    return this.active?.shiftOn(day) ?? null;
  }

  findPlan(id: number): ShiftPlan | null {
    return this.list.find(plan => plan.id === id) ?? null;
  }

  searchPlans(query: string): readonly ShiftPlan[] {
    const keywords = new KeywordMatcher(query.trim());
    return this.list.filter(({ name }) => keywords.matches(name));
  }

  load(): Promise<void> {
    return this.changes.load();
  }

  finishWrites(): Promise<void> {
    return this.changes.finishWrites();
  }

  /** The only plan goes on the calendar at once: nobody would look for a switch. */
  addPlan(plan: ShiftPlan): Promise<ShiftPlan> {
    return this.changes.run(async () => {
      const enable = plan.enable || this.list.length === 0;
      const added = plan.copyWith({ enable, isSync: false, isDelete: false });
      const stored = added.copyWith({ id: await this.database.insertPlan(added) });
      this.changed([...this.list, stored]);
      await this.queue('create', stored);
      return stored;
    });
  }

  /** Changes the plan as it is stored now. Null when there is none any more. */
  updatePlan(id: number, change: (plan: ShiftPlan) => ShiftPlan): Promise<ShiftPlan | null> {
    return this.changes.run(async () => {
      await this.save(plan => (plan.id === id ? change(plan) : plan));
      return this.findPlan(id);
    });
  }

  /** Its row stays until the cloud knows. */
  deletePlan(id: number): Promise<void> {
    return this.changes.run(async () => {
      const deleted = this.findPlan(id)?.copyWith({ isDelete: true, isSync: false });
      if (!deleted) return;
      await this.database.updatePlans([deleted]);
      this.changed(this.list.filter(plan => plan.id !== id));
      await this.queue('delete', deleted);
    });
  }

  /** Shows this plan on the calendar and no other. All of them go to the cloud, where another one may be shown. */
  enableOnly(id: number): Promise<void> {
    return this.changes.run(() => this.save(plan => plan.copyWith({ enable: plan.id === id })));
  }

  /** For a window that shows what the owner of the data has sent. */
  replaceAll(plans: readonly JsonObject[]): void {
    this.show(plans.map(ShiftPlan.fromJson));
  }

  /** Only the plans that the function gives back changed are written. */
  private async save(change: (plan: ShiftPlan) => ShiftPlan): Promise<void> {
    const saved: ShiftPlan[] = [];
    const list = this.list.map(plan => {
      const changed = change(plan);
      if (changed === plan) return plan;
      const { id, syncId } = plan;
      const marked = changed.copyWith({ id, syncId, isSync: false });
      saved.push(marked);
      return marked;
    });
    if (saved.length === 0) return;
    await this.database.updatePlans(saved);
    this.changed(list);
    for (const plan of saved) await this.queue(plan.syncId < 1 ? 'create' : 'update', plan);
  }

  private changed(plans: readonly ShiftPlan[]): void {
    this.show(plans);
    this.effects.redrawWidgets('arrange');
  }

  private show(plans: readonly ShiftPlan[]): void {
    this.list = [...plans].sort((a, b) => b.id - a.id);
    this.active = this.list.find(({ enable }) => enable) ?? null;
    this.revision.increment();
  }

  private queue(operation: SyncOperationType, record: ShiftPlan): Promise<void> {
    return this.effects.queue([{ kind: 'arrange', operation, record }]);
  }
}

export const arrangeManagerKey = new ServiceKey<ArrangeManager>('arrangeManager');
