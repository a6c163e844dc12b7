/*
 * Asks first, then deletes by uuid, and tells the user if that fails instead of throwing.
 */
import type { Services } from '../../app_state/services.ts';
import { shortened } from '../../base/text/shortened.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { tellWithReason } from '../../ui_common/feedback/stored_or_told.ts';
import type { Course } from '../data/course.ts';
import { courseManagerKey } from '../data/course_manager.ts';
import { trackCourseAction } from './course_usage.ts';

/** Deletes a course if the user agrees. The adjustments of its lessons go with it. */
export async function deleteCourse(services: Services, { uuid, name }: Course): Promise<void> {
  const message = `“${shortened(name, 20)}”的上课规则和调课记录会一并删除。`;
  // Stands outside the try, so a failure of the dialog itself reaches the caller.
  if (!(await services.get(presenterKey).showDeleteConfirmDialog(message, '删除课程？'))) return;
  try {
    // Has to be awaited here: otherwise a rejection would miss the catch and a failed deletion
    // would be counted.
    await services.get(courseManagerKey).deleteEntity(uuid);
    trackCourseAction(services, 'delete');
  } catch (error) {
    tellWithReason(services, error, '删除课程失败');
  }
}
