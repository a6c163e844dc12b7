import type { DateTime } from '../../base/time/date_time.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { RepeatingItem } from '../../calendar_core/recurrence/repeating_item.ts';

/** The days of a series between two of them, both included, without those that it leaves out. */
export function daysOfSeries(
  expander: RecurrenceExpander,
  series: RepeatingItem,
  from: DateTime,
  to: DateTime,
): readonly DateTime[] {
  const { start } = series;
  if (!start) return [];
  const isWithin = (day: DateTime) => day.epochDay >= from.epochDay && day.epochDay <= to.epochDay;
  // An occurrence counts from midnight on, whatever the time of the bounds.
  const later = expander.expandOccurrences(series, from.date, to.date.addDays(1).add(-1));
  return [start, ...later].filter(day => isWithin(day) && !expander.isSkippedOccurrenceDate(series, day));
}
