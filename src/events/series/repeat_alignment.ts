import type { Enumeration } from '../../app_state/enumeration.ts';
import { Month, Weekday } from '../../app_state/enumerations.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { daysInMonth } from '../../calendar_core/days/calendar_dates.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import type { MonthlyRule, RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { patternOf, returnsOnLunarDay } from '../../calendar_core/recurrence/rule_pattern.ts';
import type { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { lunarRepeatSpec } from './lunar_repeat_spec.ts';

/** What saving does to a rule that the user has picked: the days that it leaves open are those of the start. */
export function alignRepeatSettings(
  rule: RecurrenceRule,
  start: DateTime,
  specialData: SpecialDateData | null,
): RecurrenceRule {
  const filled = fillRepeatDefaults(rule, start);
  return returnsOnLunarDay(rule, specialData) ? withLunarDay(filled, start, specialData) : filled;
}

function fillRepeatDefaults(rule: RecurrenceRule, start: DateTime): RecurrenceRule {
  const { frequency, byWeekdays, byMonths } = rule;
  if (frequency === 'weekly' && !byWeekdays?.length) return rule.copyWith({ byWeekdays: [weekdayOf(start)] });
  if (frequency === 'yearly' && !byMonths?.length) return rule.copyWith({ byMonths: [monthOf(start)] });
  return rule;
}

/** The rule with the day of a new start. Several days, which the user picked on purpose, stay. */
export function alignRepeatToNewStart(
  rule: RecurrenceRule,
  start: DateTime,
  specialData: SpecialDateData | null,
): RecurrenceRule {
  const { frequency, byWeekdays, monthlyType, byMonths } = rule;
  if (returnsOnLunarDay(rule, specialData)) return withLunarDay(rule, start, specialData);
  if (frequency === 'weekly') {
    return hasSeveral(byWeekdays) ? rule : rule.copyWith({ byWeekdays: [weekdayOf(start)] });
  }
  if (frequency === 'daily' || hasSeveral(byMonths)) return rule;
  return rule.copyWith({
    monthlyType: placeInMonth(monthlyType, start),
    byMonths: frequency === 'yearly' ? [monthOf(start)] : byMonths,
  });
}

/** The rule of a series of which an occurrence goes to another day: all days that it names go along. */
export function shiftRuleForMovedStart(
  rule: RecurrenceRule,
  from: DateTime,
  to: DateTime,
  specialData: SpecialDateData | null,
): RecurrenceRule {
  const { frequency, interval, byWeekdays, byMonths, monthlyType, weekStart } = rule;
  const days = to.daysSince(from);
  if (days === 0) return rule;
  if (frequency === 'weekly' && byWeekdays?.length) {
    const shift = (weekday: Weekday) => memberAfter(Weekday, weekday, days);
    // With its first day the week keeps the same occurrences, which every second week depends on.
    const newWeekStart = interval > 1 ? shift(weekStart) : weekStart;
    return rule.copyWith({ byWeekdays: byWeekdays.map(shift), weekStart: newWeekStart });
  }
  const shifted = rule.copyWith({
    byMonths: byMonths?.map(month => memberAfter(Month, month, to.month - from.month)),
    monthlyType:
      monthlyType?.type === 'MonthlyDay' && hasSeveral(monthlyType.days)
        ? { ...monthlyType, days: movedMonthDays(rule, from, days, specialData) }
        : placeInMonth(monthlyType, to),
  });
  return alignRepeatToNewStart(shifted, to, specialData);
}

/** The numbers that the rule's days in this month have once all of them have moved. */
function movedMonthDays(
  rule: RecurrenceRule,
  date: DateTime,
  days: number,
  specialData: SpecialDateData | null,
): readonly number[] {
  const ownDays = patternOf(rule.copyWith({ frequency: 'monthly' }), date, specialData).daysOf(0);
  const moved = ownDays.map(day => DateTime.ofEpochDay(day + days));
  return moved.map(day => (specialData?.isLunar ? LunarDate.fromSolar(day) : day)?.day ?? day.day);
}

function memberAfter<Member extends string>(set: Enumeration<Member>, member: Member, steps: number): Member {
  const { length } = set.values;
  return set.at((((set.indexOf(member) + steps) % length) + length) % length);
}

/** 1 to 4, or -1 in the last seven days of the month. */
function weekOrdinalOfDate({ year, month, day }: DateTime): number {
  return daysInMonth(year, month) - day > 6 ? Math.ceil(day / 7) : -1;
}

function placeInMonth(rule: MonthlyRule | null, start: DateTime): MonthlyRule | null {
  if (rule?.type === 'MonthlyWeekday') {
    return { ...rule, weekNumber: weekOrdinalOfDate(start), weekday: weekdayOf(start) };
  }
  return rule && !hasSeveral(rule.days) ? { ...rule, days: [start.day] } : rule;
}

function withLunarDay(
  rule: RecurrenceRule,
  start: DateTime,
  specialData: SpecialDateData | null,
): RecurrenceRule {
  const { monthlyType } = rule;
  const day = lunarRepeatSpec({ start, end: null, recurrence: rule, specialData })?.lunarDay;
  const isSingleDay =
    monthlyType === null || (monthlyType.type === 'MonthlyDay' && !hasSeveral(monthlyType.days));
  return day && isSingleDay ? rule.copyWith({ monthlyType: { type: 'MonthlyDay', days: [day] } }) : rule;
}

function hasSeveral(values: readonly unknown[] | null): boolean {
  return values !== null && values.length > 1;
}

function weekdayOf(date: DateTime): Weekday {
  return Weekday.at(date.weekday - 1);
}

function monthOf(date: DateTime): Month {
  return Month.at(date.month - 1);
}
