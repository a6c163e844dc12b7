import type { Course } from './course.ts';
import type { CourseException } from './course_exception.ts';
import type { Timetable } from './timetable.ts';
import { adaptWeekMask } from './week_mask.ts';

/**
 * By the number that each period of a term had, the one that it has now. Those that are missing were deleted: a lesson
 * keeps its others, else it goes to the nearest before it, else to the first.
 */
export type MovedPeriods = ReadonlyMap<number, number>;

/** How a term differs from what it was. */
export interface TermChange {
  /** Without it each period keeps its number. */
  readonly movedPeriods?: MovedPeriods | undefined;
  /** How many it had. */
  readonly weeksBefore?: number | undefined;
  /** Courses of all, odd or even weeks are held in the weeks that it gains, too. */
  readonly extendWeekPattern?: boolean | undefined;
}

/** So that each of its lessons stands in a week, on a day and in periods of the term. */
export function fitCourse(course: Course, term: Timetable, change: TermChange = {}): Course {
  const { weeksBefore = term.totalWeeks, extendWeekPattern } = change;
  const meetings = course.meetings.map(meeting => {
    const [startPeriod, endPeriod] = fitPeriods(meeting.startPeriod, meeting.endPeriod, term, change);
    const weekMask = adaptWeekMask(meeting.weekMask, weeksBefore);
    return meeting.copyWith({
      weekday: Math.min(7, Math.max(1, meeting.weekday)),
      startPeriod,
      endPeriod,
      weekMask: adaptWeekMask(weekMask, term.totalWeeks, extendWeekPattern),
    });
  });
  return course.copyWith({ meetings });
}

/** The same when it stays in its periods, or has none of its own. */
export function fitException(
  exception: CourseException,
  term: Timetable,
  change: TermChange,
): CourseException {
  const { targetStartPeriod: start, targetEndPeriod: end } = exception;
  const from = start ?? end;
  if (from === null) return exception;
  const to = end ?? from;
  const [first, last] = fitPeriods(from, to, term, change);
  if (first === from && last === to) return exception;
  return exception.copyWith({
    targetStartPeriod: start === null ? null : first,
    targetEndPeriod: end === null ? null : last,
  });
}

function fitPeriods(
  start: number,
  end: number,
  { periods: [firstPeriod, ...others] }: Timetable,
  { movedPeriods }: TermChange,
): readonly [first: number, last: number] {
  if (!firstPeriod) return [start, end];
  const unmoved = [firstPeriod, ...others].map(({ index }) => [index, index] as const);
  const moves = [...(movedPeriods ?? unmoved)];
  const kept = moves.filter(([before]) => before >= start && before <= Math.max(start, end));
  const [, nearest] = moves.filter(([before]) => before < start).sort(([a], [b]) => b - a)[0] ?? [];
  const now = kept.length > 0 ? kept.map(([, number]) => number) : [nearest ?? firstPeriod.index];
  return [Math.min(...now), Math.max(...now)];
}
