/*
 * Stores the shift of one day in the dateWorkMap of a plan, or removes it, and tells the user how
 * that went. The inner change does the writing, changeByHand adds the text for success, and
 * storedOrTold gets the text for failure.
 */
import type { Services } from '../../../app_state/services.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import { compactDateKey } from '../../../calendar_core/days/calendar_dates.ts';
import { changeByHand } from '../../../ui_common/feedback/change_by_hand.ts';
import { storedOrTold } from '../../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../../ui_common/feedback/toast_center.ts';
import type { ShiftKind } from '../plan/shift_kind.ts';
import { arrangeManagerKey } from '../store/arrange_manager.ts';

/** Gives a single day another shift. Without one, the day follows the cycle again. */
export async function applyDayShift(
  services: Services,
  planId: number,
  day: DateTime,
  kind: ShiftKind | null,
): Promise<void> {
  const failedText = '保存失败，请在主窗口中编辑排班';
  const change = async () => {
    // Works on the plan that updatePlan hands in, not on one the caller held while the chooser was
    // open, so other days set meanwhile are kept.
    const saved = await services.get(arrangeManagerKey).updatePlan(planId, plan => {
      // A copy, so that the map of the stored plan is not changed in place.
      const days = new Map(plan.dateWorkMap);
      if (kind) days.set(compactDateKey(day), kind.id);
      else days.delete(compactDateKey(day));
      return plan.copyWith({ dateWorkMap: days });
    });
    return saved !== null;
  };
  const doneText = kind ? `已设为「${kind.name}」` : '已恢复循环排班';
  const changeAndTell = () => changeByHand(services, change, isThere => (isThere ? doneText : null));
  const isThere = await storedOrTold(services, changeAndTell, failedText);
  // Only an outright false is told here. That is the answer for a plan that was deleted meanwhile,
  // for which no done text was given.
  if (isThere === false) services.get(toastCenterKey).showErrorToast(failedText);
}
