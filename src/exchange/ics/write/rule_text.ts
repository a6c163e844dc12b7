import { Month } from '../../../app_state/enumerations.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import { compactDateKey } from '../../../calendar_core/days/calendar_dates.ts';
import { writtenMonthDays } from '../../../calendar_core/ics/month_days.ts';
import { formatIcsDateTime } from '../../../calendar_core/ics/values.ts';
import { repeatsOwnDate } from '../../../calendar_core/recurrence/day_patterns.ts';
import { untilEndOfDay } from '../../../calendar_core/recurrence/occurrence_times.ts';
import type { RecurrenceRule } from '../../../calendar_core/recurrence/recurrence_rule.ts';
import type { ZonedSpan } from '../../../calendar_core/recurrence/repeating_item.ts';
import { zonedWallTimeToUtc } from '../../../calendar_core/time/zone_conversion.ts';

/** What the text of a rule depends on beside the rule. */
type RepeatedSpan = Pick<ZonedSpan, 'start' | 'startTimezone' | 'startTimezoneDefinition' | 'allDay'>;

/** The RRULE of an item. Other programs know no statutory days: for them a workday is one from Monday to Friday. */
export function writeIcsRecurrenceRule(rule: RecurrenceRule, item: RepeatedSpan): string {
  const { until, count } = rule;
  const end = until ? [`UNTIL=${untilText(until, item)}`] : count ? [`COUNT=${count}`] : [];
  return `RRULE:${[rhythmText(rule, item.start), ...end].join(';')}`;
}

/** The RRULE of an item without its end. Equal for rules with the same days. */
export function rhythmText(rule: RecurrenceRule, start: DateTime | null): string {
  return rhythmParts(rule.withoutDateFilter(), start).join(';');
}

function rhythmParts(rule: RecurrenceRule, start: DateTime | null): readonly string[] {
  const { frequency, interval, byWeekdays, weekStart } = rule;
  const begin = (name: string) => [`FREQ=${name}`, ...(interval > 1 ? [`INTERVAL=${interval}`] : [])];
  switch (frequency) {
    case 'daily':
      return begin('DAILY');
    case 'weekly': {
      const days = byWeekdays?.length
        ? [`BYDAY=${byWeekdays.join().toUpperCase()}`, `WKST=${weekStart.toUpperCase()}`]
        : [];
      return [...begin('WEEKLY'), ...days];
    }
    case 'monthly':
      return [...begin('MONTHLY'), ...dayParts(rule, start)];
    case 'yearly': {
      // Day 60 of the year is 29 February, and 1 March in common years.
      const isLeapDay = start?.month === 2 && start.day === 29 && repeatsOwnDate(rule, start);
      if (isLeapDay) return [...begin('YEARLY'), 'BYYEARDAY=60'];
      const months = rule.byMonths?.map(month => Month.indexOf(month) + 1) ?? [];
      const days = dayParts(rule, start);
      // Without its month a day would return in each of them.
      if (months.length === 0 && days.length > 0 && start) months.push(start.month);
      // By years, a position would be counted through all months.
      const isOfMonth = months.length > 1 && days.some(part => part.startsWith('BYSETPOS'));
      return [
        ...begin(isOfMonth ? 'MONTHLY' : 'YEARLY'),
        ...(months.length > 0 ? [`BYMONTH=${months.join()}`] : []),
        ...days,
      ];
    }
  }
}

function dayParts(rule: RecurrenceRule, start: DateTime | null): readonly string[] {
  const { monthlyType } = rule;
  if (monthlyType?.type === 'MonthlyWeekday') {
    return [`BYDAY=${monthlyType.weekNumber}${monthlyType.weekday.toUpperCase()}`];
  }
  const written = start && writtenMonthDays(rule, start);
  if (!written) return [];
  const { monthDays, positions } = written;
  return [
    `BYMONTHDAY=${monthDays.join()}`,
    ...(positions.length > 0 ? [`BYSETPOS=${positions.join()}`] : []),
  ];
}

function untilText(
  until: DateTime,
  { startTimezone, startTimezoneDefinition, allDay }: RepeatedSpan,
): string {
  const last = untilEndOfDay(until);
  if (allDay) return compactDateKey(last.toDeviceTime());
  if (!startTimezone) return formatIcsDateTime(last.toDeviceTime());
  return `${formatIcsDateTime(zonedWallTimeToUtc(last, startTimezone, startTimezoneDefinition))}Z`;
}
