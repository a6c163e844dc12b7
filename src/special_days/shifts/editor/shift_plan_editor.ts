import { deviceKey } from '../../../app_state/device_services.ts';
import type { Services } from '../../../app_state/services.ts';
import { reportFeatureAction, usageEventsKey } from '../../../app_state/usage_events.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import { compactDateKey } from '../../../calendar_core/days/calendar_dates.ts';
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
  private isBusy = false;
  private readonly opened = this.openedPlan();
  /** As it stands in the form. */
  plan = this.opened;

  private get plans() {
    return this.props.services.get(arrangeManagerKey);
  }

  private get toasts(): ToastCenter {
    return this.props.services.get(toastCenterKey);
  }

  get isNew(): boolean {
    return this.props.planId === null;
  }

  get isChanged(): boolean {
    return JSON.stringify(this.plan) !== JSON.stringify(this.opened);
  }

  /** The days whose kind was chosen by hand, in their order. */
  get customDays(): readonly (readonly [key: string, kindId: number])[] {
    return [...this.plan.dateWorkMap].sort(([a], [b]) => (a < b ? -1 : 1));
  }

  setName(name: string): void {
    this.change({ name });
  }

  setRange(range: { readonly start?: DateTime; readonly end?: DateTime }): void {
    this.change(range);
    const removed = this.pruneCustomDaysOutsideRange();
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

  /** Single days that have it go with it; the others keep theirs. */
  deleteKind(id: number): void {
    const { workList, dateWorkMap } = this.plan;
    this.setKinds(workList.filter(kind => kind.id !== id));
    this.change({ dateWorkMap: new Map([...dateWorkMap].filter(([, kindId]) => kindId !== id)) });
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
    const name = this.plan.name.trim();
    const reason = name === '' ? '排班名称不能为空' : !this.hasValidPlanRange() && '结束日期不能早于开始日期';
    if (reason) {
      this.toasts.showErrorToast(reason);
      return;
    }
    this.pruneCustomDaysOutsideRange();
    const { planId } = this.props;
    const { start, end, workList, dateWorkMap } = this.plan;
    const written = { name, start, end, workList, dateWorkMap };
    await this.run('保存', async () => {
      if (planId === null) {
        await this.plans.addPlan(new ShiftPlan(written));
        this.report('create_plan');
      } else {
        const saved = await this.plans.updatePlan(planId, plan => plan.copyWith(written));
        if (!saved) throw new Error('这个排班已被删除');
        this.report('update_plan');
      }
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
    });
  }

  /** However the user turns away, a change that took a while is not lost by a slip. */
  async mayClose(): Promise<boolean> {
    if (this.isBusy) return false;
    if (!this.isChanged) return true;
    return this.props.services.get(presenterKey).showConfirmDialog({
      ...{ title: '放弃修改？', message: '对这个排班的修改还没有保存。' },
      ...{ confirmLabel: '放弃', cancelLabel: '继续编辑', destructive: true },
    });
  }

  /** One after the other: a second press does nothing. */
  private async run(action: string, work: () => Promise<void>): Promise<void> {
    if (this.isBusy || this.isGone) return;
    this.isBusy = true;
    try {
      await work();
      this.props.onDone();
    } catch (error) {
      console.error('[ShiftPlanEditor]', error);
      // Else the store has told the user why.
      if (!(error instanceof SqlError)) {
        this.toasts.showErrorToast(`${action}失败: ${error instanceof Error ? error.message : error}`);
      }
    }
    this.isBusy = false;
  }

  private change(changes: Parameters<ShiftPlan['copyWith']>[0]): void {
    this.update(() => {
      this.plan = this.plan.copyWith(changes);
    });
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

  /** While the range is not valid, none is outside. Gives how many went. */
  private pruneCustomDaysOutsideRange(): number {
    const { start, end, dateWorkMap } = this.plan;
    if (!start || !end || !this.hasValidPlanRange()) return 0;
    const [first, last] = [compactDateKey(start), compactDateKey(end)];
    const kept = new Map([...dateWorkMap].filter(([key]) => key >= first && key <= last));
    if (kept.size < dateWorkMap.size) this.change({ dateWorkMap: kept });
    return dateWorkMap.size - kept.size;
  }

  private openedPlan(): ShiftPlan {
    const { planId, services } = this.props;
    const stored = planId === null ? null : services.get(arrangeManagerKey).findPlan(planId);
    return stored ?? newShiftPlan(services.get(deviceKey).clock.today);
  }

  private report(action: string): void {
    reportFeatureAction(this.props.services.get(usageEventsKey), 'arrange', action);
  }
}

/** 2025年3月1日 for 20250301. */
export function formatShiftDateKey(key: string): string {
  const [, year, month, day] = /^(\d{4})(\d{2})(\d{2})$/.exec(key) ?? [];
  return year ? `${Number(year)}年${Number(month)}月${Number(day)}日` : key;
}
