import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import { LeavePlanCardState } from './leave_plan_card.ts';
import { planLeaveAroundHoliday } from './plan_leave_around_holiday.ts';

function cardOf(hint: DateTime, budget: number, today?: DateTime): LeavePlanCardState {
  const plan = planLeaveAroundHoliday(new StatutoryDayTable(), hint, '节日', budget, today);
  if (typeof plan === 'string') throw new Error(plan);
  return new LeavePlanCardState({ plan });
}

/** The title of the month, the first and the last marked day, and the days of leave. */
function shown({ monthTitle, monthOptions }: LeavePlanCardState): string {
  const days = Array.from({ length: 60 }, (_, index) => DateTime.wall(2026, 12, 10 + index));
  const marked = days.filter(day => monthOptions.styleOf?.(day));
  const leave = marked.filter(day => monthOptions.styleOf?.(day)?.mark === '拼');
  return [monthTitle, marked[0]?.day, marked.at(-1)?.day, leave.map(({ day }) => day)].join(' ');
}

test('the month shows the plan with the most leave, then the one that is chosen', () => {
  const card = cardOf(DateTime.wall(2027), 12);
  expect(shown(card)).toBe('2026年12月 - 2027年1月 26 10 28,29,30,31,4,5,6,7,8');
  card.select(0);
  expect(shown(card)).toBe('2026年12月 - 2027年1月 26 3 28,29,30,31');
  expect(shown(cardOf(DateTime.wall(2027), 0))).toBe('2027年1月 1 3 ');
  // Nobody takes leave on days that are over.
  expect(shown(cardOf(DateTime.wall(2027), 5, DateTime.wall(2026, 12, 31)))).toMatch(/ 4,5,6,7,8$/);
});
