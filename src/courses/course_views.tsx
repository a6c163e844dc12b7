import type { Services } from '../app_state/services.ts';
import { openLessonAdjustment } from './adjusting/open_lesson_adjustment.ts';
import { courseManagerKey } from './data/course_manager.ts';
import { openCourseEditor } from './editor/open_course_editor.ts';
import { type LessonDetailOptions, lessonDetailsKey } from './lessons/lesson_details.ts';

/** Provides the views of the timetable that other folders open. */
export function provideCourseViews(services: Services): void {
  let isOpening = false;
  const actions: LessonDetailOptions['actions'] = {
    adjust: lesson => openLessonAdjustment(services, lesson),
    edit(course) {
      const term = services.get(courseManagerKey).timetableById(course.timetableUuid);
      if (term) void openCourseEditor(services, { term, course });
    },
  };
  services.provide(lessonDetailsKey, {
    async open(lessonKey, options) {
      // The second of two quick presses comes before the details lie over the lesson.
      if (isOpening) return;
      isOpening = true;
      try {
        const { showLessonDetails } = await import('./lessons/show_lesson_details.tsx');
        await showLessonDetails(services, lessonKey, { actions, ...options });
      } finally {
        isOpening = false;
      }
    },
  });
}
