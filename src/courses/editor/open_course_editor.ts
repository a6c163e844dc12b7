import { PageKey, pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import type { Course } from '../data/course.ts';
import type { Timetable } from '../data/timetable.ts';

export interface CourseEditorOptions {
  readonly term: Timetable;
  /** The course to edit. Without it a new one is begun. */
  readonly course?: Course | undefined;
  /** The weekday of a new course: 1 Monday to 7 Sunday. */
  readonly weekday?: number | undefined;
  readonly startPeriod?: number | undefined;
  /** Whether the course was read from a picture. It is not stored then, and only goes back to the caller. */
  readonly isRecognized?: boolean | undefined;
}

export interface CourseEditorInput extends CourseEditorOptions {
  /** Gets the saved course, or null when nothing was saved. */
  readonly onClosed: (course: Course | null) => void;
}

export const courseEditorPageKey = new PageKey<CourseEditorInput>('course_editor');

export function courseEditorTitle({ course, isRecognized }: CourseEditorOptions): string {
  if (isRecognized) return '修正识别结果';
  return course ? '编辑课程' : '新建课程';
}

/** Opens the form of a course. Gives the saved course, or null when the user turned away. */
export function openCourseEditor(services: Services, options: CourseEditorOptions): Promise<Course | null> {
  return new Promise(onClosed => {
    services.get(pageOpenerKey).open(courseEditorPageKey, { ...options, onClosed });
  });
}
