import type { DateTime } from '../../base/time/date_time.ts';
import type { Course } from '../data/course.ts';
import type { CourseOccurrence } from '../lessons_of_days/course_occurrence.ts';

/** Which details of a lesson are shown. */
export interface CourseDisplay {
  readonly showTeacher: boolean;
  readonly showLocation: boolean;
  readonly showNotes: boolean;
}

/**
 * What can be done from a lesson or an empty cell. What is left out is not offered: no entry, no gesture,
 * no button.
 */
export interface LessonActions {
  readonly open: (lesson: CourseOccurrence) => void;
  readonly delete?: ((course: Course) => void) | undefined;
  readonly edit?: ((course: Course) => void) | undefined;
  readonly adjust?: ((lesson: CourseOccurrence) => void) | undefined;
  readonly addOn?: ((day: DateTime, period: number) => void) | undefined;
}
