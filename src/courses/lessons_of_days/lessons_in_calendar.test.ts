/*
 * Runs the started services on a test device and checks what the user gets from lessons: entries
 * in the calendar, opened details and rung reminders. Before each test the clock is set to 9:00 on
 * a Wednesday and two terms with one course each are saved, the first running now and the second
 * from September. Tests then change courses through the manager and look at the results elsewhere.
 * Reminders need two steps in order: the plan is rebuilt after the change, and only then is the
 * clock moved on for them to ring.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { statutoryDayTableKey } from '../../calendar_core/days/statutory_day_table.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { openItemByIdKey } from '../../events/range/item_opener.ts';
import { notificationManagerKey } from '../../reminders/plan/notification_manager.ts';
import { backgroundRingingKey } from '../../reminders/settings/background_ringing.ts';
import { dayChangesKey } from '../../storage/day_changes.ts';
import { Course, CourseMeeting } from '../data/course.ts';
import { type CourseManager, courseManagerKey } from '../data/course_manager.ts';
import { noReminders, Timetable } from '../data/timetable.ts';
import { buildWeekMask } from '../data/week_mask.ts';
import { lessonDetailsKey } from '../lessons/lesson_details.ts';

/**
 * These are made anew before each test, so no course, notice or opened key passes from one test to
 * the next.
 */
let device: TestDevice;
let services: Services;
let courses: CourseManager;
let opened: string[];

/** A Wednesday; the lessons are on Wednesdays, from 10:00. */
const today = DateTime.wall(2025, 6, 18);
/**
 * The term begins on the Monday of the same week, so today is in its first week and has a lesson
 * an hour from now.
 */
const term = new Timetable({
  uuid: 'child1',
  name: '大宝',
  termStart: DateTime.wall(2025, 6, 16),
  timezone: 'system',
});
/**
 * This term lies well after the days most tests look at. It also shows that a later term alone
 * does not put the name of the term into the titles that ring.
 */
const next = new Timetable({
  uuid: 'next',
  name: '秋季',
  termStart: DateTime.wall(2025, 9, 1),
  timezone: 'system',
});

/**
 * The name also serves as the uuid of the course. A second course of the same name must therefore
 * be given another uuid, or it would replace the first.
 */
function courseOf({ uuid: timetableUuid }: Timetable, name: string): Course {
  const times = { weekday: 3, startPeriod: 3, endPeriod: 4, weekMask: buildWeekMask(20, 'every') };
  const meetings = [new CourseMeeting({ uuid: 'rule', ...times })];
  return new Course({ uuid: name, timetableUuid, name, teacher: '林老师', meetings });
}

/**
 * Names one lesson by its course, its meeting and the day its rule puts it on. That day stays the
 * handle even after the lesson has been moved.
 */
const lessonOn = (ruleDate: DateTime, date = ruleDate) => ({
  ...{ course: { uuid: 'maths' }, meeting: { uuid: 'rule' } },
  ...{ ruleDate, date },
});

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  opened = [];
  device = await createTestDevice({ now: today.with({ hour: 9 }) });
  services = await startServices(device);
  // Stands in for the page of details and notes the keys it is asked to open. It is provided after
  // the start, which works because the details are looked up at the moment of opening.
  services.provide(lessonDetailsKey, { open: key => void opened.push(key) });
  courses = services.get(courseManagerKey);
  await courses.saveTogether([term, next, courseOf(term, 'maths'), courseOf(next, 'later')]);
});
afterEach(() => device.dispose());

test('a lesson keeps its id wherever it is moved, and the others stay the same objects', async () => {
  // Days 0, 7 and 14 fall within the 15 days, so there are three lessons: 18 June, 25 June and 2
  // July.
  const entries = () => services.get(agendaItemsKey).viewEntriesOfRange(today, today.addDays(15));
  const [first, second, third] = entries();
  const { id = '' } = second ?? {};
  expect(id).toBe('course_occurrence:maths:rule:2025-06-25');

  // The second lesson goes from 25 to 27 June, which keeps it between the other two, so the order
  // of the entries does not change.
  const change = { targetDate: today.addDays(9), reason: '运动会' };
  await courses.adjustCourseOccurrence(lessonOn(today.addDays(7)), {
    ...{ scope: 'occurrence', action: 'reschedule' },
    ...change,
  });
  const [sameFirst, moved, sameThird] = entries();
  // Compared by identity on purpose: toEqual on the entries themselves would also pass for equal
  // copies.
  expect([sameFirst === first, sameThird === third]).toEqual([true, true]);
  expect(moved).toMatchObject({
    ...{ id, description: '林老师 · 已调课 · 运动会' },
    start: today.addDays(9).with({ hour: 10 }),
    end: today.addDays(9).with({ hour: 11, minute: 35 }),
  });
  // The id still contains 25 June, although the lesson is now held on the 27th, and it must still
  // lead to the details.
  await services.get(openItemByIdKey)(id);
  await courses.adjustCourseOccurrence(lessonOn(today.addDays(7)), { scope: 'occurrence', action: 'cancel' });
  // The same id is opened again after the cancellation. The list below holds one key, so this
  // second call opened nothing.
  await services.get(openItemByIdKey)(id);
  expect(opened).toEqual(['maths:rule:2025-06-25']);
  expect(entries()).toEqual([first, third]);
});

test('a term that is not to show in the calendar does not', async () => {
  await courses.saveTimetable(term.copyWith({ showInCalendar: false }));
  expect(services.get(agendaItemsKey).viewEntriesOfRange(today, today.addDays(30))).toEqual([]);
});

test('a page that hears of a new day off finds no lesson on it', async () => {
  const entries = () => services.get(agendaItemsKey).viewEntriesOfRange(today, today);
  expect(entries()).toHaveLength(1);
  const seen: number[] = [];
  // The listener reads the entries while it is being told of the change. If lessons were worked
  // out anew only after the listeners had run, it would still see the old lesson and note 1.
  const days = services.get(dayChangesKey).ofDays(today, today);
  days.listen(() => seen.push(entries().length));
  services.get(statutoryDayTableKey).apply({ version: '9999', data: [{ date: '20250618', state: '休' }] });
  expect(seen).toEqual([0]);
});

/**
 * Changes today's lesson alone. Left out, keepReminders stays undefined, which is not the same as
 * false: the lesson still rings.
 */
const adjust = (action: 'cancel' | 'override', keepReminders?: boolean) =>
  courses.adjustCourseOccurrence(lessonOn(today), { scope: 'occurrence', action, keepReminders });

// Each case gives the titles expected to ring, sorted, and the change made before the plan is
// built. A title carries the name of the term where the case has another child's term with lessons
// beside it.
test.each<readonly [why: string, rung: readonly string[], change: () => Promise<unknown>]>([
  [
    'the user looks at another term that lasts',
    ['art·二宝', 'maths·大宝'],
    async () => {
      const other = term.copyWith({ uuid: 'child2', name: '二宝' });
      await courses.saveTogether([other, courseOf(other, 'art')]);
      await courses.selectTimetable('child2');
    },
  ],
  [
    'the term of another child begins some days later',
    ['maths·大宝'],
    async () => {
      // The other child's first lesson is on 25 June, too late to ring in this test, yet today's
      // lesson is already called by its term.
      const other = term.copyWith({ uuid: 'child2', name: '二宝', termStart: today.addDays(5) });
      await courses.saveTogether([other, courseOf(other, 'art')]);
    },
  ],
  [
    'another child has the same lessons at the same hours',
    ['maths·二宝', 'maths·大宝'],
    async () => {
      // Only the name of the term tells these lessons apart, as title, teacher and hours are
      // equal. Both must ring.
      const other = term.copyWith({ uuid: 'child2', name: '二宝' });
      await courses.saveTogether([other, courseOf(other, 'maths').copyWith({ uuid: 'same' })]);
    },
  ],
  [
    'its term was also imported as a new one',
    ['maths'],
    async () => {
      // The name differs from the first term's only by the mark of an import, so the two count as
      // one term and the lesson rings once.
      const copy = term.copyWith({ uuid: 'copy', name: '大宝（导入）' });
      await courses.saveTogether([copy, courseOf(copy, 'maths').copyWith({ uuid: 'copied' })]);
    },
  ],
  [
    'a term without courses runs beside its own',
    ['maths'],
    () => courses.saveTimetable(term.copyWith({ uuid: 'empty', name: '二宝' })),
  ],
  [
    'its reminder was over when it was written down',
    ['maths'],
    async () => {
      // At 9:00 a reminder 90 minutes before 10:00 is already past. With these 10 minutes and the
      // 50 below the clock reaches 10:00, where the late reminder rings.
      await courses.saveCourse(courseOf(term, 'maths').copyWith({ remindersMinutesBefore: [90] }));
      device.clock.advance(10 * 60_000);
    },
  ],
  [
    'the cloud, which counts seconds, has heard of that',
    ['maths'],
    async () => {
      await courses.saveCourse(courseOf(term, 'maths').copyWith({ remindersMinutesBefore: [90] }));
      await courses.change(edit => {
        const saved = edit.findCourse('maths') ?? expect.fail();
        // The time of change is now in seconds. It must be understood as the same moment as in the
        // case before, or the late reminder would be lost.
        edit.take('maths', saved.copyWith({ updatedAtMs: saved.updatedAtMs / 1000 }));
      });
      device.clock.advance(10 * 60_000);
    },
  ],
  ['it is held elsewhere', ['maths'], () => adjust('override')],
  ['it is not to remind', [], () => adjust('override', false)],
  ['it is cancelled', [], () => adjust('cancel')],
  [
    'its course is switched off',
    [],
    () => courses.saveCourse(courseOf(term, 'maths').copyWith({ enabled: false })),
  ],
  ['its term is deleted', [], () => courses.deleteEntity('child1')],
  [
    'its term is silent',
    [],
    () => courses.saveTimetable(term.copyWith({ reminderMinutesBefore: noReminders })),
  ],
  [
    'the calendar of lessons is hidden',
    [],
    async () => {
      const calendars = services.get(calendarAccountManagerKey);
      const calendar = calendars.findCalendarCategory('default_category_course') ?? expect.fail();
      await calendars.updateCategoriesAndSync([calendar], current => current.copyWith({ isEnabled: false }));
    },
  ],
])('which lessons ring when %s', async (_, rung, change) => {
  await change();
  await services.get(notificationManagerKey).rebuildLocalReminders();
  // This takes the clock to 9:50, or to 10:00 in the cases that have moved it by 10 minutes
  // themselves.
  device.clock.advance(50 * 60_000);
  expect(device.ringer.rung.map(({ reminder }) => reminder.title).sort()).toEqual(rung);
});

test('a lesson that was moved rings again, and its old notice is gone', async () => {
  const notifications = services.get(notificationManagerKey);
  await notifications.rebuildLocalReminders();
  // At 9:45 the reminder for 10:00 has rung and its notice is open.
  device.clock.advance(45 * 60_000);
  expect(notifications.sessions.value).toHaveLength(1);
  await courses.adjustCourseOccurrence(lessonOn(today), {
    ...{ scope: 'occurrence', action: 'reschedule', targetPeriods: [5, 6] },
  });
  // The rebuild drops the notice, as the id of the old reminder belongs to a start the lesson no
  // longer has.
  await notifications.rebuildLocalReminders();
  expect(notifications.sessions.value).toEqual([]);
  device.clock.advance(4 * 3_600_000);
  // The count includes the first ringing, so the moved lesson has rung once by 13:45.
  expect(device.ringer.rung).toHaveLength(2);
  // The user is asked whether they may ring without a window.
  await vi.waitFor(() => expect(services.get(backgroundRingingKey).isAsking.value).toBe(true));
});

test('a term also rings before its first day, whichever the user looks at', async () => {
  await courses.saveTimetable(next.copyWith({ reminderMinutesBefore: 4 * 24 * 60 }));
  await courses.selectTimetable('child1');
  await services.get(notificationManagerKey).rebuildLocalReminders();
  const plan = await device.reminders.readPlan();
  const { time } = plan?.reminders.find(({ title }) => title.startsWith('later')) ?? expect.fail();
  // The first lesson is on Wednesday 3 September, and 5760 minutes are 4 days. That leads to 30
  // August, two days before the term begins.
  expect(DateTime.fromInstant(time).toDeviceTime().date).toEqual(DateTime.wall(2025, 8, 30));
});
