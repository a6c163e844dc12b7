/*
 * Lets the user pick another shift for one day and acts on the answer. openDayShiftSheet takes the
 * active plan and hands over to changeDayShift, which the month page calls directly with the plan
 * it shows. The answer ends in applyDayShift or in createEvent.
 */
import type { Services } from '../../../app_state/services.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import { fullDayText } from '../../../calendar_core/days/date_texts.ts';
import { presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../../ui_common/feedback/toast_center.ts';
import type { Anchor } from '../../../ui_common/menus/menu_place.ts';
import type { ShiftPlan } from '../plan/shift_plan.ts';
import { arrangeManagerKey } from '../store/arrange_manager.ts';
import { applyDayShift } from './apply_day_shift.ts';
import { showShiftChooser } from './show_shift_chooser.tsx';

export interface HeldDay {
  readonly day: DateTime;
  /** The place where something may open. */
  readonly anchor: Anchor;
  /** Begins an event on the day, in place of changing its shift. */
  readonly createEvent: () => void;
}

/** Lets the user change the shift of a day, in the plan that is on the calendar. */
export async function openDayShiftSheet(services: Services, held: HeldDay): Promise<void> {
  const plan = services.get(arrangeManagerKey).activePlan;
  // Asked again here, because the plan may go away while openShiftOfDay is still importing this
  // module.
  if (plan) await changeDayShift(services, plan, held);
}

export async function changeDayShift(
  services: Services,
  plan: ShiftPlan,
  { day, anchor, createEvent }: Omit<HeldDay, 'createEvent'> & Partial<HeldDay>,
): Promise<void> {
  // Refuses with a toast before a chooser opens. The range comes first: an empty plan that does
  // not cover the day gives the reason about the range.
  if (!plan.covers(day) || plan.workList.length === 0) {
    const reason = plan.covers(day) ? '当前排班还没有班次' : '该日期不在当前排班范围内';
    services.get(toastCenterKey).showOverlayToast(reason);
    return;
  }
  const choice = await showShiftChooser(services.get(presenterKey), {
    title: fullDayText(day),
    planName: plan.name,
    kinds: plan.workList,
    chosenId: plan.customKindId(day),
    skipMark: '（跳过）',
    resetLabel: '恢复循环排班',
    canCreate: createEvent !== undefined,
    anchor,
  });
  // Null, when the user turned back, takes neither branch and changes nothing. 'cycle' is passed
  // on as null, which removes the entry of the day.
  if (choice === 'create') createEvent?.();
  else if (choice) await applyDayShift(services, plan.id, day, choice === 'cycle' ? null : choice);
}
