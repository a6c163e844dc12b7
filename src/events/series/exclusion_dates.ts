import type { DateTime } from '../../base/time/date_time.ts';
import type { RepeatingItem } from '../../calendar_core/recurrence/repeating_item.ts';

/** The start of the occurrence on that day. Only the day of an exclusion counts, but calendar files want its time. */
export function exclusionDateFor({ start }: RepeatingItem, date: DateTime): DateTime {
  return start ? start.addDays(date.daysSince(start)) : date;
}

/** The excluded days of a series that no longer occurs on this one. */
export function exDatesWith(series: RepeatingItem, date: DateTime): readonly DateTime[] {
  const exDates = series.exDates ?? [];
  return exDates.some(exDate => exDate.isSameDay(date))
    ? exDates
    : [...exDates, exclusionDateFor(series, date)];
}

export function exDatesBefore({ exDates }: RepeatingItem, date: DateTime): readonly DateTime[] {
  return (exDates ?? []).filter(exDate => exDate.epochDay < date.epochDay);
}
