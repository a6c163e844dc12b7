/*
 * Runs the CourseManager against a real database on a test device and checks what it shows, what
 * it stores and what it tells the cloud and the calendar. Before each test a new device is made
 * with its clock at noon on 10 October 2025, and start() builds a manager on it and loads it.
 * Tests save the shared term and course, change them, and read the result through small helpers
 * that ask the current manager. Where it matters that a change has reached the disk, restart()
 * reopens the device and builds a new manager, so that nothing is left over from memory.
 */
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { type ChangeEffects, noEffects, type RecordChange } from '../../app_state/effects.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { DayChanges } from '../../storage/day_changes.ts';
import type { LessonAdjustment } from './adjust_lesson.ts';
import { Course, CourseMeeting } from './course.ts';
import { CourseException } from './course_exception.ts';
import { CourseManager } from './course_manager.ts';
import { defaultPeriods, Timetable } from './timetable.ts';
import { buildWeekMask } from './week_mask.ts';

let device: TestDevice;
let courses: CourseManager;
let queued: RecordChange[];
let days: DayChanges;

beforeEach(async () => {
  device = await createTestDevice({ now: DateTime.wall(2025, 10, 10, 12) });
  await start();
});
afterEach(() => device.dispose());

const effects: ChangeEffects = {
  ...noEffects,
  // Looks up `queued` when it is called, so a test may put a new list there and count from that
  // point on.
  async queue(changes) {
    queued.push(...changes);
  },
};

/**
 * Needs `device` to be set. The day changes and the manager must use the clock of the same device,
 * so both are made anew here, and `queued` starts empty again after a restart.
 */
async function start(): Promise<void> {
  queued = [];
  days = new DayChanges(device.clock);
  courses = new CourseManager({ device, days, effects });
  await courses.load();
}

/**
 * Replaces `device` first, as start() and the clean-up after the test use whatever device stands
 * there.
 */
async function restart(): Promise<void> {
  device = await device.reopen();
  await start();
}

/** A term that begins on a Monday. */
const autumn = new Timetable({
  uuid: 'autumn',
  name: '秋季',
  termStart: DateTime.wall(2025, 9, 1),
  totalWeeks: 16,
});
const spring = new Timetable({ uuid: 'spring', name: '春季', termStart: DateTime.wall(2026, 2, 23) });

/**
 * Makes a course with the given rules, named rule0, rule1 and so on. The given values are spread
 * last, so they win over the default id and the mask of all 16 weeks.
 */
function math(...meetings: ConstructorParameters<typeof CourseMeeting>[0][]): Course {
  return new Course({
    uuid: 'math',
    timetableUuid: 'autumn',
    name: '数学',
    meetings: meetings.map((rule, at) => new CourseMeeting({ uuid: `rule${at}`, weekMask: every, ...rule })),
  });
}
const every = buildWeekMask(16, 'every');
const rules = () => courses.courseById('math')?.meetings ?? [];
const masks = () => rules().map(({ weekMask }) => weekMask);
const periods = () => rules().map(({ startPeriod, endPeriod }) => [startPeriod, endPeriod]);

/**
 * Counts on days running over into later months: week 6 is day 36 of September, which is Monday 6
 * October.
 */
const monday = (week: number) => DateTime.wall(2025, 9, 1 + 7 * (week - 1));
/**
 * A lesson that stands where its rule places it, as both dates are the same. For one of another
 * rule, `meeting` must be replaced.
 */
const lessonOn = (date: DateTime) => ({
  course: { uuid: 'math' },
  meeting: { uuid: 'rule0' },
  ruleDate: date,
  date,
});
/**
 * Has no target date, so the lesson stays on its Monday and just gets periods 9 and 10.
 */
const moved = (week: number) =>
  new CourseException({
    ...{ uuid: `moved${week}`, timetableUuid: 'autumn', courseUuid: 'math', meetingUuid: 'rule0' },
    ...{ originalDate: monday(week), action: 'reschedule', targetStartPeriod: 9, targetEndPeriod: 10 },
  });

test('the term of today is shown, and another one on the day on which the user looks at it', async () => {
  await courses.saveTogether([autumn, spring]);
  const nameOn = (month: number, day: number) => {
    device.clock.instant = DateTime.wall(2025, month, day).instant;
    return courses.currentTimetable?.name;
  };
  // Months run over into the next year. Day 30 of month 13 is 30 January 2026, when autumn has
  // ended (21 December) and spring has not begun (23 February), so the term that begins last is
  // shown.
  expect([nameOn(10, 10), nameOn(13, 30), nameOn(15, 1), nameOn(20, 1)]).toEqual([
    '秋季',
    '春季',
    '春季',
    '春季',
  ]);

  // An id without a term is ignored. The clock is then set to 1 March 2026 before autumn is
  // chosen, because the choice is stored with its day and holds on that day alone: on 2 March
  // spring is back. By date it is spring even on the 1st, as a choice counts there only between
  // terms that both hold today.
  await courses.selectTimetable('gone');
  nameOn(15, 1);
  await courses.selectTimetable('autumn');
  await restart();
  expect([nameOn(15, 1), courses.timetableByDate?.name, nameOn(15, 2)]).toEqual(['秋季', '春季', '春季']);
  await courses.deleteEntity('autumn');
  expect([courses.currentTimetable?.name, courses.timetables.length]).toEqual(['春季', 1]);
});

// 19:00 UTC on 31 August is 03:00 on 1 September in Shanghai but 15:00 on 31 August in New York,
// so the term has begun in one zone and not in the other.
test('today is that of the term', async () => {
  const instant = DateTime.utc(2025, 8, 31, 19).instant;
  const inZone = (timezone: string) => courses.timetableLocalNow(autumn.copyWith({ timezone }), instant);
  expect([inZone('Asia/Shanghai'), inZone('America/New_York')]).toEqual([
    DateTime.wall(2025, 9, 1, 3),
    DateTime.wall(2025, 8, 31, 15),
  ]);
  // Depends on the machine that runs the test, so the expected value is calculated and not written
  // out.
  expect(inZone('system')).toEqual(DateTime.fromInstant(instant).toDeviceTime());
});

test('courses go with the weeks of their term', async () => {
  // The course comes before its term in the list and is still fitted to it: short masks are filled
  // with zeros up to 16 weeks. Weekday 9 ends up as 7, as the last check shows.
  await courses.saveTogether([math({}, { weekMask: '101' }, { weekMask: '01', weekday: 9 }), autumn]);
  expect(masks()).toEqual([every, '101'.padEnd(16, '0'), '01'.padEnd(16, '0')]);
  // Continues the pattern into the new weeks: a course of every week gets '11' at its end, while
  // the two others get zeros.
  await courses.saveTimetable(autumn.copyWith({ totalWeeks: 18 }), { extendWeekPattern: true });
  expect(masks()).toEqual([`${every}11`, '101'.padEnd(18, '0'), '01'.padEnd(18, '0')]);
  await courses.saveTimetable(autumn.copyWith({ totalWeeks: 2 }));
  expect([masks(), rules().map(({ weekday }) => weekday)]).toEqual([
    ['11', '10', '01'],
    [1, 1, 7],
  ]);
});

const without = (...deleted: readonly number[]) =>
  defaultPeriods.filter(({ index }) => !deleted.includes(index));

// The columns are a name, the new periods, the old number of each new period, the expected periods
// of the three lessons, and those of the moved lesson. When the first period is gone, old 2
// becomes 1 and old 10 becomes 9: lesson 1–2 shrinks to 1–1, and 7–9 becomes 6–8. Without a list
// the numbers stay and are cut at the last period, so 9–10 becomes 8–8 when eight are left. A term
// without periods changes nothing.
test.each([
  [
    'the last two are gone',
    without(9, 10),
    undefined,
    [
      [1, 2],
      [7, 8],
      [8, 8],
    ],
    [8, 8],
  ],
  [
    'the first is gone',
    without(10),
    [2, 3, 4, 5, 6, 7, 8, 9, 10],
    [
      [1, 1],
      [6, 8],
      [8, 9],
    ],
    [8, 9],
  ],
  [
    'one was put in between the first two',
    defaultPeriods,
    [1, null, 2, 3, 4, 5, 6, 7, 8, 9],
    [
      [1, 3],
      [8, 10],
      [10, 10],
    ],
    [10, 10],
  ],
  [
    'there are none',
    [],
    undefined,
    [
      [1, 2],
      [7, 9],
      [9, 10],
    ],
    [9, 10],
  ],
])('lessons stay in their periods when %s', async (_, periodsNow, before, expected, expectedOfMoved) => {
  const lessons = [
    { startPeriod: 1, endPeriod: 2 },
    { startPeriod: 7, endPeriod: 9 },
    { startPeriod: 9, endPeriod: 10 },
  ];
  await courses.saveTogether([autumn, math(...lessons), moved(6)]);
  // Turns the list round into a map from old to new numbers. A null marks a period that is new and
  // so has no old number; [1, null, 2, …] gives 1→1 and 2→3, which stretches lesson 1–2 to 1–3.
  const movedPeriods = before && new Map(before.flatMap((old, at) => (old ? [[old, at + 1]] : [])));
  await courses.saveTimetable(autumn.copyWith({ periods: periodsNow }), {
    ...(movedPeriods && { movedPeriods }),
  });
  expect(periods()).toEqual(expected);
  const [exception] = courses.exceptionsOfTimetable('autumn');
  expect([exception?.targetStartPeriod, exception?.targetEndPeriod]).toEqual(expectedOfMoved);
});

test('what a term may not be is refused, and what cannot be stored changes nothing', async () => {
  const stored = () => [courses.timetables, courses.courseById('math')];
  await courses.saveTogether([autumn, math({})]);
  const before = stored();
  await expect(courses.saveTimetable(autumn.copyWith({ name: ' ' }))).rejects.toThrow('请输入学期名称');
  const tooEarly = autumn.copyWith({ reminderMinutesBefore: 10_081 });
  await expect(courses.saveTimetable(tooEarly)).rejects.toThrow('无效的学期提醒设置');

  // A second connection makes the database refuse rows of courses. Going from 16 to 18 weeks also
  // changes the mask of the course, so the save writes both records and fails at the course. The
  // term must then keep its 16 weeks too, first in memory and, after the restart, on disk.
  const database = new Sqlite(join(device.dataFolder, 'courses.db'));
  database.exec(`CREATE TRIGGER full BEFORE INSERT ON course_entities WHEN NEW.entity_type = 'course'
    BEGIN SELECT RAISE(ABORT, 'full'); END`);
  database.close();
  await expect(courses.saveTimetable(autumn.copyWith({ totalWeeks: 18 }))).rejects.toThrow('full');
  expect(stored()).toEqual(before);
  await restart();
  expect(stored()).toEqual(before);
});

test('a row that cannot be read costs only itself, and stays', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  await courses.saveTogether([autumn, math({}), math({}).copyWith({ uuid: 'art', name: '美术' })]);
  const database = new Sqlite(join(device.dataFolder, 'courses.db'));
  // '{}' names no entity type, so reading that row throws. The other row gets a number as its
  // remote id, which must come back as text.
  database.exec(`UPDATE course_entities SET data = '{}' WHERE uuid = 'math';
    UPDATE course_entities SET remote_id = 17, is_sync = 1 WHERE uuid = 'art'`);
  await restart();
  expect(courses.coursesOfTimetable('autumn')).toMatchObject([
    { name: '美术', remoteId: '17', isSync: true },
  ]);
  expect([...device.databases.unread.idsByPlace.keys()]).toEqual(['courses.db']);
  // The row must still be in the file after loading, where it can be read another time; loading
  // may skip it but not delete it.
  expect(database.prepare("SELECT count(*) AS count FROM course_entities WHERE data = '{}'").get()).toEqual({
    count: 1,
  });
  database.close();
});

test('a term takes all that belongs to it along, and the cloud hears of each', async () => {
  const other = new Course({ uuid: 'art', timetableUuid: 'spring', name: '美术' });
  await courses.saveTogether([autumn, spring, math({}), other, moved(6)]);
  // Forgets what saving has queued, so that just the deletions are compared. They are sorted
  // because their order does not matter here.
  queued = [];
  await courses.deleteEntity('autumn');
  expect(queued.map(({ operation, id }) => `${operation} ${id}`).sort()).toEqual([
    'delete autumn',
    'delete math',
    'delete moved6',
  ]);
  await restart();
  expect([courses.timetables.length, courses.courseById('math'), courses.courseById('art')?.name]).toEqual([
    1,
    null,
    '美术',
  ]);
});

test('the cloud never hears of examples', async () => {
  // Examples are fitted to their term as well: weekday 0 becomes 1, start period 12 is cut to the
  // last one, 10, and end period 3 is raised to 10 so that it does not lie before the start.
  await courses.importCourses([math({ weekday: 0, weekMask: '111', startPeriod: 12, endPeriod: 3 }), autumn]);
  expect([queued, courses.courseById('math')?.isSync]).toEqual([[], true]);
  expect(rules()).toMatchObject([
    { weekday: 1, weekMask: '111'.padEnd(16, '0'), startPeriod: 10, endPeriod: 10 },
  ]);
});

const week6 = lessonOn(monday(6));

test('a lesson that is moved twice and cancelled has one adjustment, and each can be taken back', async () => {
  await courses.saveTogether([autumn, math({ startPeriod: 1, endPeriod: 2 })]);
  const targetDate = monday(6).addDays(2);
  const adjustments = () =>
    courses.exceptionsOfTimetable('autumn').map(one => [one.action, one.targetDate, one.targetStartPeriod]);
  await courses.adjustCourseOccurrence(week6, { scope: 'occurrence', action: 'reschedule', targetDate });
  // Names no date. An adjustment replaces the one before it as a whole, so the move to Wednesday
  // is dropped and the target date is null again.
  const last = { scope: 'occurrence', action: 'reschedule', targetPeriods: [3, 4] } as const;
  const takeBackMove = await courses.adjustCourseOccurrence(week6, last);
  const takeBack = await courses.adjustCourseOccurrence(week6, { scope: 'occurrence', action: 'cancel' });
  expect(adjustments()).toEqual([['cancel', null, null]]);
  // Changes can be taken back only in reverse order. While the cancellation stands on top, taking
  // back the move is refused and changes nothing; the same function works once the cancellation is
  // gone.
  await expect(takeBackMove?.()).rejects.toThrow('这节课程已被调整或删除');
  await takeBack?.();
  expect(adjustments()).toEqual([['reschedule', null, 3]]);
  await takeBackMove?.();
  expect(adjustments()).toEqual([['reschedule', targetDate, null]]);
  expect(periods()).toEqual([[1, 2]]);
});

/**
 * Week n is character n - 1 of a mask: five zeros for weeks 1 to 5, then eleven ones for weeks 6
 * to 16.
 */
const from6 = `${'0'.repeat(5)}${'1'.repeat(11)}`;
const before6 = `${'1'.repeat(5)}${'0'.repeat(11)}`;
const shift = { action: 'override', targetLocation: 'B2' } as const;

// A change from week 6 on splits the rule in two, whose masks together give all 16 weeks. From
// week 1 on nothing is left for a first part, so there is one rule. Cancelling from week 1 on
// keeps the rule with a mask of zeros, so it can still be found.
test.each<[string, LessonAdjustment, DateTime, readonly unknown[]]>([
  [
    'a new room from week 6 on',
    { ...shift, scope: 'future' },
    monday(6),
    [
      [before6, ''],
      [from6, 'B2'],
    ],
  ],
  ['a new room from week 1 on', { ...shift, scope: 'future' }, monday(1), [[every, 'B2']]],
  ['a new room in all weeks', { ...shift, scope: 'wholeCourse' }, monday(6), [[every, 'B2']]],
  ['no lessons from week 6 on', { scope: 'future', action: 'cancel' }, monday(6), [[before6, '']]],
  ['no lessons from week 1 on', { scope: 'future', action: 'cancel' }, monday(1), [['0'.repeat(16), '']]],
])('%s, until it is taken back', async (_, adjustment, date, expected) => {
  await courses.saveTogether([autumn, math({ startPeriod: 1, endPeriod: 2 })]);
  const takeBack = await courses.adjustCourseOccurrence(lessonOn(date), adjustment);
  expect(rules().map(({ weekMask, location }) => [weekMask, location])).toEqual(expected);
  expect(periods()).toEqual(expected.map(() => [1, 2]));
  await takeBack?.();
  expect([masks(), rules()[0]?.location]).toEqual([[every], '']);
});

// The adjustment of week 6 itself goes, as the new change is made on that very lesson. Those of
// weeks 4 and 9 stay, and follow their rule: with 'future', week 9 belongs to the new rule
// 'rule0~6' and week 4 to the old one.
test.each([
  ['get another room', 'future', 0, ['rule0', 'rule0~6']],
  ['are on Wednesdays', 'future', 2, ['rule0', 'rule0~6']],
  ['are on Wednesdays, like all before', 'wholeCourse', 2, ['rule0', 'rule0']],
] as const)(
  'lessons that were adjusted singly stay so when later ones %s',
  async (_, scope, daysLater, expected) => {
    await courses.saveTogether([autumn, math({}), moved(4), moved(6), moved(9)]);
    const targetDate = monday(6).addDays(daysLater);
    await courses.adjustCourseOccurrence(week6, { ...shift, scope, targetDate });
    // The original date moves along with the rule, or the adjustment would no longer find its
    // lesson. Week 4 shifts to Wednesday only when the whole course does.
    const days = [monday(4).addDays(scope === 'future' ? 0 : daysLater), monday(9).addDays(daysLater)];
    expect(
      courses.exceptionsOfTimetable('autumn').map(one => [one.uuid, one.meetingUuid, one.originalDate]),
    ).toEqual([
      ['moved4', expected[0], days[0]],
      ['moved9', expected[1], days[1]],
    ]);
  },
);

// Before each change, lessons are on Mondays in period 1 up to week 5 and on Wednesdays in period
// 3 from week 6 on. A new day makes one rule of all weeks it covers, with the period of the chosen
// lesson: 3 for week 8, 1 for week 3. A new room alone leaves both rules with their days and
// periods.
test.each<[string, Omit<LessonAdjustment, 'action'>, number, readonly unknown[]]>([
  ['all lessons', { scope: 'wholeCourse', targetDate: monday(8).addDays(3) }, 8, [[4, 3, every, '']]],
  [
    'those from week 3 on',
    { scope: 'future', targetDate: monday(3).addDays(3) },
    3,
    [
      [1, 1, `11${'0'.repeat(14)}`, ''],
      [4, 1, `00${'1'.repeat(14)}`, ''],
    ],
  ],
  [
    'the room of all lessons',
    { scope: 'wholeCourse', targetLocation: 'B2' },
    8,
    [
      [1, 1, before6, 'B2'],
      [3, 3, from6, 'B2'],
    ],
  ],
])(
  '%s change, also where they have changed from a later week on before',
  async (_, change, week, expected) => {
    await courses.saveTogether([autumn, math({})]);
    const wednesday = { targetDate: monday(6).addDays(2), targetPeriods: [3, 3] } as const;
    await courses.adjustCourseOccurrence(week6, { ...wednesday, scope: 'future', action: 'reschedule' });
    // The earlier change has split the course, so the lesson must name the rule that holds in its
    // week: the Wednesday one for week 8, the Monday one for week 3.
    const ofWeek = courses.courseById('math')?.meetings.find(({ weekMask }) => weekMask[week - 1] === '1');
    const date = monday(week).addDays((ofWeek?.weekday ?? 1) - 1);
    const lesson = { ...lessonOn(date), meeting: { uuid: ofWeek?.uuid ?? '' } };
    await courses.adjustCourseOccurrence(lesson, { ...change, action: 'reschedule' });
    expect(
      rules().map(({ weekday, startPeriod, weekMask, location }) => [
        weekday,
        startPeriod,
        weekMask,
        location,
      ]),
    ).toEqual(expected);
  },
);

test('a course is switched off, and what is gone cannot be adjusted', async () => {
  await courses.saveTogether([autumn, math({})]);
  await courses.adjustCourseOccurrence(week6, { scope: 'wholeCourse', action: 'cancel' });
  // The weeks stay as they were; switching the course off is enough to cancel all of it.
  expect(courses.courseById('math')).toMatchObject({ enabled: false, meetings: [{ weekMask: every }] });
  await courses.deleteEntity('math');
  expect(await courses.adjustCourseOccurrence(week6, { ...shift, scope: 'occurrence' })).toBeNull();
});

test('the calendar hears of the days on which lessons stood or stand now', async () => {
  await courses.saveTogether([autumn, math({}), spring]);
  // Lies between the two terms, so a lesson can stand on this day only if it was moved there.
  const inHolidays = DateTime.wall(2026, 2, 10);
  let heard = 0;
  days.ofDays(inHolidays, inHolidays).listen(() => heard++);
  // Returns the count since the start of the test, not that of one change. The clock is moved on
  // by a second first, as the day changes run on it.
  const heardAfter = async (change: Promise<unknown>) => {
    await change;
    device.clock.advance(1_000);
    return heard;
  };
  const move = { scope: 'occurrence', action: 'reschedule' } as const;
  expect(await heardAfter(courses.adjustCourseOccurrence(week6, move))).toBe(0);
  expect(await heardAfter(courses.adjustCourseOccurrence(week6, { ...move, targetDate: inHolidays }))).toBe(
    1,
  );
  expect(await heardAfter(courses.saveTimetable(spring))).toBe(1);
  // Deleting the term takes away the lesson that was moved to this day, so the day is reported
  // although no rule places a lesson there.
  expect(await heardAfter(courses.deleteEntity('autumn'))).toBe(2);
});

test('lessons that have been keep their times when a term gets others', async () => {
  // Starts from the stored term and not from the constant, since the stored one also carries the
  // times that held earlier.
  const withFirst = (start: string) =>
    (courses.timetableById('autumn') ?? autumn).copyWith({
      periods: defaultPeriods.map(period => (period.index === 1 ? period.copyWith({ start }) : period)),
    });
  await courses.saveTimetable(autumn);
  await courses.saveTimetable(withFirst('07:50'));
  const startOn = (day: number) =>
    courses.timetableById('autumn')?.periods[0]?.timesOn(DateTime.wall(2025, 10, day)).start;
  // While the term is being set up, new times are those of all its weeks.
  expect(startOn(1)).toBe('07:50');
  // Ten days later it is 20 October, and new times no longer reach back to weeks that have been.
  device.clock.advance(10 * 86_400_000);
  // A new timetable often brings other lessons as well.
  await courses.saveCourse(new Course({ uuid: 'chess', timetableUuid: 'autumn', name: '围棋' }));
  await courses.saveTimetable(withFirst('07:50').copyWith({ name: '秋季' }));
  await courses.saveTimetable(withFirst('08:10'));
  await courses.saveTimetable(withFirst('08:20'));
  await restart();
  // 19 October, the day before the change, keeps 07:50. 08:10 appears on none of these days, as
  // 08:20 replaced it on the same day.
  expect([10, 19, 22, 27].map(startOn)).toEqual(['07:50', '07:50', '08:20', '08:20']);
});
