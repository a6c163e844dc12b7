import type { DateTime } from '../../base/time/date_time.ts';
import type { Course, CourseMeeting } from './course.ts';
import { CourseException } from './course_exception.ts';
import { distinctPeriods, idsOfPeriods, TermPeriods } from './named_periods.ts';
import type { FormerTimes, PeriodTime, Timetable } from './timetable.ts';
import { adaptWeekMask } from './week_mask.ts';

/**
 * The new number of each period of a term, by the number that it had. A period that is missing was deleted: a lesson
 * keeps its others, else it goes to the nearest before it, else to the first.
 */
export type MovedPeriods = ReadonlyMap<number, number>;

/** How a term differs from what it was. */
export interface TermChange {
  /** Where the periods have gone. Without it each keeps its number. */
  readonly movedPeriods?: MovedPeriods | undefined;
  /** How many weeks the term had. */
  readonly weeksBefore?: number | undefined;
  /** Whether courses of all, odd or even weeks are held in the weeks that the term gains, too. */
  readonly extendWeekPattern?: boolean | undefined;
}

/**
 * Gives the periods of a term their ids: each keeps that which it had, wherever it stands now. New times hold from
 * `changeDay` on, else for all lessons.
 */
export function withPeriodIds(
  term: Timetable,
  before: Timetable | null,
  change: TermChange = {},
  changeDay: DateTime | null = null,
): Timetable {
  const former = idsOfPeriods(before?.periods ?? []);
  const placeOf = ({ index }: { readonly index: number }) =>
    change.movedPeriods ? change.movedPeriods.get(index) : index;
  const kept = new Map(before?.periods.map((period, at) => [placeOf(period), former[at]]));
  const own = before ? [] : idsOfPeriods(term.periods);
  const periods = term.periods.map((period, at) => {
    const { index } = period;
    const id = kept.get(index) ?? own[at] ?? crypto.randomUUID();
    const was = before?.periods[former.indexOf(id)];
    return period.copyWith({ id, idIndex: index, former: was ? formerTimes(period, was, changeDay) : [] });
  });
  const idOf = new Map(periods.map(({ index, id }) => [index, id]));
  const ids = new Set(idOf.values());
  const heirs = (before?.periods ?? []).map(({ index }, at) => {
    const [heir] = fitPeriods(index, index, term, change);
    return [former[at] ?? '', idOf.get(heir) ?? ''] as const;
  });
  const periodHeirs = Object.fromEntries(
    [...Object.entries(term.periodHeirs), ...heirs].filter(([id, heir]) => !ids.has(id) && heir !== ''),
  );
  return term.copyWith({ periods, periodHeirs });
}

function formerTimes(
  { start, end }: PeriodTime,
  was: PeriodTime,
  changeDay: DateTime | null,
): readonly FormerTimes[] {
  const until = changeDay?.formatDateKey() ?? '';
  const isNew = (start !== was.start || end !== was.end) && was.hasTimes && until !== '';
  // The times of a period may change several times a day: the last ones hold for all of that day.
  if (!isNew || was.former.at(-1)?.until === until) return was.former;
  return [...was.former, { until, start: was.start, end: was.end }];
}

/**
 * A record with the numbers that its periods have now; the same object when all is as it was. `hasIds`: whether it
 * names them rightly. Versions of the app that know no ids leave them as they were.
 */
export function findPeriodsAgain<Item extends Course | CourseException>(
  item: Item,
  periods: TermPeriods,
  hasIds?: boolean,
): Item;
export function findPeriodsAgain(
  item: Course | CourseException,
  periods: TermPeriods,
  hasIds = !item.isSync || periods.areNumberedWithIds,
): Course | CourseException {
  const find = (number: number, { namedPeriods }: Pick<CourseMeeting, 'namedPeriods'>) => {
    if (hasIds) return periods.find(number, namedPeriods);
    // The term whose numbers are meant may be still to come.
    return namedPeriods.find(({ index }) => index === number) ?? periods.name(number);
  };
  const isSame = (a: object, b: object) => JSON.stringify(a) === JSON.stringify(b);
  if (item instanceof CourseException) {
    const { targetStartPeriod: start, targetEndPeriod: end } = item;
    const [first, last] = [start, end].map(number => (number === null ? null : find(number, item)));
    const found = item.copyWith({
      targetStartPeriod: first?.index,
      targetEndPeriod: last?.index,
      namedPeriods: distinctPeriods(...[first ?? [], last ?? []].flat()),
    });
    return isSame(found, item) ? item : found;
  }
  const meetings = item.meetings.map(meeting => {
    const [first, last] = [find(meeting.startPeriod, meeting), find(meeting.endPeriod, meeting)];
    return meeting.copyWith({
      startPeriod: first.index,
      endPeriod: Math.max(first.index, last.index),
      namedPeriods: distinctPeriods(first, last.index < first.index ? first : last),
    });
  });
  return isSame(meetings, item.meetings) ? item : item.copyWith({ meetings });
}

export function periodNumbersOf(item: Course | CourseException): string {
  return item instanceof CourseException
    ? [item.targetStartPeriod, item.targetEndPeriod].join()
    : item.meetings.map(({ startPeriod, endPeriod }) => [startPeriod, endPeriod].join()).join(' ');
}

/** Fits a course to its term, so that each of its lessons stands in a week, on a day and in periods of that. */
export function fitCourse(course: Course, term: Timetable, change: TermChange = {}): Course {
  const { weeksBefore = term.totalWeeks, extendWeekPattern } = change;
  const periods = new TermPeriods(term);
  const meetings = course.meetings.map(meeting => {
    const [startPeriod, endPeriod] = fitPeriods(meeting.startPeriod, meeting.endPeriod, term, change);
    const weekMask = adaptWeekMask(meeting.weekMask, weeksBefore);
    return meeting.copyWith({
      weekday: Math.min(7, Math.max(1, meeting.weekday)),
      startPeriod,
      endPeriod,
      namedPeriods: periods.nameAll(startPeriod, endPeriod),
      weekMask: adaptWeekMask(weekMask, term.totalWeeks, extendWeekPattern),
    });
  });
  return course.copyWith({ meetings });
}

/** Fits an adjustment to its term. It is the same object when it stays in its periods, or has none of its own. */
export function fitException(
  exception: CourseException,
  term: Timetable,
  change: TermChange = {},
): CourseException {
  const { targetStartPeriod: start, targetEndPeriod: end } = exception;
  const from = start ?? end;
  if (from === null) return exception;
  const to = end ?? from;
  const [first, last] = fitPeriods(from, to, term, change);
  const namedPeriods = new TermPeriods(term).nameAll(first, last);
  const isSame = JSON.stringify(namedPeriods) === JSON.stringify(exception.namedPeriods);
  if (isSame && first === from && last === to) return exception;
  return exception.copyWith({
    targetStartPeriod: start === null ? null : first,
    targetEndPeriod: end === null ? null : last,
    namedPeriods,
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
