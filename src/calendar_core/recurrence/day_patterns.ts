import { Month, Weekday } from '../../app_state/enumerations.ts';
import { type DateTime, epochDayOf } from '../../base/time/date_time.ts';
import { weekColumnOfDate } from '../days/weeks.ts';
import type { MonthlyRule, MonthlyWeekday, RecurrenceRule } from './recurrence_rule.ts';

/**
 * The days that a rule names, one period (of so many days, weeks, months or years) after the other. Period 0 holds the
 * first day of the series. Days are counted since 1970-01-01: a month page asks for thousands of them.
 */
export interface DayPattern {
  /**
   * The days of a period in ascending order, each once. Those of period 0 may lie before the first day of the series.
   */
  daysOf(period: number): readonly number[];
  /** The period that holds the date, or the last one before it. */
  periodOf(date: DateTime): number;
  /**
   * How many days after the first one lie in the periods before this one. Missing where only a walk through them tells.
   */
  countBefore?(period: number): number;
}

export function dayPatternOf(rule: RecurrenceRule, start: DateTime): DayPattern {
  switch (rule.frequency) {
    case 'daily':
      return dailyPattern(rule, start);
    case 'weekly':
      return weeklyPattern(rule, start);
    case 'monthly':
      return monthlyPattern(rule, start);
    case 'yearly':
      return repeatsOwnDate(rule, start) ? anniversaryPattern(rule, start) : yearlyPattern(rule, start);
  }
}

function dailyPattern({ interval }: RecurrenceRule, { epochDay }: DateTime): DayPattern {
  return {
    countBefore: period => Math.max(period - 1, 0),
    daysOf: period => [epochDay + period * interval],
    periodOf: date => Math.floor((date.epochDay - epochDay) / interval),
  };
}

function weeklyPattern(rule: RecurrenceRule, start: DateTime): DayPattern {
  const { interval, byWeekdays } = rule;
  const weekStart = Weekday.indexOf(rule.weekStart);
  const ownColumn = weekColumnOfDate(start, weekStart + 1);
  const firstWeek = start.epochDay - ownColumn;
  const columns = byWeekdays?.length
    ? byWeekdays.map(weekday => (Weekday.indexOf(weekday) - weekStart + 7) % 7).sort((a, b) => a - b)
    : [ownColumn];
  const passedColumns = columns.filter(column => column <= ownColumn).length;
  return {
    countBefore: period => Math.max(period * columns.length - passedColumns, 0),
    daysOf: period => columns.map(column => firstWeek + period * interval * 7 + column),
    periodOf: date => Math.floor((date.epochDay - firstWeek) / (interval * 7)),
  };
}

function monthlyPattern({ interval, monthlyType }: RecurrenceRule, start: DateTime): DayPattern {
  // Months are counted from the year 0 on: the 13th is January of the year 1.
  const firstMonth = start.year * 12 + start.month;
  return {
    daysOf: period => daysOfMonth(0, firstMonth + period * interval, monthlyType, start.day),
    periodOf: date => Math.floor((date.year * 12 + date.month - firstMonth) / interval),
  };
}

/** A yearly rule without months of its own means the month of the start. */
function yearlyPattern({ interval, byMonths, monthlyType }: RecurrenceRule, start: DateTime): DayPattern {
  const months = byMonths?.length
    ? byMonths.map(month => Month.indexOf(month) + 1).sort((a, b) => a - b)
    : [start.month];
  return {
    daysOf: period =>
      months.flatMap(month => daysOfMonth(start.year + period * interval, month, monthlyType, start.day)),
    periodOf: date => Math.floor((date.year - start.year) / interval),
  };
}

/** Repeats the same date every year. 29 February is 1 March in common years, as birthdays have it. */
function anniversaryPattern({ interval }: RecurrenceRule, { year, month, day }: DateTime): DayPattern {
  return {
    countBefore: period => Math.max(period - 1, 0),
    daysOf: period => [epochDayOf(year + period * interval, month, day)],
    periodOf: date => Math.floor((date.year - year) / interval),
  };
}

/** Whether a yearly rule says no more than its start does: the forms and the cloud write month and day out. */
export function repeatsOwnDate({ byMonths, monthlyType }: RecurrenceRule, start: DateTime): boolean {
  return (
    (byMonths ?? []).every(month => Month.indexOf(month) + 1 === start.month) &&
    (monthlyType === null ||
      (monthlyType.type === 'MonthlyDay' && monthlyType.days.every(day => day === start.day)))
  );
}

function daysOfMonth(year: number, month: number, rule: MonthlyRule | null, ownDay: number): number[] {
  const firstDay = epochDayOf(year, month, 1);
  const length = epochDayOf(year, month + 1, 1) - firstDay;
  if (rule?.type === 'MonthlyWeekday') return weekdayOfMonth(firstDay, length, rule);
  return monthDays(firstDay, length, rule?.days ?? [ownDay]);
}

/** The day of the month with this weekday. None where the month has too few of them. */
function weekdayOfMonth(firstDay: number, length: number, { weekNumber, weekday }: MonthlyWeekday): number[] {
  // 1970-01-01 was a Thursday.
  const first = (((Weekday.indexOf(weekday) - firstDay - 3) % 7) + 7) % 7;
  const count = Math.ceil((length - first) / 7);
  const index = weekNumber < 0 ? count + weekNumber : weekNumber - 1;
  return index >= 0 && index < count ? [firstDay + first + index * 7] : [];
}

/** Days beyond the end of a short month fall on its last day. */
export function monthDays(firstDay: number, length: number, numbers: readonly number[]): number[] {
  const days = numbers.map(number => (number < 0 ? length + 1 + number : Math.min(number, length)));
  return [...new Set(days)]
    .filter(day => day > 0)
    .sort((a, b) => a - b)
    .map(day => firstDay + day - 1);
}
