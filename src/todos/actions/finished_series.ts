import { DateTime } from '../../base/time/date_time.ts';
import { lastCalendarYear } from '../../calendar_core/days/calendar_dates.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { daysOfSeries } from '../../events/series/series_days.ts';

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

/**
 * The done days that are left. The last of them may lie before the mark, where later ones were deleted or went to
 * another series.
 */
export function doneDays(expander: RecurrenceExpander, todo: TodoItem): readonly DateTime[] {
  const { start, repeatOffsetDate: mark } = todo;
  return start && mark ? daysOfSeries(expander, todo, start, mark) : [];
}

/** Marks a series as completed, or open again, by its last day: one that was cut short may be finished by that. */
export function withFinishedMark(expander: RecurrenceExpander, todo: TodoItem, now: DateTime): TodoItem {
  if (!todo.recurrence) return todo;
  const isCompleted = isSeriesFinished(expander, todo);
  if (isCompleted === todo.isCompleted) return todo;
  return todo.copyWith({ isCompleted, completedAt: isCompleted ? now : null });
}
