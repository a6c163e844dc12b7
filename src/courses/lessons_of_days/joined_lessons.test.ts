/*
 * Tests that neighbouring periods entered as separate rules act as one lesson: in the timetable,
 * in reminders and when adjusted. Each test enters the rules of one course in a short notation,
 * then reads back the lessons of the whole term as short texts. Reminders are rebuilt and read
 * from the device's plan. Adjustments are made on a joined lesson and then taken back, which must
 * restore the lessons as they were.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import { ringingsOf } from '../../platform/planned_days.ts';
import { notificationManagerKey } from '../../reminders/plan/notification_manager.ts';
import type { LessonAdjustment } from '../data/adjust_lesson.ts';
import { Course, CourseMeeting } from '../data/course.ts';
import { type CourseManager, courseManagerKey } from '../data/course_manager.ts';
import { Timetable } from '../data/timetable.ts';
import { periodRangeLabel } from '../lessons/lesson_texts.ts';
import { termLessonsKey } from './term_lessons.ts';

const monday = DateTime.wall(2026, 9, 7);
const term = new Timetable({ uuid: 'autumn', name: '秋季', termStart: monday, totalWeeks: 2 });
let device: TestDevice;
let services: Services;
let courses: CourseManager;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  // `expect.fail` throws, so the zone is not null from here on.
  const timeZone = findZone('Asia/Shanghai') ?? expect.fail();
  device = await createTestDevice({ now: monday, timeZone });
  services = await startServices(device);
  courses = services.get(courseManagerKey);
});
afterEach(() => device.dispose());

/** "1-1 2-2 B202": its periods on Mondays, each range with a rule of its own, and the room of the last ones. */
async function enter(text: string): Promise<void> {
  // Rules are split at spaces, and each at slashes into periods, week mask and room. "2-2/10/B202"
  // is period 2 in the first week only, in B202; without a mask the rule holds in both weeks.
  const meetings = text.split(' ').map((rule, at) => {
    const [periods = '', weekMask = '11', location] = rule.split('/');
    const [startPeriod, endPeriod] = periods.split('-').map(Number);
    // The position makes the uuid, so rules keep keys of their own even when their lessons are
    // joined.
    return new CourseMeeting({ uuid: `rule${at}`, startPeriod, endPeriod, weekMask, location });
  });
  // Days off are not skipped, so the statutory calendar cannot remove a lesson. The reminder comes
  // ten minutes before: 07:50 for 08:00.
  const course = { uuid: 'maths', timetableUuid: 'autumn', name: '数学', skipHolidays: false };
  await courses.saveTogether([term, new Course({ ...course, remindersMinutesBefore: [10], meetings })]);
}

const shown = () => services.get(termLessonsKey).lessonsBetween(term, monday, term.termEnd);
const lessons = () =>
  shown().map(
    ({ date, meeting }) => `${date.day} ${periodRangeLabel(term, meeting.startPeriod, meeting.endPeriod)}`,
  );

async function rings(): Promise<readonly string[]> {
  await services.get(notificationManagerKey).rebuildLocalReminders();
  const planned = ringingsOf((await device.reminders.readPlan())?.reminders ?? []);
  // Cuts day and time out of the ISO text, "07T07:50" for the 7th, and sorts them so that the
  // order of the plan does not matter.
  return planned.map(({ time }) => DateTime.inZone(time, term.zone).toIso().slice(8, 16)).sort();
}

// A joined lesson rings once, at its start. Lessons stay apart where the second rule has no lesson
// that week, where the room differs, or where the break is longer than 30 minutes: periods 4 and 5
// are neighbours by number, but noon lies between them.
test.each([
  ['entered period by period', '1-1 2-2', ['7 第1—2节', '14 第1—2节'], ['07T07:50', '14T07:50']],
  ['four of them', '1-1 2-2 3-4', ['7 第1—4节', '14 第1—4节'], ['07T07:50', '14T07:50']],
  ['the second one every other week', '1-1 2-2/01', ['7 第1节', '14 第1—2节'], ['07T07:50', '14T07:50']],
  ['before and after noon', '4-4/10 5-5/10', ['7 第4节', '7 第5节'], ['07T10:40', '07T13:50']],
  ['in another room', '1-1/10 2-2/10/B202', ['7 第1节', '7 第2节'], ['07T07:50', '07T08:40']],
])('lessons of a course that follow one another: %s', async (_, rules, expected, reminders) => {
  await enter(rules);
  expect(lessons()).toEqual(expected);
  expect(await rings()).toEqual(reminders);
});

// All of these adjust the lesson of the 14th. The scope decides what else changes: 'occurrence'
// and 'future' leave the 7th alone, 'wholeCourse' changes it too. Eight days after Monday the 7th
// is Tuesday the 15th.
test.each<[string, LessonAdjustment, readonly string[]]>([
  ['cancelled', { scope: 'occurrence', action: 'cancel' }, ['7 第1—2节']],
  [
    'moved',
    { scope: 'occurrence', action: 'reschedule', targetDate: monday.addDays(8), targetPeriods: [5, 6] },
    ['7 第1—2节', '15 第5—6节'],
  ],
  [
    'made longer',
    { scope: 'future', action: 'reschedule', targetPeriods: [1, 4] },
    ['7 第1—2节', '14 第1—4节'],
  ],
  [
    'made shorter',
    { scope: 'wholeCourse', action: 'reschedule', targetPeriods: [3, 3] },
    ['7 第3节', '14 第3节'],
  ],
])('they are %s together, and taken back together', async (_, adjustment, expected) => {
  await enter('1-1 2-2');
  const before = lessons();
  // The joined lesson of the 14th, made of two parts. The adjustment has to reach both, or one
  // period would be left behind.
  const second = shown().at(-1) ?? expect.fail();
  const takeBack = await courses.adjustCourseOccurrence(second, adjustment);
  expect(lessons()).toEqual(expected);
  // The key of any part must lead to the whole lesson, which bears the key of its first part. A
  // reminder or link that names a single part therefore still finds it, also after a move.
  for (const { key, parts = [] } of shown()) {
    const keys = [key, ...parts.map(part => part.key)];
    const found = keys.map(each => services.get(termLessonsKey).findLesson(each)?.key);
    expect(found).toEqual(keys.map(() => key));
  }
  // One call takes back the change to all parts.
  await takeBack?.();
  expect(lessons()).toEqual(before);
});
