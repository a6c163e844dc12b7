import { deviceKey } from '../../../app_state/device_services.ts';
import type { Services } from '../../../app_state/services.ts';
import { reportFeatureAction, usageEventsKey } from '../../../app_state/usage_events.ts';
import { RevisionCounter } from '../../../base/change/change_notifier.ts';
import { isJsonObject, type JsonObject } from '../../../base/text/json_object.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import { compactDateKey } from '../../../calendar_core/days/calendar_dates.ts';
import { draftKey, formDraftsKey } from '../../../form_parts/drafts/form_drafts.ts';
import { SqlError } from '../../../platform/sqlite.ts';
import { presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import { type ToastCenter, toastCenterKey } from '../../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../../ui_common/state/view_state.ts';
import type { ShiftKind } from '../plan/shift_kind.ts';
import { ShiftPlan } from '../plan/shift_plan.ts';
import { arrangeManagerKey } from '../store/arrange_manager.ts';
import { newShiftPlan } from './new_shift_plan.ts';

interface ShiftPlanEditorProps {
  readonly services: Services;
  /** Null for a new plan. */
  readonly planId: number | null;
  readonly onDone: () => void;
}

/** The form of a plan. Nothing is stored before the user saves. */
export class ShiftPlanEditorState extends ViewState<ShiftPlanEditorProps> {
  /** Rises when the form has something else to show. */
  readonly revision = new RevisionCounter();
  isSaving = false;
  private isDone = false;
  /** It was deleted while the form was open. */
  private isDeleted = false;
  private opened = this.openedPlan();
  /** As it stands in the form. */
  plan = this.opened;
  /** What was chosen earlier and never saved has come back. */
  isRestored = this.restore();

  private get plans() {
    return this.props.services.get(arrangeManagerKey);
  }

  private get toasts(): ToastCenter {
    return this.props.services.get(toastCenterKey);
  }

  get isNew(): boolean {
    return this.props.planId === null || this.isDeleted;
  }

  get hasTitle(): boolean {
    return this.plan.name.trim() !== '';
  }

  get isChanged(): boolean {
    return JSON.stringify(this.plan.toJson()) !== JSON.stringify(this.opened.toJson());
  }

  /** The days whose kind was chosen by hand, in their order. Those outside go when the plan is saved. */
  get customDays(): readonly (readonly [key: string, kindId: number])[] {
    return [...this.daysInRange(this.plan.dateWorkMap)].sort(([a], [b]) => (a < b ? -1 : 1));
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
    const { workList } = this.plan;
    const id = Math.max(0, ...workList.map(other => other.id)) + 1;
    this.setKinds([...workList, kind.copyWith({ id, index: 0 })]);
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

  /** Says why a single day cannot have a shift of its own. */
  acceptsCustomDay(day: DateTime): boolean {
    const reason = !this.hasValidPlanRange()
      ? '请先设置有效的日期范围'
      : !this.plan.covers(day) && '自定义日期需在日期范围内';
    if (reason) this.toasts.showOverlayToast(reason);
    return !reason;
  }

  /** Null: the cycle has the day again. */
  setCustomDay(key: string, kindId: number | null): void {
    const days = new Map(this.plan.dateWorkMap);
    if (kindId === null) days.delete(key);
    else days.set(key, kindId);
    this.change({ dateWorkMap: days });
  }

  async save(): Promise<void> {
    const reason = !this.hasTitle
      ? '排班名称不能为空'
      : !this.hasValidPlanRange() && '结束日期不能早于开始日期';
    if (reason) {
      this.toasts.showErrorToast(reason);
      return;
    }
    const { planId } = this.props;
    await this.run('保存', async () => {
      if (planId === null || this.isNew) {
        await this.plans.addPlan(new ShiftPlan(this.written));
        this.report('create_plan');
        return true;
      }
      if (await this.plans.updatePlan(planId, plan => this.changeStored(plan))) {
        this.report('update_plan');
        return true;
      }
      this.isDeleted = true;
      this.toasts.showWarningToast('这个排班已被删除，再次保存会新建一个');
      return false;
    });
  }

  async delete(): Promise<void> {
    const { planId, services } = this.props;
    if (planId === null) return;
    const message = '删除后，这个排班将不再显示在日历日期上。';
    if (!(await services.get(presenterKey).showDeleteConfirmDialog(message, '删除排班'))) return;
    await this.run('删除', async () => {
      await this.plans.deletePlan(planId);
      this.report('delete_plan');
      return true;
    });
  }

  /** However the user turns away, a change that took a while is not lost by a slip. */
  async mayClose(): Promise<boolean> {
    if (this.isSaving) return false;
    if (!this.isChanged) return true;
    const isGivenUp = await this.props.services.get(presenterKey).showConfirmDialog({
      ...{ title: '放弃修改？', message: '对这个排班的修改还没有保存。' },
      ...{ confirmLabel: '放弃', cancelLabel: '继续编辑', destructive: true },
    });
    if (isGivenUp) this.keepDraft(null);
    return isGivenUp;
  }

  /** As it is stored, without what was changed. */
  clear(): void {
    this.isRestored = false;
    this.opened = this.openedPlan();
    this.plan = this.opened;
    this.change({});
  }

  /** One after the other; and a second press may come while the page is already closing. */
  private async run(action: string, work: () => Promise<boolean>): Promise<void> {
    if (this.isSaving || this.isDone || this.isGone) return;
    this.setSaving(true);
    try {
      this.isDone = await work();
    } catch (error) {
      console.error('[ShiftPlanEditor]', error);
      // Else the store has told the user why.
      if (!(error instanceof SqlError)) {
        this.toasts.showErrorToast(`${action}失败: ${error instanceof Error ? error.message : error}`);
      }
    }
    this.setSaving(false);
    if (!this.isDone) return;
    this.keepDraft(null);
    this.props.onDone();
  }

  private setSaving(isSaving: boolean): void {
    this.update(() => {
      this.isSaving = isSaving;
    });
    this.revision.increment();
  }

  /** What the form says of a plan. */
  private get written() {
    const { name, start, end, workList, dateWorkMap } = this.plan;
    return { name: name.trim(), start, end, workList, dateWorkMap: this.daysInRange(dateWorkMap) };
  }

  /** Single days may have got another shift while the form was open: only those that were changed here are written. */
  private changeStored(stored: ShiftPlan): ShiftPlan {
    const [before, now] = [this.opened.dateWorkMap, this.plan.dateWorkMap];
    const days = new Map(stored.dateWorkMap);
    for (const key of [...before.keys(), ...now.keys()]) {
      const id = now.get(key);
      if (id === before.get(key)) continue;
      if (id === undefined) days.delete(key);
      else days.set(key, id);
    }
    const kept = daysWithoutDeleted(days, this.opened.workList, this.plan.workList);
    return stored.copyWith({ ...this.written, dateWorkMap: this.daysInRange(kept) });
  }

  private change(changes: Parameters<ShiftPlan['copyWith']>[0]): void {
    // It would be gone with the form.
    if (this.isSaving) return;
    this.update(() => {
      this.plan = this.plan.copyWith(changes);
    });
    this.keepDraft(this.isChanged ? { opened: this.opened.toJson(), plan: this.plan.toJson() } : null);
    this.revision.increment();
  }

  /** The cycle follows the order of the list. */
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

  /** While the range is not valid, none is outside. */
  private daysInRange(days: ReadonlyMap<string, number>): ReadonlyMap<string, number> {
    const { start, end } = this.plan;
    if (!start || !end || !this.hasValidPlanRange()) return days;
    const [first, last] = [compactDateKey(start), compactDateKey(end)];
    return new Map([...days].filter(([key]) => key >= first && key <= last));
  }

  private openedPlan(): ShiftPlan {
    const { planId, services } = this.props;
    const stored = planId === null ? null : services.get(arrangeManagerKey).findPlan(planId);
    return stored ?? newShiftPlan(services.get(deviceKey).clock.today);
  }

  private get draftKey(): string {
    const { planId } = this.props;
    return planId === null ? 'shift_plan' : draftKey('shift_plan', String(planId));
  }

  private keepDraft(draft: JsonObject | null): void {
    this.props.services.get(formDraftsKey).keep(this.draftKey, draft);
  }

  private restore(): boolean {
    const draft = this.props.services.get(formDraftsKey).read(this.draftKey);
    if (!isJsonObject(draft?.opened) || !isJsonObject(draft.plan)) return false;
    this.opened = ShiftPlan.fromJson(draft.opened);
    this.plan = ShiftPlan.fromJson(draft.plan);
    return true;
  }

  private report(action: string): void {
    reportFeatureAction(this.props.services.get(usageEventsKey), 'arrange', action);
  }
}

/** Single days go with their kind, unless another one says the same. */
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

/** 2025年3月1日 for 20250301. */
export function formatShiftDateKey(key: string): string {
  const [, year, month, day] = /^(\d{4})(\d{2})(\d{2})$/.exec(key) ?? [];
  return year ? `${Number(year)}年${Number(month)}月${Number(day)}日` : key;
}
