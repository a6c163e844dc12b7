import type { DateTime } from '../../base/time/date_time.ts';
import { compactDateKey } from '../../calendar_core/days/calendar_dates.ts';
import type { TodoItem } from '../model/todo_item.ts';
import { carryExceptionDates, type SeriesMove } from './carried_days.ts';
import { changeOccurrence, type OccurrenceChange, scopeOf, seriesBefore } from './change_occurrence.ts';
import { exDatesWith, isUsedUp } from './exclusion_dates.ts';
import { daysOfSeries } from './series_days.ts';
import type { SeriesContext, SeriesScope, SeriesWrites } from './series_item.ts';

/** What to write when the user edits or moves a todo. */
export function changeTodoOccurrence(
  context: SeriesContext,
  change: OccurrenceChange<TodoItem>,
): SeriesWrites<TodoItem> {
  const scope = scopeOf(change.series, change.date, change.scope);
  const { series, added, move } = changeOccurrence(context, {
    ...change,
    edit(todo) {
      const day = scope === 'single' ? todo.copyWith({ checklist: todo.checklistFor() }) : todo;
      return withDoneDays(change.edit(day), todo, scope);
    },
  });
  const carryMark = (next: TodoItem) => (move ? withCarriedMark(context, change, next, move) : next);
  if (!added) return { added: [], updated: [carryMark(series)], removed: [] };
  return { added: [carryMark(added)], ...writesOf(context, series) };
}

/** What to write when the user deletes a todo. */
export function removeTodoOccurrence(
  context: SeriesContext,
  { series, date, scope }: Omit<OccurrenceChange<TodoItem>, 'edit'>,
): SeriesWrites<TodoItem> {
  switch (scopeOf(series, date, scope)) {
    case 'single':
      return {
        added: [],
        ...writesOf(context, series.copyWith({ exDates: exDatesWith(series, date) })),
      };
    case 'future':
      return { added: [], ...writesOf(context, seriesBefore(series, date)) };
    case 'all':
      return { added: [], updated: [], removed: [series] };
  }
}

/** A series leaves no record behind when its last day goes. */
function writesOf(
  { expander }: SeriesContext,
  series: TodoItem,
): Pick<SeriesWrites<TodoItem>, 'updated' | 'removed'> {
  return isUsedUp(expander, series) ? { updated: [], removed: [series] } : { updated: [series], removed: [] };
}

/** What was done stays done: a series marks its days, a single todo itself. */
function withDoneDays(edited: TodoItem, occurrence: TodoItem, scope: SeriesScope): TodoItem {
  const { start, trackingLink: link } = occurrence;
  if (occurrence.recurrence && (scope === 'single' || !edited.recurrence)) {
    return edited.copyWith({
      isCompleted: occurrence.isCompletedFor(),
      repeatOffsetDate: null,
      trackingLink: scope === 'single' && link && start ? { ...link, day: compactDateKey(start) } : null,
    });
  }
  if (!occurrence.recurrence && edited.recurrence && edited.isCompleted) {
    const isSameDay = start !== null && edited.start?.isSameDay(start);
    return edited.copyWith({
      isCompleted: false,
      completedAt: null,
      repeatOffsetDate: isSameDay ? edited.start : null,
    });
  }
  const days = edited.start && occurrence.start ? edited.start.daysSince(occurrence.start) : 0;
  const moved = edited.copyWith({ repeatOffsetDate: edited.repeatOffsetDate?.addDays(days) });
  if (scope !== 'future') return moved;
  const repeatOffsetDate = moved.isCompletedFor() ? undefined : null;
  return moved.copyWith({ isCompleted: false, completedAt: null, repeatOffsetDate });
}

/**
 * The last done day goes where its day went: months do not keep step with the days that lie between two dates. It keeps
 * its date where the other days have not moved along.
 */
function withCarriedMark(
  { expander }: SeriesContext,
  { series, date, scope }: OccurrenceChange<TodoItem>,
  next: TodoItem,
  move: SeriesMove,
): TodoItem {
  const { start, repeatOffsetDate: mark } = series;
  if (!start || !mark || !next.repeatOffsetDate || move.days === 0) return next;
  if (!move.isTogether) {
    return next.copyWith({
      repeatOffsetDate: markBeside(mark, move.shownStart, series.isCompletedFor(date)),
    });
  }
  const first = scopeOf(series, date, scope) === 'all' ? start : date;
  const lastDone = daysOfSeries(expander, series, first, mark).at(-1);
  if (!lastDone) return next;
  const done = series.copyWith({ exDates: [lastDone] });
  const repeatOffsetDate = carryExceptionDates(expander, done, first, next, move).get(lastDone.epochDay);
  return next.copyWith({ repeatOffsetDate });
}

/** The nearest mark with which the shown day is as done as it was. */
function markBeside(mark: DateTime, shownStart: DateTime, isDone: boolean): DateTime {
  if (isDone) return mark.epochDay < shownStart.epochDay ? shownStart : mark;
  return mark.epochDay < shownStart.epochDay ? mark : shownStart.addDays(-1);
}
