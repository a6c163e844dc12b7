/*
 * Builds the plan proposed in an empty form, with four kinds that take turns and a fifth, 跳过, that
 * has no place in the cycle yet.
 */
import type { DateTime } from '../../../base/time/date_time.ts';
import { dayInMonth } from '../../../month_grid/month_geometry.ts';
import { noShiftColor, ShiftKind } from '../plan/shift_kind.ts';
import { ShiftPlan } from '../plan/shift_plan.ts';

/** The plan with which the form of a new one begins: half a year from today. */
export function newShiftPlan(today: DateTime): ShiftPlan {
  // The end is first set to day 1, so that a long month cannot run over into the next; dayInMonth
  // then fits the day in. From 31 August 2025, month 14 is February 2026 and the end is the 28th.
  return new ShiftPlan({
    name: '我的排班',
    start: today,
    end: dayInMonth(today.with({ day: 1, month: today.month + 6 }), today.day),
    workList: [
      new ShiftKind({ id: 1, name: '早班', color: 0xff3b82f6, index: 1 }),
      new ShiftKind({ id: 2, name: '白班', color: 0xff22c55e, index: 2 }),
      new ShiftKind({ id: 3, name: '夜班', color: 0xff8b5cf6, index: 3 }),
      new ShiftKind({ id: 4, name: '休息', color: 0xff10b981, index: 4 }),
      new ShiftKind({ id: 5, name: '跳过', color: noShiftColor, skip: true }),
    ],
  });
}
