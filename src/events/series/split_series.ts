import type { DateTime } from '../../base/time/date_time.ts';
import { lastDayOf } from '../../calendar_core/recurrence/occurrence_times.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import type { RepeatingItem } from '../../calendar_core/recurrence/repeating_item.ts';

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
  // An end with a time of its own would cut off the last day of what begins later now.
  const last = rule.until?.equals(old?.until) ? lastDayOf(series) : null;
  return last ? rule.copyWith({ until: last.addDays(newStart.daysSince(date)) }) : rule;
}
