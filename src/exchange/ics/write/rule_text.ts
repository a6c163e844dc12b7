import { Month } from '../../../app_state/enumerations.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import { compactDateKey } from '../../../calendar_core/days/calendar_dates.ts';
import { formatIcsDateTime } from '../../../calendar_core/ics/values.ts';
import { untilEndOfDay } from '../../../calendar_core/recurrence/occurrence_times.ts';
import type { MonthlyRule, RecurrenceRule } from '../../../calendar_core/recurrence/recurrence_rule.ts';
import type { ZonedSpan } from '../../../calendar_core/recurrence/repeating_item.ts';
import { zonedWallTimeToUtc } from '../../../calendar_core/time/zone_conversion.ts';

/** What the text of a rule depends on beside the rule. */
type RepeatedSpan = Pick<ZonedSpan, 'start' | 'startTimezone' | 'startTimezoneDefinition' | 'allDay'>;

/** The RRULE of an item. Other programs know no statutory days: for them a workday is one from Monday to Friday. */
export function writeIcsRecurrenceRule(rule: RecurrenceRule, item: RepeatedSpan): string {
  const { frequency, interval, until, count, ...days } = withoutDateFilter(rule);
  return [
    `RRULE:FREQ=${frequency.toUpperCase()}`,
    ...(interval > 1 ? [`INTERVAL=${interval}`] : []),
    ...dayParts({ frequency, ...days }, item.start),
    ...(until ? [`UNTIL=${untilText(until, item)}`] : count ? [`COUNT=${count}`] : []),
  ].join(';');
}

function withoutDateFilter(rule: RecurrenceRule): RecurrenceRule {
  const { frequency, dateFilter } = rule;
  if (!dateFilter || frequency !== 'daily') return rule;
  return rule.copyWith({
    frequency: 'weekly',
    interval: 1,
    byWeekdays: dateFilter === 'legalWorkday' ? ['mo', 'tu', 'we', 'th', 'fr'] : ['sa', 'su'],
  });
}

type DayFields = Pick<RecurrenceRule, 'frequency' | 'byWeekdays' | 'weekStart' | 'monthlyType' | 'byMonths'>;

function dayParts(
  { frequency, byWeekdays, weekStart, monthlyType, byMonths }: DayFields,
  start: DateTime | null,
): readonly string[] {
  switch (frequency) {
    case 'daily':
      return [];
    case 'weekly':
      return byWeekdays?.length
        ? [`BYDAY=${byWeekdays.join().toUpperCase()}`, `WKST=${weekStart.toUpperCase()}`]
        : [];
    case 'monthly':
      return dayInMonth(monthlyType);
    case 'yearly': {
      const months = byMonths?.map(month => Month.indexOf(month) + 1) ?? [];
      // Without its month a day would return in each of them.
      if (months.length === 0 && monthlyType && start) months.push(start.month);
      return [...(months.length > 0 ? [`BYMONTH=${months.join()}`] : []), ...dayInMonth(monthlyType)];
    }
  }
}

function dayInMonth(rule: MonthlyRule | null): readonly string[] {
  if (!rule) return [];
  return rule.type === 'MonthlyDay'
    ? [`BYMONTHDAY=${rule.days.join()}`]
    : [`BYDAY=${rule.weekNumber}${rule.weekday.toUpperCase()}`];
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
