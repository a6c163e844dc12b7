/*
 * Checks which lesson counts as held or next at a given moment, and the two texts that tell when
 * it is and how long until then. Three courses in a term of two weeks go through the real
 * expansion into lessons, so the search runs over lessons worked out as in the app. Each row of
 * the table gives one moment and what is expected there; the last test checks how far ahead the
 * search goes.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { Course, CourseMeeting } from '../data/course.ts';
import { defaultPeriods, Timetable } from '../data/timetable.ts';
import { expandCourseOccurrences } from '../lessons_of_days/course_occurrence.ts';
import { describeNextLessonWhen, type LessonsBetween, lessonCountdown, nextLesson } from './next_lesson.ts';

/**
 * Period 9 loses its times, so a lesson in it counts as coming until its day ends and is named by
 * its period.
 */
const untimed = defaultPeriods.map(period =>
  period.index === 9 ? period.copyWith({ start: '', end: '' }) : period,
);
/** Two weeks from Monday, September 7th. */
const term = new Timetable({
  uuid: 'term',
  termStart: DateTime.wall(2026, 9, 7),
  totalWeeks: 2,
  timezone: 'Asia/Shanghai',
  periods: untimed,
});
/**
 * Each character of the mask is one teaching week: '10' is the first only, '01' the second only.
 * So 英语 falls on Friday the 18th, not the 11th.
 */
const courses = [
  ['数学', 1, 1, 2, '10'], // 08:00 to 09:35
  ['实验', 2, 9, 9, '10'], // without times
  ['英语', 5, 3, 3, '01'], // 10:00 to 10:45
].map(([name, weekday, startPeriod, endPeriod, weekMask]) => {
  const meeting = { weekday, startPeriod, endPeriod, weekMask } as ConstructorParameters<
    typeof CourseMeeting
  >[0];
  return new Course({
    uuid: String(name),
    timetableUuid: 'term',
    name: String(name),
    meetings: [new CourseMeeting(meeting)],
  });
});
const lessonsBetween: LessonsBetween = (firstDay, lastDay) =>
  expandCourseOccurrences({
    ...{ term, courses, firstDay, lastDay },
    adjustments: [],
    statutoryDays: { statutoryDayMark: () => '' },
  });

// Minutes are rounded down before the unit is chosen. At 07:59:59 on the 6th, 1440 minutes are
// left, which gives days; two seconds later it is 1439, which gives 23 hours. At 07:59:30 on the
// 7th, 0 minutes are raised to 1.
test.each([
  // Hours are those of the term's clocks, whichever the device has.
  ['2026-09-04T20:00:00', '数学', '9月7日 08:00', '3 天后'],
  ['2026-09-06T07:59:59', '数学', '明天 08:00', '1 天后'],
  ['2026-09-06T08:00:01', '数学', '明天 08:00', '23 小时后'],
  ['2026-09-07T00:00:00', '数学', '今天 08:00', '8 小时后'],
  ['2026-09-07T07:00:01', '数学', '今天 08:00', '59 分钟后'],
  ['2026-09-07T07:59:30', '数学', '今天 08:00', '1 分钟后'],
  ['2026-09-07T08:00:00', '数学', '正在上课', '正在上课'],
  ['2026-09-07T09:34:59', '数学', '正在上课', '正在上课'],
  ['2026-09-07T09:35:00', '实验', '明天 第9节', '第9节'],
  ['2026-09-08T23:59:59', '实验', '今天 第9节', '第9节'],
  ['2026-09-09T00:00:00', '英语', '9月18日 10:00', '9 天后'],
  ['2026-09-18T10:45:00', null, null, null],
])('at %s comes %s', (time, name, when, countdown) => {
  const now = DateTime.parse(`${time}+08:00`)?.toZone(term.zone) as DateTime;
  const lesson = nextLesson(lessonsBetween, now, 14);
  expect(lesson?.course.name ?? null).toBe(name);
  // Null passes through here, as the last row expects once no lesson is left.
  expect(lesson && describeNextLessonWhen(lesson, now)).toBe(when);
  expect(lesson && lessonCountdown(lesson, now)).toBe(countdown);
});

test('looks no further than it was asked to', () => {
  const now = DateTime.wall(2026, 9, 10).asWall();
  // The last day is included: seven days from the 10th end on the 17th, eight reach the lesson on
  // the 18th.
  expect(nextLesson(lessonsBetween, now, 7)).toBeNull();
  expect(nextLesson(lessonsBetween, now, 8)?.course.name).toBe('英语');
});
