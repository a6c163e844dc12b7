import type { Course } from '../data/course.ts';
import type { PeriodTime } from '../data/timetable.ts';

/** A course as a picture shows it. Nothing of it is stored. */
export interface RecognizedCourse {
  /** Without a term: it gets one when it is stored. */
  readonly course: Course;
  /** What stands in its cell. */
  readonly source: string;
  /** It is to be imported. */
  readonly selected: boolean;
}

export interface RecognitionResult {
  readonly courses: readonly RecognizedCourse[];
  readonly periods: readonly PeriodTime[];
  /** What the user should look at. */
  readonly messages: readonly string[];
}
