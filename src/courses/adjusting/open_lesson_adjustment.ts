/*
 * Opens the adjustment page for a lesson and turns its closing callback into a promise for the
 * caller.
 */
import { PageKey, pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import type { Timetable } from '../data/timetable.ts';
import { findLessonToMove, tellGone } from '../lessons/shown_lesson.ts';
import type { CourseOccurrence } from '../lessons_of_days/course_occurrence.ts';

export interface LessonAdjustmentInput {
  readonly lesson: CourseOccurrence;
  readonly term: Timetable;
  /** Gets true when something was saved. */
  readonly onClosed: (isSaved: boolean) => void;
}

export const lessonAdjustmentPageKey = new PageKey<LessonAdjustmentInput>('lesson_adjustment');

/** Opens 调课与停课 for one lesson. True when something was saved. */
export async function openLessonAdjustment(
  services: Services,
  { key }: Pick<CourseOccurrence, 'key'>,
): Promise<boolean> {
  // Looks the lesson up by its key, so the page starts from what is stored now.
  const found = findLessonToMove(services, key);
  if (!found) {
    tellGone(services);
    return false;
  }
  // Settles once the page calls onClosed. False also stands for a save that had nothing to store.
  return new Promise(onClosed => {
    services.get(pageOpenerKey).open(lessonAdjustmentPageKey, { ...found, onClosed });
  });
}
