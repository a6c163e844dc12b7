import type { DateTime } from '../../base/time/date_time.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import type { RepeatingItem } from '../../calendar_core/recurrence/repeating_item.ts';
import { patternOf } from '../../calendar_core/recurrence/rule_pattern.ts';

/**
 * Months and weekdays do not keep step: of second Tuesdays that become Wednesdays some go a day ahead, others six days
 * back.
 */
export function mostDaysBeside(rule: RecurrenceRule, isTogether: boolean): number {
  return isTogether && (rule.frequency === 'monthly' || rule.frequency === 'yearly') ? 7 : 0;
}

/**
 * The first day of a series that has the shown day too: the `expected` one if it suits the rule, else one right beside it
 * where all days have moved together, else the next. Every second week that is picked in a later week may have to begin
 * a week later.
 */
export function firstFittingStart(
  expected: DateTime,
  shownStart: DateTime,
  seriesFrom: (start: DateTime) => RepeatingItem,
  isTogether: boolean,
): DateTime {
  const { recurrence: rule, specialData } = seriesFrom(shownStart);
  if (!rule || expected.isSameDay(shownStart)) return shownStart;
  const besides = mostDaysBeside(rule, isTogether);
  const earliest = expected.addDays(-besides);
  const pattern = patternOf(rule, shownStart, specialData);
  const lastPeriod = pattern.periodOf(shownStart);
  const days: number[] = [];
  for (let period = pattern.periodOf(earliest); period <= lastPeriod; period++) {
    days.push(...pattern.daysOf(period));
  }
  const distanceOf = (day: number) => Math.abs(day - expected.epochDay);
  const starts = days
    .filter(day => day >= earliest.epochDay && day < shownStart.epochDay)
    .sort((a, b) => distanceOf(a) - distanceOf(b))
    .map(day => shownStart.addDays(day - shownStart.epochDay));
  return starts.find(start => namesDay(seriesFrom(start), shownStart)) ?? shownStart;
}

/** A series of so many times that the shown day would come too late begins later. */
export function startWithinCount(
  expander: RecurrenceExpander,
  series: RepeatingItem,
  shownStart: DateTime,
): DateTime {
  const { start, recurrence: rule } = series;
  if (!start || !rule?.count || start.isSameDay(shownStart)) return start ?? shownStart;
  const endless = { ...series, recurrence: rule.copyWith({ count: null }) };
  const dates = [start, ...expander.expandOccurrences(endless, start, shownStart, { ignoreSkipRules: true })];
  return dates[Math.max(dates.length - rule.count, 0)] ?? start;
}

/** Whether a rule names a date of its series. A series may begin on a day that it does not name. */
export function namesDay({ start, recurrence, specialData }: RepeatingItem, date: DateTime): boolean {
  if (!start || !recurrence) return false;
  const pattern = patternOf(recurrence, start, specialData);
  return pattern.daysOf(pattern.periodOf(date)).includes(date.epochDay);
}
