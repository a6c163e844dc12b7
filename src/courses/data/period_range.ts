import type { CourseMeeting } from './course.ts';
import type { Timetable } from './timetable.ts';

/** From the first to the last period of a lesson, both included. */
export type PeriodRange = Pick<CourseMeeting, 'startPeriod' | 'endPeriod'>;

/** The periods of a lesson that is moved to another first one: as many as before, or what is left of the day. */
export function periodsFrom(
  { periods }: Pick<Timetable, 'periods'>,
  { startPeriod, endPeriod }: PeriodRange,
  first: number,
): PeriodRange {
  const placeOf = (number: number) => periods.findIndex(({ index }) => index === number);
  const last = placeOf(first) + Math.max(0, placeOf(endPeriod) - placeOf(startPeriod));
  return { startPeriod: first, endPeriod: periods[Math.min(last, periods.length - 1)]?.index ?? first };
}
