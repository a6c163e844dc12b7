import { DateTime } from '../src/base/time/date_time.ts';
import { StatutoryDayTable } from '../src/calendar_core/days/statutory_day_table.ts';
import { Course, CourseMeeting } from '../src/courses/data/course.ts';
import { Timetable } from '../src/courses/data/timetable.ts';
import { buildWeekMask } from '../src/courses/data/week_mask.ts';
import { expandCourseOccurrences } from '../src/courses/lessons_of_days/course_occurrence.ts';
import type { Bench } from './harness.ts';

const term = new Timetable({ uuid: 'term', termStart: DateTime.wall(2026, 8, 31) });

/** Far more than anybody has: twenty lessons a day. */
const courses = Array.from(
  { length: 22 },
  (_, number) =>
    new Course({
      uuid: `course${number}`,
      timetableUuid: term.uuid,
      meetings: Array.from(
        { length: 5 },
        (_, at) =>
          new CourseMeeting({
            uuid: `meeting${at}`,
            weekday: ((number + at) % 5) + 1,
            startPeriod: (number % 10) + 1,
            endPeriod: (number % 10) + 1,
            weekMask: buildWeekMask(20, 'every'),
          }),
      ),
    }),
);

export const bench: Bench = async measure => {
  const records = { term, courses, adjustments: [], statutoryDays: new StatutoryDayTable() };
  const lessonsBetween = (firstDay: DateTime, lastDay: DateTime) =>
    expandCourseOccurrences({ ...records, firstDay, lastDay });
  const { length } = lessonsBetween(term.termStart, term.termEnd);
  await measure(`${length} lessons of a term`, () => lessonsBetween(term.termStart, term.termEnd));
  await measure('those of a week', () =>
    lessonsBetween(DateTime.wall(2026, 10, 12), DateTime.wall(2026, 10, 18)),
  );
};
