/*
 * Runs the adjustment form against services started on a test device and judges it by what the
 * term then shows. Each test opens a form from a lesson key, changes its fields, saves, and reads
 * the lessons back as short texts. The stored course, not the form, is therefore what most checks
 * look at. Device, services and course manager are rebuilt before each test, with one term of
 * three weeks and one course in it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { goOn } from '../../form_parts/drafts/fixtures/go_on.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { CourseAdjustmentScope } from '../data/adjust_lesson.ts';
import { Course, CourseMeeting } from '../data/course.ts';
import { type CourseManager, courseManagerKey } from '../data/course_manager.ts';
import { Timetable } from '../data/timetable.ts';
import { lessonTimeText } from '../lessons/lesson_texts.ts';
import { findLesson, findLessonToMove } from '../lessons/shown_lesson.ts';
import { termLessonsKey } from '../lessons_of_days/term_lessons.ts';
import { LessonAdjustmentSheet } from './lesson_adjustment_sheet.ts';

let device: TestDevice;
let services: Services;
let courses: CourseManager;

/**
 * 7 September 2026 is a Monday, so three weeks of term end on Sunday, 27 September.
 */
const monday = DateTime.wall(2026, 9, 7);
const term = new Timetable({ uuid: 'autumn', name: '秋季', termStart: monday, totalWeeks: 3 });
/** A double lesson on Mondays. */
const physics = new Course({
  ...{ uuid: 'physics', timetableUuid: 'autumn', name: '物理', defaultLocation: '实验楼 202' },
  ...{ skipHolidays: false },
  meetings: [new CourseMeeting({ uuid: 'rule', startPeriod: 1, endPeriod: 2, weekMask: '111' })],
});

// The clock of the device stands on the first day of the term, and both entities are stored before
// a test opens its form, since the form finds its lesson in what is stored.
beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: monday });
  services = await startServices(device);
  courses = services.get(courseManagerKey);
  await courses.saveTogether([term, physics]);
});
afterEach(() => device.dispose());

const toast = () => services.get(toastCenterKey).toast.value;
/**
 * Reads the whole term anew at each call. The date key loses its year by slice(5), so a lesson
 * reads "09-14 08:00—09:35 实验楼 202".
 */
const lessons = () =>
  services
    .get(termLessonsKey)
    .timetableForDay(monday, term.termEnd, term.uuid)
    .map(lesson => `${lesson.date.formatDateKey().slice(5)} ${lessonTimeText(lesson)} ${lesson.location}`);

/**
 * Index 1 is the lesson of the second week as long as the first week still has one, and the second
 * word of its text is the time.
 */
const timesOnSecondMonday = () => lessons()[1]?.split(' ')[1];

/** The form for the double lesson of the second week. */
function open(): LessonAdjustmentSheet {
  // The key holds course, rule and the day on which the rule places the lesson. It goes on finding
  // the lesson after that was moved.
  const found = findLesson(services, 'physics:rule:2026-09-14') ?? expect.fail();
  return new LessonAdjustmentSheet(services, found);
}

const usual = [
  '09-07 08:00—09:35 实验楼 202',
  '09-14 08:00—09:35 实验楼 202',
  '09-21 08:00—09:35 实验楼 202',
];

// The numbers are indexes into the usual lessons: 'future' from the second week on changes 1 and 2
// and leaves 0.
test.each<[CourseAdjustmentScope, readonly number[]]>([
  ['occurrence', [1]],
  ['future', [1, 2]],
  ['wholeCourse', [0, 1, 2]],
])('another room leaves a double lesson as long as it is: %s', async (scope, changed) => {
  const sheet = open();
  // The spaces around the room are there to be trimmed, as the expected text has none.
  sheet.change({ scope, location: ' B101 ' });
  expect(await sheet.save()).toBe(true);
  expect(lessons()).toEqual(
    usual.map((text, at) => (changed.includes(at) ? text.replace('实验楼 202', 'B101') : text)),
  );
});

test.each<CourseAdjustmentScope>(['occurrence', 'future', 'wholeCourse'])(
  'where nothing was changed nothing is stored, and the lesson goes on with its course: %s',
  async scope => {
    // With only the scope chosen, save still answers true, because the sheet may close, while
    // hasAdjusted stays false.
    const before = courses.all;
    const sheet = open();
    sheet.change({ scope });
    expect([await sheet.save(), sheet.hasAdjusted, courses.all]).toEqual([true, false, before]);
  },
);

test('a lesson that only has another room goes on with its course', async () => {
  const sheet = open();
  sheet.change({ location: 'B101' });
  await sheet.save();
  const [rule = expect.fail()] = physics.meetings;
  // The adjustment has stored a room but no periods. When the rule goes from periods 1–2 to 3–4,
  // the lesson follows to 10:00 and keeps B101.
  await courses.saveCourse(physics.copyWith({ meetings: [rule.copyWith({ startPeriod: 3, endPeriod: 4 })] }));
  expect(lessons()[1]).toBe('09-14 10:00—11:35 B101');
});

test('a lesson is moved to one period of a day of the term, and opened again as it is held then', async () => {
  const sheet = open();
  // 28 September is one day past the term: the sheet warns and leaves its target day as it was.
  sheet.setTargetDate(term.termEnd.addDays(1));
  expect(toast()?.text).toBe('请选择学期内的日期：9月7日至9月27日');
  // Nine days after 7 September is Wednesday the 16th, still in the second week.
  sheet.setTargetDate(monday.addDays(9));
  sheet.change({ startPeriod: 3, endPeriod: 3 });
  sheet.change({ reason: ' 教师出差 ', keepReminders: false });
  await sheet.save();
  expect(lessons()[1]).toBe('09-16 10:00—10:45 实验楼 202');

  // The usual room of the course goes on being that of the lesson.
  await courses.saveCourse(physics.copyWith({ defaultLocation: 'C303' }));
  // The room was left as usual and so was stored as empty, which lets the new default room of the
  // course show through.
  expect(lessons()[1]).toBe('09-16 10:00—10:45 C303');
  // The form opens with the day, the single period and the trimmed reason of the adjustment,
  // though the lesson is looked up by its old day, 14 September.
  expect(open().fields).toMatchObject({
    ...{ action: 'reschedule', startPeriod: 3, endPeriod: 3, location: 'C303' },
    ...{ targetDay: monday.addDays(9).epochDay, reason: '教师出差', keepReminders: false },
  });
});

test('a period that was chosen is meant, whatever number it gets before the form is saved', async () => {
  // Both forms are opened before the periods are renumbered, so their terms keep the old numbers.
  const [first, second] = [open(), open()];
  first.change({ startPeriod: 3, endPeriod: 3 });
  // Without the first period each later one moves down by one: 3 becomes 2, and the map tells the
  // manager so.
  const periods = term.periods.slice(1).map(period => period.copyWith({ index: period.index - 1 }));
  const movedPeriods = new Map(term.periods.slice(1).map(({ index }) => [index, index - 1]));
  await courses.saveTimetable(term.copyWith({ periods }), { movedPeriods });
  // The form is left open, and opened again with what was not saved.
  expect(goOn(open()).fields).toMatchObject({ startPeriod: 2, endPeriod: 2 });
  // The form still says 3, but sends the identity of that period along, so the lesson lands at
  // 10:00 and not in what is number 3 by now.
  await first.save();
  expect(timesOnSecondMonday()).toBe('10:00—10:45');
  // The same holds where the rule itself is changed from this week on: old period 5 begins at
  // 14:00, whatever its number is now.
  second.change({ startPeriod: 5, endPeriod: 5 });
  second.change({ scope: 'future' });
  await second.save();
  expect(timesOnSecondMonday()).toBe('14:00—14:45');
});

test('a lesson whose day is off can be moved to the day that makes up for it', async () => {
  // The mask names the fourth week only, and its Thursday is 1 October, a day off. The term grows
  // to five weeks so that 10 October lies within it.
  const thursday = new CourseMeeting({ uuid: 'thursday', weekday: 4, weekMask: '00010' });
  const longer = term.copyWith({ totalWeeks: 5 });
  await courses.saveTogether([longer, physics.copyWith({ skipHolidays: true, meetings: [thursday] })]);
  const resting = () =>
    services
      .get(termLessonsKey)
      .lessonsOnDaysOff(longer, monday, longer.termEnd)
      .map(({ key }) => key);
  const held = () =>
    services
      .get(termLessonsKey)
      .lessonsBetween(longer, monday, longer.termEnd)
      .map(({ date }) => date);
  // Checks the starting point: the lesson is not held, yet it is listed among those that fall on
  // days off.
  expect([held(), resting()]).toEqual([[], ['physics:thursday:2026-10-01']]);
  // Uses findLessonToMove, which also finds a lesson that is not held because its day is off.
  const sheet = new LessonAdjustmentSheet(
    services,
    findLessonToMove(services, 'physics:thursday:2026-10-01') ?? expect.fail(),
  );
  sheet.setTargetDate(DateTime.wall(2026, 10, 10));
  await sheet.save();
  // Once moved, the lesson is held on its new day and no longer counts as resting.
  expect([held(), resting()]).toEqual([[DateTime.wall(2026, 10, 10)], []]);
});

test('a cancelled lesson comes back with 撤销', async () => {
  const sheet = open();
  sheet.change({ action: 'cancel' });
  await sheet.save();
  sheet.offerToTakeBack();
  expect([toast()?.text, lessons()]).toEqual(['“物理”已停课', usual.toSpliced(1, 1)]);
  // The action is started without waiting for it, so the next check polls until the lesson is
  // back.
  toast()?.action?.run();
  await expect.poll(lessons).toEqual(usual);
});

test('what cannot be stored stays chosen, and the user hears why', async () => {
  const sheet = open();
  sheet.change({ location: 'B101' });
  // Only the next call fails. The error for full storage is what the message turns into its
  // reason.
  vi.spyOn(courses, 'adjustCourseOccurrence').mockRejectedValueOnce(new SqlError('full', ''));
  expect(await sheet.save()).toBe(false);
  expect([toast()?.text, sheet.fields.location]).toEqual([
    '保存调整失败：存储空间不足，请清理后再试',
    'B101',
  ]);
});

test('a lesson that is gone meanwhile leaves nothing to save, and the user hears of it', async () => {
  const sheet = open();
  sheet.change({ location: 'B101' });
  await courses.deleteEntity('physics');
  // Saving counts as done, since there is nothing left to keep the form open for, but nothing was
  // adjusted.
  expect([await sheet.save(), sheet.hasAdjusted]).toEqual([true, false]);
  expect(services.get(toastCenterKey).overlayToast.value?.text).toBe('这节课程已被调整或删除');
});
