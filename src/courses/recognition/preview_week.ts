import { DateTime } from '../../base/time/date_time.ts';
import type { Timetable } from '../data/timetable.ts';
import { type CourseOccurrence, expandCourseOccurrences } from '../lessons_of_days/course_occurrence.ts';
import type { RecognizedCourse } from './recognition_result.ts';

/** A Monday for the preview: any will do that is over. */
const monday = DateTime.wall(2001, 1, 1);

interface PreviewWeek {
  readonly term: Timetable;
  readonly lessons: readonly CourseOccurrence[];
}

/** One week with all lessons of the term, also with those that are held in a few weeks only. */
export function previewWeek(term: Timetable, courses: readonly RecognizedCourse[]): PreviewWeek {
  const week = term.copyWith({ uuid: '', termStart: monday, totalWeeks: 1, weekStart: 1 });
  const chosen = courses.filter(({ selected }) => selected);
  const lessons = expandCourseOccurrences({
    term: week,
    courses: chosen.map(({ course }) =>
      course.copyWith({
        timetableUuid: '',
        ...{ enabled: true, skipHolidays: false },
        meetings: course.meetings.map(meeting => meeting.copyWith({ weekMask: '1' })),
      }),
    ),
    ...{ adjustments: [], statutoryDays: { statutoryDayMark: () => '' } },
    ...{ firstDay: monday, lastDay: monday.addDays(6) },
  });
  return { term: week, lessons };
}
