import { PageKey, pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { ShiftPlan } from './plan/shift_plan.ts';

export interface ShiftCalendarOptions {
  /** Id of the plan. If missing, the one on the calendar. */
  readonly planId?: number | undefined;
  /** The chosen day. If missing, today. */
  readonly day?: DateTime | undefined;
}

/** 排班日历 */
export const shiftCalendarPageKey = new PageKey<ShiftCalendarOptions>('arrange');
/** 排班管理 */
export const shiftPlanListPageKey = new PageKey('shift_plans');
/** The form of a plan, opened with its id, or with null for a new one. */
export const shiftPlanEditorPageKey = new PageKey<number | null>('shift_plan_editor');

/** Opens the form of a plan, or of a new one. */
export function openShiftPlanEditor(services: Services, plan: ShiftPlan | null = null): void {
  services.get(pageOpenerKey).open(shiftPlanEditorPageKey, plan?.id ?? null);
}
