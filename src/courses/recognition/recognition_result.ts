import type { Course } from '../data/course.ts';
import type { PeriodTime } from '../data/timetable.ts';

/** A course as a picture shows it. Nothing of it is stored. */
export interface RecognizedCourse {
  /** The course. It gets a term when it is stored. */
  readonly course: Course;
  /** The text of its cell. */
  readonly source: string;
  /** Whether it is to be imported. */
  readonly selected: boolean;
}

export interface RecognitionResult {
  readonly courses: readonly RecognizedCourse[];
  readonly periods: readonly PeriodTime[];
  /** What the user is asked to check. */
  readonly messages: readonly string[];
}
