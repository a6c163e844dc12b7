import { Weekday } from '../../app_state/enumerations.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import type { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';

/** What repeats on workdays skips the statutory days off, and what repeats on days off the make-up workdays. */
export function alignLegalDayMode(
  rule: RecurrenceRule,
  start: DateTime | null,
  statutoryDays: StatutoryDayTable,
): RecurrenceRule {
  if (!rule.skipHolidays && !rule.skipAdjustedWorkdays) return rule;
  if (rule.dateFilter) return rule.copyWith({ skipHolidays: false, skipAdjustedWorkdays: false });
  const skipHolidays = isWorkdayRule(rule, start, statutoryDays);
  return rule.copyWith({ skipHolidays, skipAdjustedWorkdays: !skipHolidays });
}

export function isWorkdayRule(
  rule: RecurrenceRule,
  date: DateTime | null,
  statutoryDays: StatutoryDayTable,
): boolean {
  const { frequency, byWeekdays, dateFilter, skipHolidays, skipAdjustedWorkdays } = rule;
  if (dateFilter) return dateFilter === 'legalWorkday';
  const weekdays = frequency === 'weekly' ? (byWeekdays ?? []) : [];
  const areWorkdays = new Set(weekdays.map(weekday => Weekday.indexOf(weekday) < 5));
  if (areWorkdays.size === 1) return areWorkdays.has(true);
  // Once chosen it holds, also when the start moves to a day off.
  if (skipHolidays !== skipAdjustedWorkdays) return skipHolidays;
  return date ? statutoryDays.isLegalWorkday(date.toDeviceTime()) : true;
}
