import { deviceKey } from '../../../app_state/device_services.ts';
import { appSettingsKey } from '../../../app_state/settings/app_settings.ts';
import { formatTimeRange } from '../../../calendar_core/days/date_texts.ts';
import { courseManagerKey } from '../../../courses/data/course_manager.ts';
import type { CourseOccurrence } from '../../../courses/lessons_of_days/course_occurrence.ts';
import { lessonIdPrefix } from '../../../courses/lessons_of_days/lesson_item.ts';
import { termLessonsKey } from '../../../courses/lessons_of_days/term_lessons.ts';
import type { WidgetLesson, WidgetTimetable } from '../kinds/widget_content.ts';
import type { WidgetDataInput } from './widget_data_input.ts';

/** 课程表 of the current term. */
export function timetableOfTerm({ services, now, size }: WidgetDataInput): WidgetTimetable | null {
  const term = services.get(courseManagerKey).timetableByDate;
  if (!term) return null;
  const { instant } = services.get(deviceKey).clock;
  const isList = size === 'small' || size === 'medium';
  const hidesEnded = isList && services.get(appSettingsKey).widgetHideEndedItems;
  const isOver = ({ hasTime, end }: CourseOccurrence) => hasTime && end.instant <= instant;
  const placeOf = (period: number) => term.periods.findIndex(({ index }) => index === period);
  const lessonOf = (lesson: CourseOccurrence): WidgetLesson => {
    const { key, course, meeting, date, start, end, hasTime, location } = lesson;
    return {
      ...{ key, title: course.name, color: course.colorValue, place: location, day: date.epochDay },
      time: hasTime ? formatTimeRange(start, end, '–') : '',
      target: { type: 'course', id: lessonIdPrefix + key },
      firstPeriod: placeOf(meeting.startPeriod),
      lastPeriod: placeOf(meeting.endPeriod),
    };
  };
  return {
    firstWeekStart: term.firstWeekStart.epochDay,
    weekCount: term.totalWeeks,
    periods: term.periods.map(({ start }) => start),
    lessons: services
      .get(termLessonsKey)
      .lessonsBetween(term, term.termStart, term.termEnd)
      .filter(lesson => !(hidesEnded && lesson.date.isSameDay(now) && isOver(lesson)))
      .map(lessonOf),
  };
}
