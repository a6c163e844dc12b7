import type { DataStore } from '../../../app_state/data_store.ts';
import type { ChangeEffects } from '../../../app_state/effects.ts';
import { ServiceKey } from '../../../app_state/services.ts';
import { RevisionCounter } from '../../../base/change/change_notifier.ts';
import { KeywordMatcher } from '../../../base/text/keyword_matcher.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import type { Databases } from '../../../platform/sqlite.ts';
import { changesToTell, deletedIds, PlainEdit, savedItems, withChanges } from '../../../storage/item_edit.ts';
import { type RecordKind, RecordStore } from '../../../storage/record_store.ts';
import { StoredRecords } from '../../../storage/stored_records.ts';
import { mergePlan } from '../plan/merge_plan.ts';
import type { ShiftKind } from '../plan/shift_kind.ts';
import type { ShiftPlan } from '../plan/shift_plan.ts';
import { ShiftScheduleDatabase } from './shift_schedule_database.ts';

/** All shift plans. Memory changes once the database has a change; one that fails changes nothing. */
export class ArrangeManager extends StoredRecords implements DataStore {
  readonly label = 'ArrangeManager';
  readonly contents = { 'arranges.db': '排班' };
  readonly revision = new RevisionCounter();
  private list: readonly ShiftPlan[] = [];
  private active: ShiftPlan | null = null;
  private readonly database: ShiftScheduleDatabase;
  protected readonly store: RecordStore<PlainEdit<ShiftPlan>>;

  constructor(databases: Databases, effects: ChangeEffects) {
    super();
    this.database = new ShiftScheduleDatabase(databases);
    this.store = new RecordStore(this.kind(), { effects });
  }

  /** All plans, the newest first. */
  get plans(): readonly ShiftPlan[] {
    return this.list;
  }

  /** The plan that is on the calendar. */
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

  /** Stores a new plan. The only one goes on the calendar at once: nobody would look for a switch. */
  addPlan(plan: ShiftPlan): Promise<ShiftPlan> {
    return this.store.change(edit => {
      const enable = plan.enable || this.list.length === 0;
      const added = plan.copyWith({ id: this.database.newId(), enable, isSync: false, isDelete: false });
      edit.put(String(added.id), added);
      return added;
    });
  }

  /** Changes the plan as it is stored now. Null when there is none any more. */
  updatePlan(id: number, change: (plan: ShiftPlan) => ShiftPlan): Promise<ShiftPlan | null> {
    return this.store.change(edit => {
      const stored = this.findPlan(id);
      return stored && putChanged(edit, stored, change(stored));
    });
  }

  deletePlan(id: number): Promise<void> {
    return this.store.change(edit => edit.put(String(id), null));
  }

  /** Shows this plan on the calendar and no other. All of them go to the cloud, where another one may be shown. */
  enableOnly(id: number): Promise<void> {
    return this.store.change(edit => {
      for (const plan of this.list) putChanged(edit, plan, plan.copyWith({ enable: plan.id === id }));
    });
  }

  /** Stores a plan as the cloud has it, in the place of `present`. */
  takePlan(edit: PlainEdit<ShiftPlan>, plan: ShiftPlan, present: ShiftPlan | null): void {
    const id = present?.id ?? this.database.newId();
    edit.put(String(id), plan.copyWith({ id }), { sync: false });
  }

  /** Removes plans when their account leaves this device. What the account never had stays. */
  deleteSyncedPlans(goes: (plan: ShiftPlan) => boolean): Promise<void> {
    return this.store.change(edit => {
      for (const plan of this.list.filter(goes)) edit.put(String(plan.id), null, { sync: false });
    });
  }

  /** Makes several changes that belong together: all of them are stored or none. */
  change<T>(work: (edit: PlainEdit<ShiftPlan>) => T): Promise<T> {
    return this.store.change(work);
  }

  /** Shows other plans without storing them. Only for examples. */
  replaceAll(plans: readonly ShiftPlan[]): void {
    this.show(plans);
  }

  private kind(): RecordKind<PlainEdit<ShiftPlan>> {
    const { database } = this;
    return {
      kind: 'arrange',
      label: this.label,
      untold: database.untold,
      read: async () => this.show(await database.loadPlans()),
      newEdit: () => new PlainEdit(id => this.findPlan(Number(id)) ?? undefined),
      changesToTell: ({ changes }) =>
        changesToTell('arrange', changes, ({ before }) => before !== null && before.syncId > 0),
      write: ({ changes }, statements) =>
        database.write(savedItems(changes), deletedIds(changes), statements),
      show: ({ changes }) => this.show(withChanges(this.list, changes)),
      takeBack: (edit, { id, before, after }) => {
        const stored = this.findPlan(Number(id));
        if (stored && before && after)
          putChanged(edit, stored, mergePlan({ mine: before, theirs: stored, previous: after }));
      },
      isOnWidgets: () => true,
    };
  }

  private show(plans: readonly ShiftPlan[]): void {
    this.list = [...plans].sort((a, b) => b.id - a.id);
    this.active = this.list.find(({ enable }) => enable) ?? null;
    this.revision.increment();
  }
}

/** Stores a changed plan and gives it as it will be stored. One that is as it was is left alone. */
function putChanged(edit: PlainEdit<ShiftPlan>, stored: ShiftPlan, changed: ShiftPlan): ShiftPlan {
  if (changed === stored) return stored;
  const { id, syncId } = stored;
  const saved = changed.copyWith({ id, syncId, isSync: false });
  edit.put(String(id), saved);
  return saved;
}

export const arrangeManagerKey = new ServiceKey<ArrangeManager>('arrangeManager');
