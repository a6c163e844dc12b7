import { DateTime } from '../../base/time/date_time.ts';
import { lastCalendarYear } from '../../calendar_core/days/calendar_dates.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { RepeatingItem } from '../../calendar_core/recurrence/repeating_item.ts';

/** The start of the occurrence on that day. Only the day of an exclusion counts, but calendar files want its time. */
export function exclusionDateFor({ start }: RepeatingItem, date: DateTime): DateTime {
  return start ? start.addDays(date.daysSince(start)) : date;
}

/** The excluded days of a series that no longer occurs on these. */
export function exDatesWith(series: RepeatingItem, ...dates: readonly DateTime[]): readonly DateTime[] {
  const exDates = series.exDates ?? [];
  const added = dates.filter(date => !exDates.some(exDate => exDate.isSameDay(date)));
  return [...exDates, ...added.map(date => exclusionDateFor(series, date))];
}

export function exDatesBefore({ exDates }: RepeatingItem, date: DateTime): readonly DateTime[] {
  return (exDates ?? []).filter(exDate => exDate.epochDay < date.epochDay);
}

/** Whether a series has lost all its days, one by one or with a cut. */
export function isUsedUp(expander: RecurrenceExpander, series: RepeatingItem): boolean {
  const { start, recurrence: rule } = series;
  if (!start || !rule || (rule.until === null && rule.count === null)) return false;
  return [start, ...expander.expandOccurrences(series, start, DateTime.wall(lastCalendarYear + 1))].every(
    date => expander.isSkippedOccurrenceDate(series, date),
  );
}
