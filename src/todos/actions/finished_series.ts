import { DateTime } from '../../base/time/date_time.ts';
import { lastCalendarYear } from '../../calendar_core/days/calendar_dates.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';

/** The days of a series between two of them, both included, without those that it leaves out. */
export function daysOfSeries(
  expander: RecurrenceExpander,
  series: TodoItem,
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

/** Whether the last day of a series with an end is done. Where no day is left at all, `whenNoneLeft` is the answer. */
export function isSeriesFinished(
  expander: RecurrenceExpander,
  todo: TodoItem,
  { whenNoneLeft = false } = {},
): boolean {
  const { start, recurrence: rule, repeatOffsetDate } = todo;
  if (!rule) return todo.isCompleted;
  if (!start || (rule.until === null && rule.count === null)) return false;
  const last = daysOfSeries(expander, todo, start, DateTime.wall(lastCalendarYear, 12, 31)).at(-1);
  if (!last) return whenNoneLeft;
  return repeatOffsetDate !== null && todo.isCompletedFor(last);
}
