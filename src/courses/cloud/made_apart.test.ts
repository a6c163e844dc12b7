/*
 * Changes the same term or course on two devices that work apart, and checks that both then show
 * the same result. The first test puts the edits of a PairKind through tryPairs; the later ones
 * pair two chosen changes with workApart and compare the lessons. One pair of devices serves all
 * tests and nothing is removed in between, so a scenario needs a term name of its own. Names also
 * tie the parts together: the course of the term X has the uuid Xc, and adjust finds its lessons
 * by a rule called 'rule'.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { CloudDevice } from '../../../tests/harness/cloud_device.ts';
import { type PairKind, tryPairs, workApart } from '../../../tests/harness/pairs.ts';
import { startTwoDevices } from '../../../tests/harness/two_devices.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { LessonAdjustment } from '../data/adjust_lesson.ts';
import { Course, CourseMeeting } from '../data/course.ts';
import { courseManagerKey } from '../data/course_manager.ts';
import { PeriodTime, Timetable } from '../data/timetable.ts';
import { termLessonsKey } from '../lessons_of_days/term_lessons.ts';

const devices = await startTwoDevices();
const { a, b } = devices;
// Errors of requests to the service while it is out of reach.
beforeEach(() => void vi.spyOn(console, 'error').mockReturnValue());

const coursesOf = ({ services }: CloudDevice) => services.get(courseManagerKey);
/** A Monday and the days after it. */
const june = (day: number) => DateTime.wall(2025, 6, day);
/**
 * The start is a Monday, so the lessons of weekday 1 fall on the 2nd, 9th, 16th and 23rd. Periods
 * are left to the defaults, where the third starts at 10h and the fifth at 14h.
 */
const termOf = (uuid: string) => new Timetable({ uuid, name: uuid, termStart: june(2) });
/**
 * Each character of the mask is a week of the term, '1' where the lesson is held. Twenty weeks
 * reach well past the 29th, the last day that is looked at.
 */
const rule = (uuid: string, weekday: number, period: number) =>
  new CourseMeeting({ uuid, weekday, startPeriod: period, endPeriod: period, weekMask: '1'.repeat(20) });

/** Changes periods, or leaves out some. Lessons stay in theirs. */
const changePeriods =
  (
    change: (periods: readonly PeriodTime[], who: number) => readonly PeriodTime[],
  ): PairKind['edits'][string] =>
  (device, name, who) => {
    const term = coursesOf(device).timetableById(name) ?? expect.fail();
    const changed = change(term.periods, who);
    // Old numbers and their new ones, for the lessons to follow. They have to be read before the
    // next step numbers the periods anew. A period with index 0 has had no number yet, so no
    // lesson can be in it. An insertion at place 2 gives 2 to 2, 3 to 4, 4 to 5; dropping the
    // eighth gives 9 to 8 and no entry for 8.
    const movedPeriods = new Map(changed.flatMap(({ index }, at) => (index > 0 ? [[index, at + 1]] : [])));
    const periods = changed.map((period, at) => period.copyWith({ index: at + 1 }));
    return coursesOf(device).saveTimetable(term.copyWith({ periods }), { movedPeriods });
  };
const newPeriods = [
  new PeriodTime({ name: '新节次', start: '09:40', end: '09:55' }),
  new PeriodTime({ name: '新节次', start: '17:40', end: '18:00' }),
];
/**
 * The places differ, so that two insertions made apart do not compete: who 0 inserts before the
 * third period, who 1 before the ninth. After the first of these a lesson in period 3 needs the
 * number 4 to stay at 10h.
 */
const insertPeriod = changePeriods((periods, who) =>
  periods.toSpliced(who === 0 ? 2 : 8, 0, newPeriods[who] ?? expect.fail()),
);

test('changes made apart: lessons stay in their periods, terms and courses are as somebody has left them', async () => {
  const changeTerm =
    (changes: (who: number) => Partial<Timetable>): PairKind['edits'][string] =>
    (device, name, who) =>
      coursesOf(device).saveTimetable(
        (coursesOf(device).timetableById(name) ?? expect.fail()).copyWith(changes(who)),
      );
  const changeCourse =
    (changes: (course: Course, who: number) => Partial<Course>): PairKind['edits'][string] =>
    (device, name, who) => {
      const course = coursesOf(device).courseById(`${name}c`) ?? expect.fail();
      return coursesOf(device).saveCourse(course.copyWith(changes(course, who)));
    };
  // Picks the rule by its position in the course. With who => who each side edits a rule of its
  // own; with () => 0 both edit the first one, and their changes collide.
  const changeRule = (place: (who: number) => number, changes: (who: number) => Partial<CourseMeeting>) =>
    changeCourse(({ meetings }, who) => ({
      meetings: meetings.map((one, at) => (at === place(who) ? one.copyWith(changes(who)) : one)),
    }));
  const kind: PairKind = {
    make: (device, name) =>
      coursesOf(device).saveTogether([
        termOf(name),
        new Course({
          ...{ uuid: `${name}c`, timetableUuid: name, name: '数学' },
          meetings: [rule('first', 1, 3), rule('second', 3, 4)],
        }),
      ]),
    read(device, name) {
      const term = coursesOf(device).timetableById(name);
      const course = coursesOf(device).courseById(`${name}c`);
      if (!term || !course) return null;
      // Gives the period by its start and not by its number, as an inserted or dropped period
      // shifts the numbers: 3 before and 4 after an insertion are both 10h. A rule without weeks
      // ends in false, one that is gone gives undefined three times.
      const lesson = (uuid: string) => {
        const found = course.meetings.find(one => one.uuid === uuid);
        const period = term.periods.find(({ index }) => index === found?.startPeriod);
        return [found?.weekday, period?.start, found?.weekMask.includes('1')];
      };
      const room = (uuid: string) => course.meetings.find(one => one.uuid === uuid)?.location ?? '';
      // Looked up by start too, so a new name shows up as a difference, and undefined means that
      // no period starts then.
      const periodAt = (time: string) => term.periods.find(({ start }) => start === time)?.name;
      return {
        ...{ name: term.name, start: term.termStart, weeks: term.totalWeeks, weekStart: term.weekStart },
        ...{ evening: periodAt('19:00'), late: periodAt('19:50') },
        ...{ new0: periodAt('09:40'), new1: periodAt('17:40'), eighth: periodAt('16:50') },
        ...{ course: course.name, teacher: course.teacher },
        ...{ first: lesson('first'), second: lesson('second'), added0: lesson('n0'), added1: lesson('n1') },
        ...{ firstRoom: room('first'), secondRoom: room('second') },
      };
    },
    edits: {
      termName: changeTerm(who => ({ name: `学期${who}` })),
      start: changeTerm(who => ({ termStart: june(9 + 7 * who) })),
      weeks: changeTerm(who => ({ totalWeeks: 18 - who })),
      weekStart: changeTerm(who => ({ weekStart: 7 - who })),
      periodName: changePeriods((periods, who) =>
        periods.with(8 + who, (periods[8 + who] ?? expect.fail()).copyWith({ name: `晚${who}` })),
      ),
      insertPeriod,
      dropPeriod: changePeriods(periods => periods.toSpliced(7, 1)),
      courseName: changeCourse((_, who) => ({ name: `数学${who}` })),
      teacher: changeCourse((_, who) => ({ teacher: `老师${who}` })),
      room: changeRule(
        who => who,
        who => ({ location: `A${who}` }),
      ),
      weekday: changeRule(
        who => who,
        () => ({ weekday: 5 }),
      ),
      period: changeRule(
        () => 0,
        who => ({ startPeriod: 6 + who, endPeriod: 6 + who }),
      ),
      addRule: changeCourse(({ meetings }, who) => ({
        meetings: [...meetings, rule(`n${who}`, 4, 5 + who)],
      })),
      dropRule: changeCourse(({ meetings }, who) => ({ meetings: meetings.toSpliced(who, 1) })),
      // Only the term is named here. Without it read returns null, whatever has become of the
      // course.
      deleted: (device, name) => coursesOf(device).deleteEntity(name),
    },
    quick: ['weeks', 'periodName', 'insertPeriod', 'room', 'dropRule'],
  };
  expect(await tryPairs(kind, devices)).toEqual([]);
}, 600_000);

type Work = PairKind['edits'][string];

const adjust =
  (date: number, adjustment: LessonAdjustment): Work =>
  (device, name) => {
    // Names the lesson by the Monday its rule puts it on. That holds even while the other device
    // moves the course to Tuesdays, as this one has not heard of it yet.
    const lesson = {
      course: { uuid: `${name}c` },
      meeting: { uuid: 'rule' },
      ruleDate: june(date),
      date: june(date),
    };
    return coursesOf(device).adjustCourseOccurrence(lesson, adjustment);
  };
/**
 * The lesson of the 2nd stays in period 3. First and last period are the same number, as the
 * lesson takes just one.
 */
const from9To = (period: number) =>
  adjust(9, { scope: 'future', action: 'reschedule', targetPeriods: [period, period] });
/**
 * Ends in n, as the uuid with c belongs to the course that is there from the start. If a period is
 * inserted before the fifth meanwhile, this lesson has to become number 6 to stay at 14h.
 */
const addCourse: Work = (device, name) =>
  coursesOf(device).saveCourse(
    new Course({
      ...{ uuid: `${name}n`, timetableUuid: name, name: '体育', skipHolidays: false },
      meetings: [rule('rule', 1, 5)],
    }),
  );

// Each row has the change on a, the one on b, and the lessons both must show afterwards. In the
// third row a has the 16th in period 5 without a room, b has it in period 3 in A1. Week by week,
// mergeLessons takes the time from the side that changed it and the room likewise, which gives '16
// 14h 数学A1'. The 9th stays without a room, as b's change begins a week later.
test.each<[string, Work, Work, string]>([
  [
    'a course moves from the 9th on; the lesson of the 16th is cancelled',
    from9To(5),
    adjust(16, { scope: 'occurrence', action: 'cancel' }),
    '2 10h 数学, 9 14h 数学, 23 14h 数学',
  ],
  [
    'a course moves from the 9th on; the lesson of the 16th is held on the 17th',
    from9To(5),
    adjust(16, { scope: 'occurrence', action: 'reschedule', targetDate: june(17) }),
    '2 10h 数学, 9 14h 数学, 17 14h 数学, 23 14h 数学',
  ],
  [
    'a course moves from the 9th on; from the 16th on it has another room',
    from9To(5),
    adjust(16, { scope: 'future', action: 'reschedule', targetLocation: 'A1' }),
    '2 10h 数学, 9 14h 数学, 16 14h 数学A1, 23 14h 数学A1',
  ],
  [
    'a course moves from the 9th on; from then on it has another room',
    from9To(5),
    adjust(9, { scope: 'future', action: 'reschedule', targetLocation: 'A1' }),
    '2 10h 数学, 9 14h 数学A1, 16 14h 数学A1, 23 14h 数学A1',
  ],
  [
    'a course moves to Tuesdays; from the 16th on it is cancelled',
    adjust(2, { scope: 'wholeCourse', action: 'reschedule', targetDate: june(3) }),
    adjust(16, { scope: 'future', action: 'cancel' }),
    '3 10h 数学, 10 10h 数学',
  ],
  [
    'a course moves to Tuesdays; the lesson of the 16th is held on the 20th',
    adjust(2, { scope: 'wholeCourse', action: 'reschedule', targetDate: june(3) }),
    adjust(16, { scope: 'occurrence', action: 'reschedule', targetDate: june(20) }),
    '3 10h 数学, 10 10h 数学, 20 10h 数学, 24 10h 数学',
  ],
  [
    'a course moves to Tuesdays from the 9th on; the lesson of the 16th is cancelled',
    adjust(9, { scope: 'future', action: 'reschedule', targetDate: june(10) }),
    adjust(16, { scope: 'occurrence', action: 'cancel' }),
    '2 10h 数学, 10 10h 数学, 24 10h 数学',
  ],
  [
    'a period is inserted; a course is added',
    insertPeriod,
    addCourse,
    '2 10h 数学, 2 14h 体育, 9 10h 数学, 9 14h 体育, 16 10h 数学, 16 14h 体育, 23 10h 数学, 23 14h 体育',
  ],
  [
    'a period is inserted; the lesson of the 16th moves to the fifth one',
    insertPeriod,
    adjust(16, { scope: 'occurrence', action: 'reschedule', targetPeriods: [5, 5] }),
    '2 10h 数学, 9 10h 数学, 16 14h 数学, 23 10h 数学',
  ],
  [
    'a term is deleted; a course is added to it',
    (device, name) => coursesOf(device).deleteEntity(name),
    addCourse,
    '2 14h 体育, 9 14h 体育, 16 14h 体育, 23 14h 体育',
  ],
])('%s', async (text, onA, onB, expected) => {
  // Covers four whole weeks, Monday to Sunday. The room follows the name directly, so a lesson
  // without one ends with the name.
  const lessonsOn = (device: CloudDevice, name: string) =>
    device.services
      .get(termLessonsKey)
      .timetableForDay(june(2), june(29), name)
      .map(({ date, start, course, location }) => `${date.day} ${start.hour}h ${course.name}${location}`)
      .join(', ');
  // The result must not depend on the order of the devices. a makes the same change in both
  // passes; only the order given to workApart is swapped.
  for (const order of [
    [a, b],
    [b, a],
  ]) {
    // The term of the first pass is still there in the second, so the place of a, 0 and then 1,
    // makes the names differ.
    const name = `${text}${order.indexOf(a)}`;
    const meetings = [rule('rule', 1, 3)];
    const course = { uuid: `${name}c`, timetableUuid: name, name: '数学', meetings, skipHolidays: false };
    await coursesOf(a).saveTogether([termOf(name), new Course(course)]);
    // Both need the same course before they part: a merge tells who has changed what by comparing
    // with this common state.
    await devices.settle();
    await workApart(devices, order, async () => {
      await onA(a, name, 0);
      await onB(b, name, 1);
    });
    expect([a, b].map(device => lessonsOn(device, name))).toEqual([expected, expected]);
  }
});

test('a new number of its period is no change of a moved lesson', async () => {
  const move = (period: number) =>
    adjust(16, { scope: 'occurrence', action: 'reschedule', targetPeriods: [period, period] });
  const meetings = [rule('rule', 1, 3)];
  await coursesOf(a).saveTogether([
    termOf('调课'),
    new Course({ uuid: '调课c', timetableUuid: '调课', meetings, skipHolidays: false }),
  ]);
  // Shared before the devices part, so that the lesson in period 6 is what both later changes
  // start from.
  await move(6)(a, '调课', 0);
  await devices.settle();
  await workApart(devices, [a, b], async () => {
    await move(7)(a, '调课', 0);
    // Passes 0 although b is at work: this puts the period in third place, before the lesson,
    // whose number on b goes from 6 to 7 while its time stays.
    await insertPeriod(b, '调课', 0);
  });
  for (const device of [a, b]) {
    const [lesson] = device.services.get(termLessonsKey).timetableForDay(june(16), june(16), '调课');
    // The 7 chosen on a is the old seventh period, at 16h, which is the eighth after the
    // insertion. On the merged term a bare 7 would be the old sixth, the place the lesson has just
    // left.
    expect([lesson?.start.hour, lesson?.meeting.startPeriod]).toEqual([16, 8]);
  }
});

test('another day of its course is no change of a moved lesson', async () => {
  // Names the lesson by the 16th, the day of its rule, even after it has been moved to the 19th.
  const move = (day: number) =>
    adjust(16, { scope: 'occurrence', action: 'reschedule', targetDate: june(day) });
  for (const order of [
    [a, b],
    [b, a],
  ]) {
    const name = `换日${order.indexOf(a)}`;
    const meetings = [rule('rule', 1, 3)];
    await coursesOf(a).saveTogether([
      termOf(name),
      new Course({ uuid: `${name}c`, timetableUuid: name, meetings, skipHolidays: false }),
    ]);
    await move(19)(a, name, 0);
    await devices.settle();
    await workApart(devices, order, async () => {
      await move(20)(a, name, 0);
      // Takes the rule from Mondays to Tuesdays. The lesson of the 16th now belongs to the 17th,
      // but it was moved on its own and must keep the day chosen on a.
      await adjust(2, { scope: 'wholeCourse', action: 'reschedule', targetDate: june(3) })(b, name, 1);
    });
    for (const device of [a, b]) {
      const lessons = device.services.get(termLessonsKey).timetableForDay(june(9), june(29), name);
      // The 17th is missing because its lesson is held on the 20th, and the 19th because a has
      // moved it again. The 3rd lies before the days asked for.
      expect(lessons.map(({ date }) => date.day)).toEqual([10, 20, 24]);
    }
  }
});

test('of two plans for the same lessons one holds', async () => {
  await coursesOf(a).saveTogether([
    termOf('两版'),
    new Course({ uuid: '两版c', timetableUuid: '两版', meetings: [rule('rule', 1, 3)] }),
  ]);
  await devices.settle();
  await workApart(devices, [a, b], async () => {
    await from9To(5)(a, '两版', 0);
    await from9To(7)(b, '两版', 1);
  });
  const [periods, others] = [a, b].map(device =>
    coursesOf(device)
      .courseById('两版c')
      ?.meetings.map(({ startPeriod }) => startPeriod),
  );
  // Agreement comes first, then one of the two plans. A list such as 3, 5, 7 would mix both; the 3
  // is the first week, which neither side has moved.
  expect(others).toEqual(periods);
  // Which of both, depends on who was heard first.
  expect([
    [3, 5],
    [3, 7],
  ]).toContainEqual(periods);
});
