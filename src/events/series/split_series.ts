import { DateTime } from '../../base/time/date_time.ts';
import { lastCalendarYear } from '../../calendar_core/days/calendar_dates.ts';
import type { DayPattern } from '../../calendar_core/recurrence/day_patterns.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import type { RepeatingItem } from '../../calendar_core/recurrence/repeating_item.ts';
import { patternOf } from '../../calendar_core/recurrence/rule_pattern.ts';
import type { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';

/** The rule of a series whose last day is the one before this date. */
export function seriesRuleEndingBefore(rule: RecurrenceRule, date: DateTime): RecurrenceRule {
  return rule.copyWith({ until: date.date.addDays(-1), count: null });
}

/**
 * The rule with what is left of the series' own end on this date: a count without the occurrences before, a last day
 * moved as far as the date. An end that the user has changed stays.
 */
export function adjustRuleForSplit(
  expander: RecurrenceExpander,
  series: RepeatingItem,
  date: DateTime,
  newStart: DateTime,
  rule: RecurrenceRule,
): RecurrenceRule {
  const { start, recurrence: old } = series;
  if (rule.count !== null && rule.count === old?.count) {
    if (!start || date.daysSince(start) <= 0) return rule;
    const passed = expander.expandOccurrences(series, start, date.date.add(-1), { ignoreSkipRules: true });
    return rule.copyWith({ count: Math.max(rule.count - passed.length - 1, 1) });
  }
  if (rule.until?.equals(old?.until)) {
    return rule.copyWith({ until: rule.until.addDays(newStart.daysSince(date)) });
  }
  return rule;
}

/** Where the excluded days of a series went, by the old day since 1970. */
export type CarriedDays = ReadonlyMap<number, DateTime>;

/**
 * Where the excluded days of a series went when it goes on as another one from this date on: the third occurrence, once
 * cancelled, stays cancelled as the third.
 */
export function carryExceptionDates(
  expander: RecurrenceExpander,
  series: RepeatingItem,
  date: DateTime,
  next: RepeatingItem,
): CarriedDays {
  const excluded = (series.exDates ?? []).filter(exDate => exDate.daysSince(date) >= 0);
  const { start, recurrence: rule } = next;
  if (excluded.length === 0 || !start || !rule) return new Map();

  const options = { ignoreSkipRules: true };
  const lastDay = Math.max(...excluded.map(exDate => exDate.epochDay));
  const oldDays = [
    date.epochDay,
    ...expander
      .expandOccurrences(series, date.date.addDays(1), DateTime.ofEpochDay(lastDay + 1).add(-1), options)
      .map(occurrence => occurrence.epochDay),
  ];
  const count = Math.min(rule.count ?? oldDays.length, oldDays.length);
  const limited = { ...next, recurrence: rule.copyWith({ count }) };
  const end = DateTime.wall(lastCalendarYear + 1);
  const newDates = [start, ...expander.expandOccurrences(limited, start, end, options)];
  const places = excluded.map(({ epochDay }) => [epochDay, newDates[oldDays.indexOf(epochDay)]] as const);
  return new Map(places.filter((place): place is [number, DateTime] => place[1] !== undefined));
}

/** Where a series begins when its occurrence of this date moves to another start: as many days later or earlier. */
export function shiftSeriesStart(
  series: RepeatingItem,
  date: DateTime,
  newStart: DateTime,
  newRule: RecurrenceRule,
  newSpecialData: SpecialDateData | null,
): DateTime {
  const { start, recurrence: rule, specialData } = series;
  if (!start || !rule || date.isSameDay(start)) return newStart;
  const shifted = newStart.addDays(start.daysSince(date));
  const hasSameRhythm = rule.frequency === newRule.frequency && rule.interval === newRule.interval;
  if (newStart.isSameDay(date) || !hasSameRhythm) return shifted;

  // Months and weekdays do not keep step: second Tuesdays that become Wednesdays begin on a second Wednesday.
  const before = patternOf(rule, start, specialData);
  const after = patternOf(newRule, newStart, newSpecialData);
  const [day] = after.daysOf(-before.periodOf(date));
  if (day === undefined || !namesOnly(before, start) || !namesOnly(after, newStart)) return shifted;
  return newStart.addDays(day - newStart.epochDay);
}

/** Whether the date is the one day of its month, week or year that a rule names. */
function namesOnly(pattern: DayPattern, { epochDay }: DateTime): boolean {
  const [day, ...others] = pattern.daysOf(0);
  return day === epochDay && others.length === 0;
}
