import { deviceKey } from '../../../app_state/device_services.ts';
import type { Services } from '../../../app_state/services.ts';
import { reportFeatureAction, usageEventsKey } from '../../../app_state/usage_events.ts';
import { isJsonObject, type JsonObject } from '../../../base/text/json_object.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { compactDateKey } from '../../../calendar_core/days/calendar_dates.ts';
import { dateText } from '../../../calendar_core/days/date_texts.ts';
import type { SaveOutcome } from '../../../events/operations/save_event.ts';
import { DraftForm } from '../../../form_parts/drafts/draft_form.ts';
import { presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import { type ToastCenter, toastCenterKey } from '../../../ui_common/feedback/toast_center.ts';
import { mergePlan } from '../plan/merge_plan.ts';
import { newKindId, type ShiftKind } from '../plan/shift_kind.ts';
import { ShiftPlan } from '../plan/shift_plan.ts';
import { arrangeManagerKey } from '../store/arrange_manager.ts';
import { newShiftPlan } from './new_shift_plan.ts';

/** The form of a shift plan. */
export class ShiftPlanFormState extends DraftForm {
  /** The plan as the form shows it. */
  plan: ShiftPlan;
  private opened: ShiftPlan;

  /** Without an id, the form makes a new plan. */
  constructor(
    services: Services,
    private readonly planId?: number,
  ) {
    super(services, { kind: 'shift_plan', noun: '排班', id: planId });
    this.opened = this.storedPlan;
    this.plan = this.opened;
  }

  override get words(): readonly string[] {
    return [this.plan.name];
  }

  /**
   * The days whose kind was chosen by hand, in their order. Those outside the plan are left out, and go when it is
   * saved.
   */
  get customDays(): readonly (readonly [key: string, kindId: number])[] {
    return [...daysInRange(this.plan)].sort(([a], [b]) => (a < b ? -1 : 1));
  }

  setName(name: string): void {
    this.change({ name });
  }

  setRange(range: { readonly start?: DateTime; readonly end?: DateTime }): void {
    const before = this.customDays.length;
    this.change(range);
    const removed = before - this.customDays.length;
    if (removed > 0) this.toasts.showOverlayToast(`已清理 ${removed} 个范围外的自定义排班日期`);
  }

  setInCycle(kind: ShiftKind, isInCycle: boolean): void {
    const index = isInCycle ? Number.POSITIVE_INFINITY : 0;
    this.setKinds(this.plan.workList.map(other => (other === kind ? kind.copyWith({ index }) : other)));
  }

  moveKind(from: number, to: number): void {
    const kinds = [...this.plan.workList];
    kinds.splice(to, 0, ...kinds.splice(from, 1));
    this.setKinds(kinds);
  }

  addKind(kind: ShiftKind): void {
    this.setKinds([...this.plan.workList, kind.copyWith({ id: newKindId(), index: 0 })]);
  }

  changeKind(kind: ShiftKind): void {
    this.setKinds(
      this.plan.workList.map(other => (other.id === kind.id ? kind.copyWith({ index: other.index }) : other)),
    );
  }

  deleteKind(id: number): void {
    const { workList, dateWorkMap } = this.plan;
    const kinds = workList.filter(kind => kind.id !== id);
    this.setKinds(kinds);
    this.change({ dateWorkMap: daysWithoutDeleted(dateWorkMap, workList, kinds) });
  }

  /** Whether a single day can have a shift of its own. If not, the user is told why. */
  acceptsCustomDay(day: DateTime): boolean {
    const reason = !this.hasValidPlanRange()
      ? '请先设置有效的日期范围'
      : !this.plan.covers(day) && '自定义日期需在日期范围内';
    if (reason) this.toasts.showOverlayToast(reason);
    return !reason;
  }

  /** Gives a day a kind by hand. Null lets it follow the cycle again. */
  setCustomDay(key: string, kindId: number | null): void {
    const days = new Map(this.plan.dateWorkMap);
    if (kindId === null) days.delete(key);
    else days.set(key, kindId);
    this.change({ dateWorkMap: days });
  }

  /** Deletes the plan, after asking. True when it is gone. */
  async delete(): Promise<boolean> {
    const { planId, services } = this;
    if (planId === undefined || this.isBusy) return false;
    const message = '删除后，这个排班将不再显示在日历日期上。';
    if (!(await services.get(presenterKey).showDeleteConfirmDialog(message, '删除排班'))) return false;
    return this.finish('删除', async () => {
      await this.plans.deletePlan(planId);
      this.report('delete_plan');
      return 'saved';
    });
  }

  protected override get isWorthKeeping(): boolean {
    return JSON.stringify(this.plan.toJson()) !== JSON.stringify(this.opened.toJson());
  }

  protected override get draft(): JsonObject {
    return { opened: this.opened.toJson(), plan: this.plan.toJson() };
  }

  protected override takeDraft({ opened, plan }: JsonObject): void {
    if (!isJsonObject(opened) || !isJsonObject(plan)) return;
    const [mine, previous] = [ShiftPlan.fromJson(plan), ShiftPlan.fromJson(opened)];
    if (this.isNew) this.opened = previous;
    this.plan = this.isNew ? mine : mergePlan({ mine, theirs: this.opened, previous });
  }

  /** Shows the plan as it is stored by now. */
  protected override showOpened(): void {
    this.opened = this.storedPlan;
    this.plan = this.opened;
  }

  protected override isSound(): boolean {
    const reason = !this.hasTitle
      ? '排班名称不能为空'
      : !this.hasValidPlanRange() && '结束日期不能早于开始日期';
    if (reason) this.toasts.showErrorToast(reason);
    return !reason;
  }

  protected override async store(): Promise<SaveOutcome> {
    const { planId, isNew } = this;
    if (isNew || planId === undefined) await this.plans.addPlan(new ShiftPlan(this.written));
    else if (!(await this.plans.updatePlan(planId, plan => this.changeStored(plan)))) return 'gone';
    this.report(isNew ? 'create_plan' : 'update_plan');
    return 'saved';
  }

  private get plans() {
    return this.services.get(arrangeManagerKey);
  }

  private get toasts(): ToastCenter {
    return this.services.get(toastCenterKey);
  }

  private get storedPlan(): ShiftPlan {
    const stored = this.planId === undefined ? null : this.plans.findPlan(this.planId);
    return stored ?? newShiftPlan(this.services.get(deviceKey).clock.today);
  }

  /** The parts of a plan that the form writes. */
  private get written() {
    const { name, start, end, workList } = this.plan;
    return { name: name.trim(), start, end, workList, dateWorkMap: daysInRange(this.plan) };
  }

  /**
   * The stored plan with the changes of the form. It may have been changed elsewhere while the form was open, and keeps
   * that.
   */
  private changeStored(stored: ShiftPlan): ShiftPlan {
    const mine = this.plan.copyWith(this.written);
    const merged = mergePlan({ mine, theirs: stored, previous: this.opened });
    return merged.copyWith({ dateWorkMap: daysInRange(merged) });
  }

  private change(changes: Parameters<ShiftPlan['copyWith']>[0]): void {
    // A change during the save would be lost when the form closes.
    if (this.isSaving) return;
    this.plan = this.plan.copyWith(changes);
    this.changed();
  }

  /** Sets the kinds in the order of the list, which the cycle follows. */
  private setKinds(kinds: readonly ShiftKind[]): void {
    let count = 0;
    this.change({
      workList: kinds.map(kind => (kind.index > 0 ? kind.copyWith({ index: ++count }) : kind)),
    });
  }

  private hasValidPlanRange(): boolean {
    const { start, end } = this.plan;
    return start !== null && end !== null && end.daysSince(start) >= 0;
  }

  private report(action: string): void {
    reportFeatureAction(this.services.get(usageEventsKey), 'arrange', action);
  }
}

/** The days by hand that lie within the plan. While its dates are not valid, all of them. */
function daysInRange({ start, end, dateWorkMap }: ShiftPlan): ReadonlyMap<string, number> {
  if (!start || !end || end.daysSince(start) < 0) return dateWorkMap;
  const [first, last] = [compactDateKey(start), compactDateKey(end)];
  return new Map([...dateWorkMap].filter(([key]) => key >= first && key <= last));
}

/** The days by hand after a kind was deleted. They go with it, unless another kind says the same. */
function daysWithoutDeleted(
  days: ReadonlyMap<string, number>,
  before: readonly ShiftKind[],
  kinds: readonly ShiftKind[],
): ReadonlyMap<string, number> {
  const deleted = before.filter(({ id }) => !kinds.some(kind => kind.id === id));
  return new Map(
    [...days].flatMap(([key, id]): [string, number][] => {
      const kind = deleted.find(other => other.id === id);
      const keptId = kind ? kinds.find(other => other.saysSameAs(kind))?.id : id;
      return keptId === undefined ? [] : [[key, keptId]];
    }),
  );
}

/** A stored day in words: 2025年3月1日 for 20250301. */
export function formatShiftDateKey(key: string): string {
  const day = DateTime.parse(key);
  return day ? dateText(day) : key;
}
