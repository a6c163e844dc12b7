import type { DateTime } from '../../base/time/date_time.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { daysOfSeries } from '../../events/series/series_days.ts';

/** What a tick on one day of a repeating todo means for its other days, which share one mark. */
export interface SeriesTick {
  readonly day: DateTime;
  readonly isCompleting: boolean;
  /** Earlier days that are still open when this one is done. */
  readonly earlierOpen: number;
  /** Later days that are open again when this one is. */
  readonly laterDone: readonly DateTime[];
  /** The last day that stays done when this one is opened. */
  readonly lastDone: DateTime | null;
}

/** What a tick on this date means. Null when the todo does not occur on it: the tick changes nothing. */
export function seriesTick(
  expander: RecurrenceExpander,
  series: TodoItem,
  date: DateTime,
): SeriesTick | null {
  const { start, repeatOffsetDate: mark } = series;
  if (!start) return null;
  const isCompleting = !series.isCompletedFor(date);
  // All done days lie before the mark. When a later day is ticked, they need no look.
  const from = isCompleting && mark?.isAfter(start) ? mark : start;
  const last = !isCompleting && mark ? mark : date;
  const days = daysOfSeries(expander, series, from, last);
  const day = days.find(other => other.isSameDay(date));
  if (!day) return null;
  const earlier = days.filter(other => other.epochDay < day.epochDay);
  return {
    day,
    isCompleting,
    earlierOpen: isCompleting ? earlier.filter(other => !series.isCompletedFor(other)).length : 0,
    laterDone: isCompleting ? [] : days.filter(other => other.epochDay > day.epochDay),
    lastDone: isCompleting ? null : (earlier.at(-1) ?? null),
  };
}

/**
 * The series done through this day. Its sub-tasks are open again for the next day; a day that is opened has its own
 * again.
 */
export function withSeriesCompletedThrough(series: TodoItem, mark: DateTime | null): TodoItem {
  const isOpened = series.isCompletedFor(mark ? mark.addDays(1) : series.start);
  const checklist = series.checklist.map(entry => {
    const { isCompleted, completedAt } = entry;
    if (isOpened) return entry.copyWith({ isCompleted: isCompleted || completedAt !== null });
    return entry.copyWith({ isCompleted: false, completedAt: isCompleted ? (completedAt ?? mark) : null });
  });
  return series.copyWith({
    checklist,
    repeatOffsetDate: mark && endOfDay(mark),
    isCompleted: false,
    completedAt: null,
  });
}

/** The end of the last done day: so the cloud gives the mark back. */
export function endOfDay(day: DateTime): DateTime {
  return day.with({ hour: 23, minute: 59, second: 59, millisecond: 0, microsecond: 0 });
}
