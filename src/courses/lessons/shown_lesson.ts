import type { Services } from '../../app_state/services.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { courseManagerKey } from '../data/course_manager.ts';
import type { Timetable } from '../data/timetable.ts';
import type { CourseOccurrence } from '../lessons_of_days/course_occurrence.ts';
import { termLessonsKey } from '../lessons_of_days/term_lessons.ts';
import { lessonGoneText } from './lesson_details.ts';

interface ShownLessonProps {
  readonly services: Services;
  readonly lessonKey: string;
  readonly onClose: () => void;
}

interface LessonOfTerm {
  readonly lesson: CourseOccurrence;
  /** The lesson as the calendar names it: with whose it is, where two terms run. */
  readonly called: CourseOccurrence;
  readonly term: Timetable;
}

/** The lesson whose details are open, as it is now. */
export class ShownLessonState extends ViewState<ShownLessonProps> {
  shown = findLesson(this.props.services, this.props.lessonKey);

  override start(): void {
    const { services, lessonKey, onClose } = this.props;
    this.listen(services.get(termLessonsKey).revision, () => {
      const found = findLesson(services, lessonKey);
      if (found) {
        this.update(() => {
          this.shown = found;
        });
      } else {
        onClose();
        tellGone(services);
      }
    });
  }
}

/** The lesson with this key. Null when it was cancelled or deleted. */
export function findLesson(services: Services, lessonKey: string): LessonOfTerm | null {
  return withTerm(services, services.get(termLessonsKey).findLesson(lessonKey));
}

/** The lesson with this key, also one that is not held because its day is off. */
export function findLessonToMove(services: Services, lessonKey: string): LessonOfTerm | null {
  const found = services.get(termLessonsKey).findLessonOnDayOff(lessonKey);
  return findLesson(services, lessonKey) ?? withTerm(services, found);
}

function withTerm(services: Services, lesson: CourseOccurrence | null): LessonOfTerm | null {
  const term = lesson && services.get(courseManagerKey).timetableById(lesson.course.timetableUuid);
  return term && { lesson, called: services.get(termLessonsKey).calledByTerm(lesson), term };
}

export function tellGone(services: Services): void {
  services.get(toastCenterKey).showOverlayToast(lessonGoneText);
}
