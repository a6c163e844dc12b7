import { ServiceKey } from '../../app_state/services.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import type { LessonActions } from './lesson_actions.ts';

export interface LessonDetailOptions {
  /** Where the details open on a wide window. */
  readonly anchor?: Anchor | undefined;
  /** What can be done with the lesson. If not said, it can be adjusted and its course edited. */
  readonly actions?: Pick<LessonActions, 'delete' | 'adjust' | 'edit'> | undefined;
  /** Whether to tell also in which weeks the lesson is held. The calendar shows only the one day. */
  readonly showsWeeks?: boolean;
}

/** Shows a lesson in full, over whatever is open. It is known by the key of its `CourseOccurrence`. */
export interface LessonDetails {
  open(lessonKey: string, options?: LessonDetailOptions): void;
}

/** What the user is told when a lesson is gone. */
export const lessonGoneText = '这节课程已被调整或删除';

export const lessonDetailsKey = new ServiceKey<LessonDetails>('lessonDetails');
