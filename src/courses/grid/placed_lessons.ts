import { parseClockMinutes } from '../../base/time/clock_time.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { PeriodTime } from '../data/timetable.ts';
import type { CourseOccurrence } from '../lessons_of_days/course_occurrence.ts';
import { type Lane, lanesOfLessons } from './lanes_of_lessons.ts';

export interface PlacedLesson extends Lane {
  readonly lesson: CourseOccurrence;
  /** The row of its first period, from 0. */
  readonly row: number;
  readonly rowCount: number;
}

/** Where the lessons of a day lie. Those whose periods the term no longer has lie nowhere. */
export function placedLessons(
  lessons: readonly CourseOccurrence[],
  periods: readonly PeriodTime[],
): readonly PlacedLesson[] {
  const rowOf = (period: number) => periods.findIndex(({ index }) => index === period);
  const rows = lessons.flatMap(lesson => {
    const row = rowOf(lesson.meeting.startPeriod);
    const rowCount = rowOf(lesson.meeting.endPeriod) - row + 1;
    return row >= 0 && rowCount > 0 ? [{ lesson, row, rowCount }] : [];
  });
  const lanes = lanesOfLessons(rows.map(({ lesson }) => lesson));
  return rows.map(place => ({ ...place, ...(lanes.get(place.lesson) ?? { lane: 0, laneCount: 1 }) }));
}

/**
 * The row of a time, with a fraction for the part of the period that is over. Null in a break, before the first period
 * and after the last.
 */
export function rowOfTime(
  periods: readonly PeriodTime[],
  { hour, minute }: Pick<DateTime, 'hour' | 'minute'>,
): number | null {
  const now = hour * 60 + minute;
  for (const [row, period] of periods.entries()) {
    const [start, end] = [parseClockMinutes(period.start), parseClockMinutes(period.end)];
    if (start !== null && end !== null && start < end && start <= now && now <= end) {
      return row + (now - start) / (end - start);
    }
  }
  return null;
}
