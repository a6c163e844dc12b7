import type { DateTime } from '../../base/time/date_time.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { type ItemVersions, mergeItem } from '../../events/cloud/merge_item.ts';
import { changedItems, goesOn, haveLostAllDays, mergeParts } from '../../events/cloud/merge_parts.ts';
import type { MetSeries } from '../../events/cloud/met_series.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { moveBetween, sameDayIn } from '../../events/series/reschedule_series.ts';
import { familyOf, originIn, originOf } from '../../events/series/series_family.ts';
import type { SeriesContext, SeriesWrites } from '../../events/series/series_item.ts';
import { changeTodoOccurrence } from '../../events/series/todo_series.ts';
import { doneDays } from '../actions/finished_series.ts';
import { endOfDay, withSeriesCompletedThrough } from '../actions/series_tick.ts';
import { mergeChecklists } from '../changes/merge_checklists.ts';

export type TodoVersions = ItemVersions<TodoItem>;

/**
 * Merges a todo: what was changed here stays, the rest is taken over. Of lists and marks, what both have done holds.
 * `CloudRelations` knows what becomes of its list and tags.
 */
export function mergeTodo(expander: RecurrenceExpander, versions: TodoVersions): TodoItem {
  const { mine, theirs, previous } = versions;
  const merged = mergeItem(expander, versions);
  const checklist = mergeChecklists(theirs, mine, previous);
  const todo = merged.copyWith({ checklist, repeatOffsetDate: mergeMarks(expander, versions, merged) });
  return [mine, theirs].reduce(
    (result, side) => (previous.isCompletedFor() ? result : withTickOf(side, result)),
    todo,
  );
}

/** Keeps the tick of one side where the other has made a series of the todo, or a single todo of a series. */
function withTickOf(side: TodoItem, merged: TodoItem): TodoItem {
  const { start, recurrence } = merged;
  if (recurrence && !side.recurrence && side.isCompleted) {
    return withSeriesCompletedThrough(merged, start && side.start?.isSameDay(start) ? start : null);
  }
  const isDone = !recurrence && side.recurrence && start && side.isCompletedFor(start);
  return isDone ? merged.copyWith({ isCompleted: true }) : merged;
}

/** The day up to which a series is done, where both have ticked days of it. */
function mergeMarks(
  expander: RecurrenceExpander,
  { mine, theirs, previous }: TodoVersions,
  merged: TodoItem,
): DateTime | null {
  if (!merged.recurrence) return null;
  const [own, other, former] = [mine, theirs, previous].map(side => markIn(expander, merged, side));
  const isTickedThere = other && (!former || other.daysSince(former) > 0);
  const kept = own?.epochDay === former?.epochDay ? other : own;
  const mark = isTickedThere && (!kept || other.isAfter(kept)) ? other : kept;
  if (!mark) return null;
  // The mark lies on the last done day, since the cloud has only the days.
  const last = doneDays(expander, merged.copyWith({ repeatOffsetDate: mark })).at(-1);
  if (!last) return null;
  return last.isSameDay(mark) ? mark : endOfDay(last);
}

/** The mark of one side. Where the days have moved, it has moved with them. */
function markIn(expander: RecurrenceExpander, merged: TodoItem, side: TodoItem): DateTime | null {
  const { days, isTogether } = moveBetween(side, merged);
  if (days === 0 || !isTogether) return side.repeatOffsetDate;
  const last = doneDays(expander, side).at(-1);
  return last ? sameDayIn(expander, merged, side, last) : null;
}

/**
 * What to write for the parts and days that have left a series, once it was merged because both sides had changed it.
 */
export function mergeTodoSeries(
  context: SeriesContext,
  versions: TodoVersions,
  todos: readonly TodoItem[],
  met: MetSeries<TodoItem>,
): SeriesWrites<TodoItem> {
  const nothing = { added: [], updated: [], removed: [] };
  const series = todos.find(({ id }) => id === versions.previous.id);
  const deletedBy = met.sideWithout(versions);
  if (!deletedBy && series && !series.recurrence) return nothing;
  const merged = mergeParts(context, versions, { stored: todos, met }, part =>
    mergeTodo(context.expander, part),
  );
  if (deletedBy && !goesOn(deletedBy, merged)) return nothing;
  const { parts, doubled } = merged;
  const isEmpty = series && (deletedBy || haveLostAllDays(context, versions, series));
  return {
    added: [],
    updated: changedItems(
      [...parts.map(({ item }) => item), ...withTicksOfSeries(context, versions, todos, met)],
      todos,
    ),
    removed: isEmpty ? [...doubled, series] : doubled,
  };
}

/** Days that were changed alone on one side, with the ticks that the other has given them as days of the series. */
function withTicksOfSeries(
  { expander }: SeriesContext,
  versions: TodoVersions,
  todos: readonly TodoItem[],
  met: MetSeries<TodoItem>,
): readonly TodoItem[] {
  const { mine, theirs, previous } = versions;
  const name = familyOf(previous.id);
  return todos.flatMap(todo => {
    const madeBy = !todo.recurrence && familyOf(todo.id) === name ? met.sideOf(todo, versions) : null;
    const [side, other] = madeBy === 'mine' ? [mine, theirs] : [theirs, mine];
    if (!madeBy || !other.recurrence) return [];
    const origin = originIn(todo.id);
    const day = side.exDates?.find(date => originOf(previous, date) === origin);
    if (!day) return [];
    const wasDone = previous.isCompletedFor(day);
    const isDone = other.isCompletedFor(sameDayIn(expander, other, previous, day) ?? day);
    return isDone !== wasDone && todo.isCompleted === wasDone ? todo.copyWith({ isCompleted: isDone }) : [];
  });
}

/**
 * Two devices may have changed the same day of a series alone. Of the two todos the first one stays, with what was changed
 * in the other. All devices come to the same.
 */
export function joinDoubledTodos(context: SeriesContext, todos: readonly TodoItem[]): SeriesWrites<TodoItem> {
  const known = new Map<string, TodoItem>();
  const updated = new Map<string, TodoItem>();
  const removed: TodoItem[] = [];
  const days = todos.filter(todo => todo.remoteId !== '' && !todo.recurrence && originIn(todo.id));
  for (const day of days.toSorted((one, other) => Number(one.remoteId) - Number(other.remoteId))) {
    const origin = originIn(day.id) ?? '';
    const first = known.get(origin);
    const previous = first && dayOfTodoSeries(context, todos, first, day);
    if (!previous) {
      known.set(origin, day);
      continue;
    }
    const { id, remoteId } = first;
    const merged = mergeTodo(context.expander, { mine: day, theirs: first, previous });
    const joined = merged.copyWith({ id, remoteId });
    known.set(origin, joined);
    updated.set(id, joined);
    removed.push(day);
  }
  return { added: [], updated: [...updated.values()], removed };
}

/** The day of a series with which two todos began when they left it. Null for other todos. */
export function dayOfTodoSeries(
  context: SeriesContext,
  todos: readonly TodoItem[],
  { id, isCompleted }: TodoItem,
  twin: TodoItem,
): TodoItem | null {
  const origin = originIn(id);
  if (!origin) return null;
  const name = familyOf(id);
  const family = todos.filter(todo => todo.recurrence && familyOf(todo.id) === name);
  for (const series of family) {
    const date = series.exDates?.find(day => family.some(source => originOf(source, day) === origin));
    const change = { series, scope: 'single', edit: (day: TodoItem) => day } as const;
    const [day] = date ? changeTodoOccurrence(context, { ...change, date }).added : [];
    // The series may have been ticked on one side alone.
    if (day) return day.copyWith({ isCompleted: isCompleted && twin.isCompleted });
  }
  return null;
}
