import { FormatError } from '../../base/text/format_error.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { addMonthsClamped, maxCalcDate, minCalcDate, requireCalcDate } from './calc_dates.ts';
import type { WorkdayRules } from './workday_rules.ts';

/** The units in the order of their control. */
export const shiftUnits = { day: '天', week: '周', month: '月', year: '年' };
export type ShiftUnit = keyof typeof shiftUnits;

export type ShiftAmounts = Readonly<Record<ShiftUnit, number>>;
export const mostShiftAmount = 999_999;

/** What becomes of a result that is a rest day, in the order of the menu. */
export const dateRestPolicies = { keep: '保持日期', next: '顺延至工作日', previous: '提前至工作日' };
export type DateRestPolicy = keyof typeof dateRestPolicies;

export interface DateShift {
  readonly start: DateTime;
  readonly backward: boolean;
  readonly amounts: ShiftAmounts;
  readonly countDaysAsWorkdays: boolean;
  readonly policy: DateRestPolicy;
}

export interface ShiftResult {
  readonly date: DateTime;
  /** The date after years and months were added. They may end in a month that is too short for the day. */
  readonly afterMonths: DateTime;
  readonly monthEndClamped: boolean;
  readonly beforeRestDayMove: DateTime;
  readonly movedOffRestDay: boolean;
  /** Whether workdays were counted in years whose days off are not known. */
  readonly isUnpublished: boolean;
}

/** Moves a date: first by years and months, then by weeks, then by days. It fails with a text for the user. */
export function shiftDate(rules: WorkdayRules, shift: DateShift): ShiftResult {
  const { backward, amounts, countDaysAsWorkdays, policy } = shift;
  if (Object.values(amounts).some(isAmountOutOfRange)) {
    throw new FormatError(`请输入 0—${mostShiftAmount} 之间的整数`);
  }
  const start = requireCalcDate(shift.start);
  const sign = backward ? -1 : 1;
  const afterMonths = addMonthsClamped(start, sign * (amounts.month + amounts.year * 12));
  const afterWeeks = addCalcDays(afterMonths, sign * amounts.week * 7);
  const beforeRestDayMove = countDaysAsWorkdays
    ? addWorkdays(rules, afterWeeks, sign * amounts.day)
    : addCalcDays(afterWeeks, sign * amounts.day);

  let date = beforeRestDayMove;
  while (policy !== 'keep' && !rules.isWorkday(date)) date = addCalcDays(date, policy === 'next' ? 1 : -1);

  const walksWorkdays = countDaysAsWorkdays && amounts.day > 0;
  const firstAsked = walksWorkdays ? afterWeeks.addDays(sign) : beforeRestDayMove;
  return {
    date,
    afterMonths,
    monthEndClamped: afterMonths.day !== start.day,
    beforeRestDayMove,
    movedOffRestDay: !date.isSameDay(beforeRestDayMove),
    isUnpublished: (walksWorkdays || policy !== 'keep') && rules.isUnpublished(firstAsked, date),
  };
}

function isAmountOutOfRange(amount: number): boolean {
  return amount < 0 || amount > mostShiftAmount;
}

function addCalcDays(date: DateTime, days: number): DateTime {
  return requireCalcDate(date.addDays(days));
}

/** The date that lies so many workdays away. The first date itself does not count. */
function addWorkdays(rules: WorkdayRules, date: DateTime, workdays: number): DateTime {
  const step = Math.sign(workdays);
  const end = step < 0 ? minCalcDate : maxCalcDate;
  if (Math.abs(end.daysSince(date)) < Math.abs(workdays)) {
    throw new FormatError('工作日推算超出 1900—2100 年，请减小推算量');
  }
  let day = date;
  for (let left = Math.abs(workdays); left > 0; ) {
    day = addCalcDays(day, step);
    if (rules.isWorkday(day)) left--;
  }
  return day;
}
