import { DateTime } from '../../base/time/date_time.ts';
import type { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import type { DaySpan } from '../../storage/day_changes.ts';
import type { LeavePlan, LeavePlanData } from './leave_plan_data.ts';

/** How many days before and after the hint leave is looked for. */
const daysBefore = 30;
const daysAfter = 60;
/** How far a workday may be from the holiday that is meant by it. */
const mostDaysAway = 20;

/** A plan, or the text that says why there is none. */
export type LeavePlanResult = LeavePlanData | string;

/** Works out how a few days of leave make the most of a holiday. `hint` is a day in the holiday or near it. */
export function planLeaveAroundHoliday(
  days: StatutoryDayTable,
  hint: DateTime,
  holidayName: string,
  budget: number,
  today?: DateTime,
): LeavePlanResult {
  const window = { first: hint.epochDay - daysBefore, last: hint.epochDay + daysAfter };
  const workdays = new Set(daysOf(window).filter(day => days.isLegalWorkday(DateTime.ofEpochDay(day))));
  const run = runOfDaysOff(workdays, window, hint.epochDay);
  // A weekend is always near, but says nothing of a holiday whose days off are not published yet.
  if (!run || !daysOf(run).some(day => days.statutoryDayMark(DateTime.ofEpochDay(day)) === '休')) {
    return `在 ${holidayName} 附近未找到假期数据，当前本地数据库暂不包含该节假日的放假安排。`;
  }

  // Leave can be taken from tomorrow on.
  const open = { ...window, first: Math.max(window.first, (today?.epochDay ?? window.first - 1) + 1) };
  const plans = leavePlans(workdays, open, run, budget);
  const { first, last } = plans.at(-1)?.span ?? run;
  return {
    holidayName,
    holidayStart: DateTime.ofEpochDay(run.first),
    holidayEnd: DateTime.ofEpochDay(run.last),
    holidayDays: lengthOf(run),
    plans: plans.map(({ plan }) => plan),
    makeupWorkdays: daysOf({ first: first - 7, last: last + 7 })
      .map(DateTime.ofEpochDay)
      .filter(day => days.statutoryDayMark(day) === '班'),
  };
}

/** The days off in a row that hold a day, or the nearest ones; of two equally near, the later ones. */
function runOfDaysOff(workdays: ReadonlySet<number>, window: DaySpan, hint: number): DaySpan | null {
  const near = Array.from({ length: mostDaysAway }, (_, index) => [hint + index + 1, hint - index - 1]);
  const dayOff = [hint, ...near.flat()].find(day => !workdays.has(day));
  if (dayOff === undefined) return null;
  let { first, last } = { first: dayOff, last: dayOff };
  while (first > window.first && !workdays.has(first - 1)) first--;
  while (last < window.last && !workdays.has(last + 1)) last++;
  return { first, last };
}

/** The ways to take leave, up to the budget, that gain more days than they cost. */
function leavePlans(workdays: ReadonlySet<number>, window: DaySpan, run: DaySpan, budget: number) {
  const plans: { readonly span: DaySpan; readonly plan: LeavePlan }[] = [];
  for (let leave = 1; leave <= Math.min(budget, daysBefore + daysAfter); leave++) {
    const span = longestSpan(workdays, window, run, leave);
    const leaveDates = daysOf(span).filter(day => workdays.has(day));
    const before = plans.at(-1)?.plan ?? { leaveDays: 0, totalDays: lengthOf(run) };
    const cost = leaveDates.length - before.leaveDays;
    if (cost <= 0 || lengthOf(span) - before.totalDays <= cost) continue;
    const plan = {
      leaveDays: leaveDates.length,
      totalDays: lengthOf(span),
      extraFreeDays: lengthOf(span) - lengthOf(run) - leaveDates.length,
      start: DateTime.ofEpochDay(span.first),
      end: DateTime.ofEpochDay(span.last),
      leaveDates: leaveDates.map(DateTime.ofEpochDay),
    };
    plans.push({ span, plan });
  }
  return plans;
}

/**
 * The longest stretch of free days with so much leave. Of equally long ones it begins last: leave after a holiday is
 * preferred.
 */
function longestSpan(workdays: ReadonlySet<number>, window: DaySpan, run: DaySpan, leave: number): DaySpan {
  let longest = run;
  let left = leave;
  for (let first = run.first; first === run.first || first >= window.first; first--) {
    if (workdays.has(first)) left--;
    if (left < 0) break;
    const span = { first, last: lastDayWithin(workdays, window, run.last, left) };
    if (lengthOf(span) > lengthOf(longest)) longest = span;
  }
  return longest;
}

/** The last free day that can be reached with so much leave. */
function lastDayWithin(workdays: ReadonlySet<number>, window: DaySpan, from: number, leave: number): number {
  let left = leave;
  let last = from;
  while (last < window.last) {
    const isOver = last + 1 < window.first;
    if (workdays.has(last + 1) && (isOver || --left < 0)) break;
    last++;
  }
  return last;
}

function daysOf({ first, last }: DaySpan): readonly number[] {
  return Array.from({ length: last - first + 1 }, (_, index) => first + index);
}

function lengthOf({ first, last }: DaySpan): number {
  return last - first + 1;
}
