/*
 * Checks how lessons share the width of a day and where the line of the present time lies, both
 * with the default periods. Lessons are expanded from courses in a term of one week, so
 * placedLessons gets real occurrences.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { Course, CourseMeeting } from '../data/course.ts';
import { defaultPeriods, Timetable } from '../data/timetable.ts';
import { expandCourseOccurrences } from '../lessons_of_days/course_occurrence.ts';
import { placedLessons, rowOfTime } from './placed_lessons.ts';

const monday = DateTime.wall(2026, 9, 7);

// Lessons are written as first and last period, results as lane/laneCount in the same order. In
// the fourth case sorting gives 1-4, 2-2, 2-3, which take lanes 0, 1 and 2; 5-5 begins after
// period 4 and has the width to itself.
test.each([
  ['one after the other', '1-2 3-4', '0/1 0/1'],
  ['one period in common', '1-2 2-3', '0/2 1/2'],
  ['held together by a long one, the first free lane', '1-2 3-4 1-4', '0/2 0/2 1/2'],
  ['three at once, and one later', '2-3 1-4 2-2 5-5', '2/3 0/3 1/3 0/1'],
  ['periods that the term no longer has take no room', '1-11 1-2 12-12', '0/1'],
])('%s', (_, periods, lanes) => {
  // The text serves as uuid and later as key of the map, so a case must not name the same periods
  // twice.
  const courses = periods.split(' ').map(text => {
    const [startPeriod, endPeriod] = text.split('-').map(Number);
    const meetings = [new CourseMeeting({ uuid: text, startPeriod, endPeriod, weekMask: '1' })];
    return new Course({ uuid: text, timetableUuid: 'term', meetings });
  });
  const lessons = expandCourseOccurrences({
    ...{ term: new Timetable({ uuid: 'term', termStart: monday, totalWeeks: 1 }), courses, adjustments: [] },
    ...{ firstDay: monday, lastDay: monday, statutoryDays: { statutoryDayMark: () => '' } },
  });
  const placed = new Map(
    placedLessons(lessons, defaultPeriods).map(({ lesson, lane, laneCount }) => [
      lesson.course.uuid,
      `${lane}/${laneCount}`,
    ]),
  );
  // Lessons without a place drop out here, which is why the last case expects a single result for
  // three lessons.
  const inOrder = courses.flatMap(({ uuid }) => placed.get(uuid) ?? []);
  expect(inOrder.join(' ')).toBe(lanes);
});

// At 10:15, 15 of the 45 minutes of the third period are over, hence 2 + 15 / 45. The last minute
// of a period still belongs to it, so a whole row can be the result.
test.each([
  [10, 15, 2 + 15 / 45],
  [8, 45, 1],
  [9, 50, null],
  [7, 0, null],
  [22, 0, null],
])('at %i:%i the line lies at row %s', (hour, minute, row) => {
  expect(rowOfTime(defaultPeriods, { hour, minute })).toBe(row);
});
