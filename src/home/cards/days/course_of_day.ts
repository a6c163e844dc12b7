import type { DateTime } from '../../../base/time/date_time.ts';
import { formatTimeRange } from '../../../calendar_core/days/date_texts.ts';
import type { CourseMeeting } from '../../../courses/data/course.ts';
import type { CourseOccurrence } from '../../../courses/lessons_of_days/course_occurrence.ts';

/**
 * The lessons that are held now or later. One without times is over when its day is. `now` is the time at the school.
 */
export function comingLessons(
  lessons: readonly CourseOccurrence[],
  now: DateTime,
): readonly CourseOccurrence[] {
  return lessons.filter(({ hasTime, end, date }) =>
    hasTime ? end.isAfter(now) : date.epochDay >= now.epochDay,
  );
}

/** A row of the week: the lessons that are held in the same periods. */
export interface LessonSlot {
  readonly key: string;
  /** When the lessons begin and end. Where two schools have other hours for these periods, their numbers. */
  readonly title: string;
  readonly lessons: readonly [CourseOccurrence, ...CourseOccurrence[]];
}

export function slotsOfWeek(lessons: readonly CourseOccurrence[]): readonly LessonSlot[] {
  const slots = new Map<string, [CourseOccurrence, ...CourseOccurrence[]]>();
  const order = ({ meeting }: CourseOccurrence) => meeting.startPeriod * 1000 + meeting.endPeriod;
  for (const lesson of lessons.toSorted((a, b) => order(a) - order(b))) {
    const key = `${lesson.meeting.startPeriod}–${lesson.meeting.endPeriod}`;
    const slot = slots.get(key);
    if (slot) slot.push(lesson);
    else slots.set(key, [lesson]);
  }
  return [...slots].map(([key, lessons]) => ({ key, title: slotTitle(lessons), lessons }));
}

function slotTitle([first, ...others]: LessonSlot['lessons']): string {
  const times = lessonTimesOnCard(first);
  const isShared = others.every(lesson => lessonTimesOnCard(lesson) === times);
  return first.hasTime && isShared ? times.replace('–', '\n') : periodsText(first.meeting);
}

/** The hours of a lesson: "08:00–09:35", or "第 1–2 节" where its periods have no times. */
export function lessonTimesOnCard({ hasTime, start, end, meeting }: CourseOccurrence): string {
  return hasTime ? formatTimeRange(start, end, '–') : periodsText(meeting);
}

function periodsText({ startPeriod, endPeriod }: CourseMeeting): string {
  return `第 ${startPeriod === endPeriod ? startPeriod : `${startPeriod}–${endPeriod}`} 节`;
}
