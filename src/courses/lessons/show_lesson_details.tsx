/*
 * Opens the details of one lesson, named by its key, in a sheet. The courses must be loaded before
 * the lesson is looked up; if it is gone, the user is told and nothing opens. The sheet gets the
 * key, not the lesson found, and its state looks the lesson up again whenever the lessons of the
 * term change.
 */
import type { Services } from '../../app_state/services.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { loadedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { courseManagerKey } from '../data/course_manager.ts';
import { CourseDetailSheet } from './course_detail_sheet.tsx';
import { trackCourseView } from './course_usage.ts';
import type { LessonDetailOptions } from './lesson_details.ts';
import { findLesson, ShownLessonState, tellGone } from './shown_lesson.ts';

/** Shows a lesson in full. Resolves when the details are open. */
export async function showLessonDetails(
  services: Services,
  lessonKey: string,
  { anchor, ...options }: LessonDetailOptions,
): Promise<void> {
  // A link or a notice may come while the courses are being read.
  if (!(await loadedOrTold(services, services.get(courseManagerKey), '课程加载未完成，请重试'))) return;
  // This result only decides whether to open and gives the sheet its name.
  const found = findLesson(services, lessonKey);
  if (!found) {
    tellGone(services);
    return;
  }
  trackCourseView(services, 'detail');
  // Not awaited, so the caller need not wait for the sheet's own result.
  void services
    .get(presenterKey)
    .showAdaptiveFormSheet<never>(
      found.called.course.name,
      close => (
        <ShownLesson services={services} lessonKey={lessonKey} onClose={() => close(null)} {...options} />
      ),
      { anchor, isTitleHidden: true, maxWidth: anchor ? 340 : 440 },
    );
}

interface ShownLessonProps extends Omit<LessonDetailOptions, 'anchor'> {
  readonly services: Services;
  readonly lessonKey: string;
  readonly onClose: () => void;
}

function ShownLesson({ services, lessonKey, onClose, actions = {}, showsWeeks }: ShownLessonProps) {
  const { shown } = useViewState(ShownLessonState, { services, lessonKey, onClose });
  if (!shown) return null;
  // The actions get `lesson`, while `called` is for display only: its course may bear the name of
  // the term as well, which must not end up in an edited course.
  const { lesson, called, term } = shown;
  // An action that was not given leaves its handler undefined.
  const { delete: remove, adjust, edit } = actions;
  // Closes the details first, so that whatever the action opens does not come up while they are
  // still asked to stay.
  const closeAnd = (run: () => void) => () => {
    onClose();
    run();
  };
  return (
    <CourseDetailSheet
      lesson={called}
      term={term}
      showsWeeks={showsWeeks}
      onDelete={remove && closeAnd(() => remove(lesson.course))}
      onAdjust={adjust && closeAnd(() => adjust(lesson))}
      onEdit={edit && closeAnd(() => edit(lesson.course))}
    />
  );
}
