import { Weekday } from '../../app_state/enumerations.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { type PickedDate, toSolarDate } from '../../calendar_core/lunar/picked_date.ts';
import { type MonthlyRule, RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { patternOf } from '../../calendar_core/recurrence/rule_pattern.ts';
import type { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';

export type SpecialRepeatChoice = 'single' | 'weekly' | 'monthly' | 'yearly';

/** How a countdown repeats, as its form shows it. */
export interface CountdownRepeat {
  /**
   * How often it repeats. Null for a rule from elsewhere that the form cannot show: that stays until the user chooses
   * another.
   */
  readonly choice: SpecialRepeatChoice | null;
  readonly interval: number;
  readonly weeklyDays: readonly Weekday[];
  /** Days of the month; -1 is the last one. */
  readonly monthlyDays: readonly number[];
  readonly monthlyByDate: boolean;
  readonly monthlyOrdinal: number;
  readonly monthlyWeekday: Weekday;
  readonly endMode: 'count' | 'until' | null;
  readonly count: number;
  readonly until: DateTime | null;
}

export const noRepeat: CountdownRepeat = {
  choice: 'single',
  interval: 1,
  weeklyDays: [],
  monthlyDays: [1],
  monthlyByDate: true,
  monthlyOrdinal: 1,
  monthlyWeekday: 'mo',
  endMode: null,
  count: 1,
  until: null,
};

export function countdownRepeatOf(rule: RecurrenceRule | null, date: PickedDate | null): CountdownRepeat {
  if (!rule) return noRepeat;
  const { frequency, interval, byWeekdays, monthlyType, count, until, dateFilter } = rule;
  const repeat: CountdownRepeat = {
    ...noRepeat,
    choice: frequency === 'daily' || dateFilter ? null : frequency,
    interval,
    weeklyDays: byWeekdays ?? [],
    endMode: count ? 'count' : until ? 'until' : null,
    count: count ?? noRepeat.count,
    until: count ? null : (until?.toDeviceTime().date ?? null),
  };
  if (frequency !== 'monthly') return repeat;
  if (monthlyType?.type === 'MonthlyWeekday' && !date?.isLunar) {
    const { weekNumber, weekday } = monthlyType;
    return { ...repeat, monthlyByDate: false, monthlyOrdinal: weekNumber, monthlyWeekday: weekday };
  }
  const ownDays = date ? [date.day] : noRepeat.monthlyDays;
  return { ...repeat, monthlyDays: monthlyType?.type === 'MonthlyDay' ? monthlyType.days : ownDays };
}

/** Whether the repeat ends on a day that the user has not named yet. */
export function isEndMissing({ choice, endMode, until }: CountdownRepeat): boolean {
  return choice !== 'single' && choice !== null && endMode === 'until' && until === null;
}

/** The rule for a repeat. What the form does not show stays as in the old rule, as long as the kind of repeat does. */
export function buildCountdownRepeatRule(
  repeat: CountdownRepeat,
  date: PickedDate | null,
  oldRule: RecurrenceRule | null,
): RecurrenceRule | null {
  const { choice, interval, endMode, count, until } = repeat;
  if (choice === null) return oldRule;
  if (choice === 'single') return null;
  const { weekStart, skipHolidays, skipAdjustedWorkdays } = oldRule ?? {};
  const base =
    oldRule?.frequency === choice && !oldRule.dateFilter
      ? oldRule
      : new RecurrenceRule({ frequency: choice, weekStart, skipHolidays, skipAdjustedWorkdays });
  return base.copyWith({
    interval,
    ...(choice === 'weekly' && { byWeekdays: weekdaysOf(repeat, date) }),
    ...(choice === 'monthly' && { monthlyType: monthlyTypeOf(repeat, date) }),
    count: endMode === 'count' ? count : null,
    until: endMode === 'until' ? until : null,
  });
}

/** The repeat after another kind was chosen. It begins with the day of the date. */
export function chooseRepeat(
  repeat: CountdownRepeat,
  choice: SpecialRepeatChoice,
  date: PickedDate | null,
): CountdownRepeat {
  if (choice === repeat.choice) return repeat;
  if (choice === 'weekly') {
    const weekday = weekdayOf(date) ?? repeat.weeklyDays[0] ?? 'mo';
    return { ...repeat, choice, weeklyDays: [weekday] };
  }
  if (choice === 'monthly' && date) return { ...repeat, choice, monthlyDays: [date.day] };
  return { ...repeat, choice };
}

/** The repeat after its date was changed. A day that was the date's own follows it. */
export function followDate(
  repeat: CountdownRepeat,
  former: PickedDate | null,
  date: PickedDate,
): CountdownRepeat {
  const { choice, weeklyDays, monthlyDays, monthlyByDate } = repeat;
  // The days are set when a kind of repeat is chosen.
  if (choice === 'single') return repeat;
  const isOtherCalendar = former?.isLunar !== date.isLunar;
  const isOwnWeekday = weeklyDays.length === 1 && (!former || weeklyDays[0] === weekdayOf(former));
  const isOwnDay = monthlyDays.length === 1 && monthlyDays[0] === former?.day;
  return {
    ...repeat,
    weeklyDays: isOwnWeekday ? [weekdayOf(date) ?? 'mo'] : weeklyDays,
    monthlyDays: isOtherCalendar || isOwnDay ? [date.day] : monthlyDays,
    monthlyByDate: monthlyByDate || date.isLunar,
  };
}

/**
 * The first day of the rule from `start` on. A series always shows the day on which it starts, so that must be one of
 * the rule.
 */
export function firstDayOfRule(
  rule: RecurrenceRule,
  start: DateTime,
  specialData: SpecialDateData,
): DateTime {
  if (rule.frequency !== 'weekly' && rule.frequency !== 'monthly') return start;
  const pattern = patternOf(rule.copyWith({ interval: 1 }), start, specialData);
  const firstPeriod = pattern.periodOf(start);
  // The next month with a 31st or a fifth Monday is at most a few months away.
  for (let period = firstPeriod; period < firstPeriod + 12; period++) {
    const day = pattern.daysOf(period).find(candidate => candidate >= start.epochDay);
    if (day !== undefined) return DateTime.ofEpochDay(day);
  }
  return start;
}

function weekdaysOf({ weeklyDays }: CountdownRepeat, date: PickedDate | null): readonly Weekday[] {
  return weeklyDays.length > 0 ? weeklyDays : [weekdayOf(date) ?? 'mo'];
}

function monthlyTypeOf(repeat: CountdownRepeat, date: PickedDate | null): MonthlyRule {
  const { monthlyByDate, monthlyDays, monthlyOrdinal, monthlyWeekday } = repeat;
  return monthlyByDate || date?.isLunar
    ? { type: 'MonthlyDay', days: monthlyDays }
    : { type: 'MonthlyWeekday', weekNumber: monthlyOrdinal, weekday: monthlyWeekday };
}

function weekdayOf(date: PickedDate | null): Weekday | null {
  const day = date && toSolarDate(date);
  return day ? Weekday.at(day.weekday - 1) : null;
}
