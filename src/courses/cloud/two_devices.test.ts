/*
 * Follows terms and courses between two devices: when they are sent, how changes from both sides
 * are joined, and what deletion, refusal and signing out do to them. The tests build on each other
 * and have to run in this order. The first creates 秋季, which the fourth deletes, leaving 春季; 夏季
 * comes with the fifth and is needed by the last two.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { CloudDevice } from '../../../tests/harness/cloud_device.ts';
import { anna, startTwoDevices } from '../../../tests/harness/two_devices.ts';
import { HttpError } from '../../platform/http.ts';
import { notificationManagerKey } from '../../reminders/plan/notification_manager.ts';
import { Course, CourseMeeting } from '../data/course.ts';
import { courseManagerKey } from '../data/course_manager.ts';
import { Timetable } from '../data/timetable.ts';
import { termLessonsKey } from '../lessons_of_days/term_lessons.ts';

const { a, b } = await startTwoDevices();
// Errors of requests to the service while it is out of reach.
beforeEach(() => void vi.spyOn(console, 'error').mockReturnValue());

const coursesOf = ({ services }: CloudDevice) => services.get(courseManagerKey);
/**
 * Sorted, so that devices holding the same entities in another order compare equal. What has no
 * name is listed by its reason.
 */
const namesOn = (device: CloudDevice) =>
  coursesOf(device)
    .all.map(entity => ('name' in entity ? entity.name : entity.reason))
    .sort();
/**
 * Counts from today on the clock of a, also for b, so both mean the same date.
 */
const day = (days: number) => a.device.clock.today.addDays(days);
const termOf = (uuid: string, start = 0) => new Timetable({ uuid, name: uuid, termStart: day(start) });
const courseOf = (uuid: string, timetableUuid: string) => {
  // Takes the weekday of day(2), so a term that starts today has a lesson two days from now, the
  // one that is moved below.
  const meeting = new CourseMeeting({ uuid: 'rule', weekday: day(2).weekday, weekMask: '1'.repeat(20) });
  return new Course({ uuid, name: uuid, timetableUuid, meetings: [meeting], skipHolidays: false });
};

async function settle(...devices: readonly CloudDevice[]) {
  // One round is not enough: what a later device sends in the first reaches an earlier one only in
  // the second.
  for (let round = 0; round < 2; round++) for (const device of devices) await device.settle();
}

test('a new term waits for its first course; then all of a timetable goes at once', async () => {
  // Only watches; without a mocked result the requests still go out.
  const push = vi.spyOn(a.device.http, 'send');
  const pushes = () => push.mock.calls.filter(([{ url }]) => url.includes('/sync/push')).length;
  await coursesOf(a).saveTimetable(termOf('秋季'));
  await settle(a, b);
  expect([pushes(), namesOn(b)]).toEqual([0, []]);
  const courses = ['数学', '语文', '英语'].map(name => courseOf(name, '秋季'));
  await coursesOf(a).saveTogether(courses);
  await settle(a, b);
  // A single push has brought the waiting term together with its three courses.
  expect([pushes(), namesOn(b)]).toEqual([1, ['数学', '秋季', '英语', '语文'].sort()]);
  push.mockRestore();
});

test('one lesson that is moved on both is where the device has it whose change arrived last', async () => {
  const move = (device: CloudDevice, days: number, period: number) => {
    // The day of the rule names the lesson in both rounds, although the second round finds it
    // already moved to day 3.
    const [date, meeting] = [day(2), { uuid: 'rule' }];
    return coursesOf(device).adjustCourseOccurrence(
      { course: { uuid: '数学' }, meeting, ruleDate: date, date },
      { scope: 'occurrence', action: 'reschedule', targetDate: day(days), targetPeriods: [period, period] },
    );
  };
  const lessonsOn = (device: CloudDevice) =>
    device.services
      .get(termLessonsKey)
      .timetableForDay(day(0), day(6), '秋季')
      .filter(({ course }) => course.uuid === '数学')
      .map(({ date, meeting }) => [date.daysSince(day(0)), meeting.startPeriod]);
  for (const [onB, onA] of [
    [3, 4],
    [5, 6],
  ] as const) {
    // Only b is cut off. It moves the lesson first, but a settles alone in between, so b's change
    // arrives last and wins: day 3 and not 4, then 5 and not 6.
    const network = vi.spyOn(b.device.http, 'send').mockRejectedValue(new HttpError('unreachable', ''));
    await move(b, onB, 1);
    await move(a, onA, 2);
    await settle(a);
    network.mockRestore();
    await settle(b, a);
    expect([lessonsOn(a), lessonsOn(b)]).toEqual([[[onB, 1]], [[onB, 1]]]);
  }
});

test('what was changed in a course on both holds, and what a newer version has written stays', async () => {
  const [stored] = coursesOf(a).coursesOfTimetable('秋季');
  const { uuid, meetings } = stored as Course;
  // Adds a field by way of the JSON, as CourseMeeting has none of this name. It has to survive
  // reading, merging and writing.
  const room = { ...meetings[0]?.toJson(), seat: 7 };
  await coursesOf(a).saveCourse(
    Course.fromJson({ ...stored?.toJson(), meetings: [room] }).copyWith({
      teacher: '林老师',
      unknownFields: { exam: '期末' },
    }),
  );
  const added = new CourseMeeting({ uuid: 'second', weekday: 1, weekMask: '1'.repeat(20) });
  // Starts from the same stored course as the change on a, so this version lacks the teacher, the
  // exam and the seat.
  await coursesOf(b).saveCourse(
    (stored as Course).copyWith({ notes: '带尺', meetings: [...meetings, added] }),
  );
  await settle(a, b, a);
  for (const device of [a, b]) {
    // Further fields may be present, but the meetings must be exactly these two, in this order.
    expect(coursesOf(device).courseById(uuid)?.toJson()).toMatchObject({
      ...{ teacher: '林老师', notes: '带尺', exam: '期末' },
      meetings: [{ uuid: 'rule', seat: 7 }, { uuid: 'second' }],
    });
  }
});

test('lessons that come remind; a deleted term takes all along, and another one is shown', async () => {
  const planned = async () => {
    // Rebuilt before it is read, so that the titles match the courses b has now. No plan counts as
    // no titles.
    await b.services.get(notificationManagerKey).rebuildLocalReminders();
    return (await b.device.reminders.readPlan())?.reminders.map(({ title }) => title) ?? [];
  };
  expect(await planned()).toContain('数学');
  await coursesOf(b).saveTogether([termOf('春季', 200), courseOf('美术', '春季')]);
  // b has to show the very term that a deletes next; otherwise finding 春季 current below would
  // prove nothing.
  await coursesOf(b).selectTimetable('秋季');
  await settle(b, a);
  await coursesOf(a).deleteEntity('秋季');
  await settle(a, b, a);
  expect([namesOn(a), namesOn(b)]).toEqual([['春季', '美术'].sort(), ['春季', '美术'].sort()]);
  expect(coursesOf(b).currentTimetable?.name).toBe('春季');
  expect(await planned()).not.toContain('数学');
});

test('what comes before its term is shown once that is here', async () => {
  // Refuses the term but lets its course pass, so that 游泳 can arrive first.
  b.check = id => {
    if (id === 'timetable:夏季') throw new Error('too new');
  };
  await coursesOf(a).saveTogether([termOf('夏季'), courseOf('游泳', '夏季')]);
  await a.settle();
  await b.catchUp();
  const shown = () => coursesOf(b).timetables.map(({ name }) => name);
  expect(shown()).toEqual(['春季']);
  b.check = () => {};
  await b.settle();
  expect(shown()).toContain('夏季');
  expect(coursesOf(b).coursesOfTimetable('夏季')).toMatchObject([{ name: '游泳' }]);
});

test('terms and courses leave with the account, and are back as they were', async () => {
  await coursesOf(a).saveCourse(courseOf('跳水', '夏季'));
  // Read before takeOff empties the manager, to be handed back and compared afterwards.
  const { all } = coursesOf(a);
  const kind = a.queue.kindOf('course');
  await kind?.takeOff?.(() => true);
  // The optional calls would be skipped silently if there were no such kind or hook; the empty
  // list shows that takeOff has run.
  expect(coursesOf(a).all).toEqual([]);
  await kind?.takeIn?.(all, new Set());
  expect(coursesOf(a).all).toEqual(all);
});

test('a course that was deleted elsewhere while its account was away stays deleted', async () => {
  await settle(a, b);
  await a.users.signOut({ isLastCopy: true });
  // Happens while a is signed out, so a can learn of it only after signing in again.
  await coursesOf(b).deleteEntity('游泳');
  await b.settle();
  await a.signIn(...anna);
  await settle(a, b);
  expect(namesOn(a)).toEqual(namesOn(b));
  // Equal lists alone would also pass if a had brought the course back to both.
  expect(namesOn(a)).not.toContain('游泳');
});
