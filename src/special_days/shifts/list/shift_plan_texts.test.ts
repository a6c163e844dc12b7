/*
 * Checks the range, the counts and the badge character that the list shows for a plan.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../../base/time/date_time.ts';
import { ShiftKind } from '../plan/shift_kind.ts';
import { ShiftPlan } from '../plan/shift_plan.ts';
import { shiftPlanInitial, shiftPlanRange, shiftPlanSummary } from './shift_plan_texts.ts';

const plan = new ShiftPlan({ start: DateTime.wall(2025, 3, 1), end: DateTime.wall(2025, 3, 31) });

test('what the list says of a plan', () => {
  // The ids run from 0 to 3. Index 0 keeps the last kind out of the cycle and the second is a
  // skip, so two of four count.
  const workList = [1, 2, 3, 0].map((index, id) => new ShiftKind({ id, index, skip: index === 2 }));
  const filled = plan.copyWith({ workList, dateWorkMap: new Map([['20250302', 1]]) });
  expect(shiftPlanRange(filled)).toBe('2025.03.01 - 2025.03.31');
  expect(shiftPlanSummary(filled)).toBe('31天 · 2个循环班次 · 1个自定义日期');
  // The end lies 28 days before the start, which gives -27 days, and the day part is dropped.
  expect(shiftPlanSummary(plan.copyWith({ end: DateTime.wall(2025, 2, 1) }))).toBe('0个循环班次');
  // 𠮷 takes two UTF-16 units, so name[0] would cut it in half.
  expect([' 早班', '𠮷野家', ' '].map(shiftPlanInitial)).toEqual(['早', '𠮷', '排']);
});
