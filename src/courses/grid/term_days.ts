import type { DateTime } from '../../base/time/date_time.ts';
import type { Timetable } from '../data/timetable.ts';

/** The days that are shown, in whole weeks, also where the term begins or ends within one. */
export function daysOfTerm(term: Timetable, showWeekends: boolean): readonly DateTime[] {
  const weekCount = term.weekNumberOf(term.termEnd);
  const days = Array.from({ length: 7 * weekCount }, (_, index) => term.firstWeekStart.addDays(index));
  return showWeekends ? days : days.filter(({ weekday }) => weekday <= 5);
}
