import { PageKey, pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import type { Course } from '../data/course.ts';
import type { Timetable } from '../data/timetable.ts';

export interface CourseEditorOptions {
  readonly term: Timetable;
  /** Without it a new one is begun. */
  readonly course?: Course | undefined;
  /** When a new one is held: 1 Monday to 7 Sunday. */
  readonly weekday?: number | undefined;
  readonly startPeriod?: number | undefined;
}

export interface CourseEditorInput extends CourseEditorOptions {
  /** Null when nothing was saved. */
  readonly onClosed: (course: Course | null) => void;
}

export const courseEditorPageKey = new PageKey<CourseEditorInput>('course_editor');

/** Gives the saved course, or null when the user turned away. */
export function openCourseEditor(services: Services, options: CourseEditorOptions): Promise<Course | null> {
  return new Promise(onClosed => {
    services.get(pageOpenerKey).open(courseEditorPageKey, { ...options, onClosed });
  });
}
