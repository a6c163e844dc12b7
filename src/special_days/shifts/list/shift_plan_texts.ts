import type { DateTime } from '../../../base/time/date_time.ts';
import { compactDateKey } from '../../../calendar_core/days/calendar_dates.ts';
import { cycleOf, type ShiftPlan } from '../plan/shift_plan.ts';

/** First and last day of a plan: 2025.03.01 - 2025.08.31 */
export function shiftPlanRange({ start, end }: ShiftPlan): string {
  return `${dottedDate(start)} - ${dottedDate(end)}`;
}

/** A plan in numbers: 31天 · 2个循环班次 · 2个自定义日期 */
export function shiftPlanSummary({ start, end, workList, dateWorkMap }: ShiftPlan): string {
  const dayCount = start && end ? end.daysSince(start) + 1 : 0;
  const shiftCount = cycleOf(workList).filter(({ skip }) => !skip).length;
  return [
    dayCount > 0 && `${dayCount}天`,
    `${shiftCount}个循环班次`,
    dateWorkMap.size > 0 && `${dateWorkMap.size}个自定义日期`,
  ]
    .filter(Boolean)
    .join(' · ');
}

/** The one character on the badge of a plan. */
export function shiftPlanInitial(name: string): string {
  return [...name.trim()][0] ?? '排';
}

function dottedDate(day: DateTime | null): string {
  return day ? compactDateKey(day).replace(/(..)(..)$/, '.$1.$2') : '';
}
