import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { opaque } from '../../ui_common/look/color.ts';
import type { CourseManager } from '../data/course_manager.ts';
import type { CourseOccurrence } from './course_occurrence.ts';

/** Stands before the key of a lesson where it is among items of other kinds. */
export const lessonIdPrefix = 'course_occurrence:';

export const courseCategoryId = 'default_category_course';

/** Tells whether two ids are those of lessons of two terms, which no single person attends. */
export function areOfTwoTerms(
  courses: Pick<CourseManager, 'courseById'> | null,
): (one: string, two: string) => boolean {
  const termOf = (id: string) =>
    id.startsWith(lessonIdPrefix)
      ? courses?.courseById(id.slice(lessonIdPrefix.length).split(':')[0] ?? '')?.timetableUuid
      : undefined;
  return (one, two) => {
    const term = termOf(one);
    return term !== undefined && ![term, undefined].includes(termOf(two));
  };
}

/** A lesson as the calendar shows it, at the time of the device. */
export function courseOccurrenceToAgendaItem(lesson: CourseOccurrence): CalendarEvent {
  const { key, course, adjustment, location, start, end } = lesson;
  const notes = [course.teacher, adjustment && '已调课', adjustment?.reason, course.notes];
  return new CalendarEvent({
    id: `${lessonIdPrefix}${key}`,
    title: course.name,
    description: notes.filter(Boolean).join(' · '),
    location,
    start: start.toDeviceTime(),
    end: end.toDeviceTime(),
    categoryId: courseCategoryId,
    color: opaque(course.colorValue),
  });
}
