import type { DateTime } from '../../base/time/date_time.ts';
import type { Course } from '../data/course.ts';
import type { CourseException } from '../data/course_exception.ts';
import type { Timetable } from '../data/timetable.ts';
import type { CourseOccurrence } from '../lessons_of_days/course_occurrence.ts';

/** A term with all that belongs to it. */
export interface TermRecords {
  readonly term: Timetable;
  readonly courses: readonly Course[];
  readonly exceptions: readonly CourseException[];
}

/** What goes into a file: the term, to be read back, and one week of it for people to look at. */
export interface TimetableExport extends TermRecords {
  readonly weekStart: DateTime;
  /** The lessons of that week. */
  readonly lessons: readonly CourseOccurrence[];
  /** Which days are shown: 1 Monday to 7 Sunday. */
  readonly weekdays: ReadonlySet<number>;
  readonly showDates: boolean;
}
