import type { CourseMeeting } from './course.ts';
import type { Timetable } from './timetable.ts';

/** Both belong to it. */
export type PeriodRange = Pick<CourseMeeting, 'startPeriod' | 'endPeriod'>;

/** As long as before, from another period on; at the end of the day what is left of it. */
export function periodsFrom(
  { periods }: Pick<Timetable, 'periods'>,
  { startPeriod, endPeriod }: PeriodRange,
  first: number,
): PeriodRange {
  const placeOf = (number: number) => periods.findIndex(({ index }) => index === number);
  const last = placeOf(first) + Math.max(0, placeOf(endPeriod) - placeOf(startPeriod));
  return { startPeriod: first, endPeriod: periods[Math.min(last, periods.length - 1)]?.index ?? first };
}
