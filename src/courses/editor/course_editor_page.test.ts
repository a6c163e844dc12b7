/*
 * Tests the state behind the course form against started services on a test device. Before each
 * test two terms and one course are saved; a test then opens a form, changes its fields, saves,
 * and reads the result back from the course manager. Several tests change the stored course or
 * term while a form is open, or leave a form unsaved and open another, because the form has to
 * bring its own changes together with what was stored meanwhile.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { goOn } from '../../form_parts/drafts/fixtures/go_on.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { LessonAdjustment } from '../data/adjust_lesson.ts';
import { Course, CourseMeeting } from '../data/course.ts';
import { type CourseManager, courseManagerKey } from '../data/course_manager.ts';
import { defaultPeriods, Timetable } from '../data/timetable.ts';
import { buildWeekMask } from '../data/week_mask.ts';
import { termLessonsKey } from '../lessons_of_days/term_lessons.ts';
import { CourseEditorState } from './course_editor_page.ts';

/**
 * Begins on a Monday and ends on 11 October, so day offsets from its start that divide by 7 are
 * Mondays.
 */
const autumn = new Timetable({
  ...{ uuid: 'autumn', name: '秋季', termStart: DateTime.wall(2026, 8, 31), totalWeeks: 6 },
});
/**
 * Two weeks longer than the autumn term and with four periods instead of ten, so a change to it
 * must both lengthen masks and pull periods back.
 */
const spring = autumn.copyWith({
  ...{ uuid: 'spring', name: '春季', totalWeeks: 8, periods: defaultPeriods.slice(0, 4) },
});
/**
 * Weekdays and reminders out of order, a short colour and a course that is switched off: a form
 * that tidied any of these on saving would fail the first test. Friday has weeks of its own and so
 * becomes a second slot.
 */
const maths = new Course({
  ...{ uuid: 'maths', timetableUuid: 'autumn', name: '数学', teacher: '王老师', colorArgb: '#abc' },
  ...{ remindersMinutesBefore: [30, 0], enabled: false },
  meetings: [3, 1, 5].map(
    weekday =>
      new CourseMeeting({
        ...{ uuid: `day${weekday}`, weekday, startPeriod: 3, endPeriod: 4 },
        ...{ weekMask: weekday === 5 ? '100000' : '111111' },
      }),
  ),
});

let device: TestDevice;
let services: Services;
let courses: CourseManager;

// Each test gets a device and services of its own, so nothing that is saved or left unsaved
// carries over. The clock stands on Wednesday of week 2.
beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: DateTime.wall(2026, 9, 9, 9) });
  services = await startServices(device);
  courses = services.get(courseManagerKey);
  await courses.saveTogether([autumn, spring, maths]);
});
afterEach(() => device.dispose());

/**
 * Reads the course anew at each call, so it gives what is stored at that moment and not what a
 * form was opened with.
 */
const storedMaths = () => courses.courseById('maths') ?? expect.fail();
const editMaths = () => new CourseEditorState(services, { term: autumn, course: storedMaths() });
const message = () => services.get(toastCenterKey).toast.value?.text;

test('a course that is opened and saved stays as it is, and one that is changed in one thing stays so else', async () => {
  const before = storedMaths().toJson();
  expect(await editMaths().save()).toBe(true);
  expect(storedMaths().toJson()).toEqual(before);

  const form = editMaths();
  const [slot] = form.fields.slots;
  const id = slot?.id ?? '';
  // Wednesday is taken away and then chosen again. It must come back as the meeting "day3", with
  // its old id, while Tuesday becomes a new meeting.
  form.changeSlot(id, { weekdays: [1] });
  form.changeSlot(id, { weekdays: [1, 2, 3], location: ' A101 ' });
  form.change({ enabled: true });
  // While the form is open, the stored course gets another teacher, notes and other periods on
  // Friday. The form has touched neither the teacher nor Friday, so both must survive its save.
  const friday = { startPeriod: 1, endPeriod: 2, namedPeriods: [] };
  const meetings = storedMaths().meetings.map(one => (one.uuid === 'day5' ? one.copyWith(friday) : one));
  await courses.saveCourse(storedMaths().copyWith({ teacher: '李老师', notes: '带尺子', meetings }));
  // Notes were changed on both sides, so neither text may be lost: the stored line comes first,
  // then the one from the form.
  form.change({ notes: '闭卷' });
  await form.save();
  const { meetings: saved, ...others } = storedMaths().toJson();
  const changes = { teacher: '李老师', notes: '带尺子\n闭卷', enabled: true };
  expect(others).toEqual({ ...before, ...changes, meetings: undefined });
  // The id of the new Tuesday meeting cannot be known beforehand, so it is taken from the result.
  const newId = storedMaths().meetings[1]?.uuid;
  expect(saved).toMatchObject([
    { uuid: 'day1', weekday: 1, start_period: 3, end_period: 4, location: 'A101' },
    { uuid: newId, weekday: 2, start_period: 3, end_period: 4, location: 'A101' },
    { uuid: 'day3', weekday: 3, start_period: 3, end_period: 4, location: 'A101' },
    { uuid: 'day5', weekday: 5, start_period: 1, end_period: 2, location: '' },
  ]);
});

test('the period that was chosen is meant, whatever number it has by the time the form is saved', async () => {
  const form = editMaths();
  form.changeSlot(form.fields.slots[0]?.id ?? '', { startPeriod: 5, endPeriod: 5 });
  // The first period of the day is dropped and the others move up by one, which the map tells the
  // manager as 2 to 1, 3 to 2 and so on. The chosen period 5 must then be saved as 4, and the
  // untouched Friday goes from 3 to 2.
  const periods = autumn.periods.slice(1).map(period => period.copyWith({ index: period.index - 1 }));
  const movedPeriods = new Map(autumn.periods.slice(1).map(({ index }) => [index, index - 1]));
  await courses.saveTimetable(autumn.copyWith({ periods }), { movedPeriods });
  await form.save();
  const periodOf = (day: string) => storedMaths().meetings.find(({ uuid }) => uuid === day)?.startPeriod;
  expect([periodOf('day1'), periodOf('day3'), periodOf('day5')]).toEqual([4, 4, 2]);
});

test('a new course begins where the user has pressed, and unlike the others', async () => {
  // There are ten periods, so 99 becomes 10. The first save fails because the course has no name
  // yet.
  const form = new CourseEditorState(services, { term: autumn, weekday: 7, startPeriod: 99 });
  expect(await form.save()).toBe(false);
  form.change({ name: ' 书法 ', remindersMinutesBefore: [] });
  form.addSlot();
  // Three saves at once, as from repeated presses, must store one course: the first does the work
  // and the others give false. Together with maths that makes two courses in the term.
  expect(await Promise.all([form.save(), form.save(), form.save()])).toEqual([true, false, false]);
  expect(courses.coursesOfTimetable('autumn')).toHaveLength(2);
  expect(form.savedCourse).toMatchObject({
    ...{ name: '书法', enabled: true, skipHolidays: true, remindersMinutesBefore: [] },
    meetings: [
      { weekday: 7, startPeriod: 10, endPeriod: 10, weekMask: '111111' },
      { weekday: 1, startPeriod: 10, endPeriod: 10 },
    ],
  });
  // 书法鉴赏 is another course, also while only 书法 is typed of it.
  const next = new CourseEditorState(services, { term: autumn });
  // The colour must not follow the typed name, even while that name equals the one of a stored
  // course.
  const { color } = next.fields;
  for (const name of ['书法', '书法鉴赏']) next.change({ name });
  expect(next.fields.color).toBe(color);
  expect(color).not.toBe(form.fields.color);
});

test('the next slot is on the next day, as long and in the same weeks as the last one', () => {
  const form = new CourseEditorState(services, { term: autumn, weekday: 2, startPeriod: 3 });
  const first = { weekdays: [2, 4], endPeriod: 4, weekMask: '010101', location: 'A101' };
  // The last day of the slot is Thursday, so the new one gets Friday. The room is not taken along.
  form.changeSlot(form.fields.slots[0]?.id ?? '', first);
  form.addSlot();
  expect(form.fields.slots[1]).toMatchObject({
    ...{ weekdays: [5], startPeriod: 3, endPeriod: 4, weekMask: '010101', location: '' },
  });
});

test('a lesson that was cancelled is seen among the weeks of its slot, and held again once that is saved', async () => {
  // Adding 6 and the weekday gives a day in week 2: 7 September for Monday, 9 for Wednesday and 11
  // for Friday.
  const lessonOf = (weekday: number) => {
    const day = autumn.termStart.addDays(6 + weekday);
    return { course: maths, meeting: { uuid: `day${weekday}` }, ruleDate: day, date: day };
  };
  for (const weekday of [1, 3, 5]) {
    await courses.adjustCourseOccurrence(lessonOf(weekday), { scope: 'occurrence', action: 'cancel' });
  }
  const cancelled = (form: CourseEditorState) =>
    form.fields.slots.map(slot =>
      form.cancelledLessonsOf(slot).map(({ originalDate }) => originalDate.formatDateKey()),
    );
  const form = editMaths();
  // On Fridays it is held in the first week only.
  expect(cancelled(form)).toEqual([['2026-09-07', '2026-09-09'], []]);
  const [slot = expect.fail()] = form.fields.slots;
  // Holding a lesson again changes only the form at first. The manager still has all three
  // exceptions until the form is saved.
  form.holdAgain(form.cancelledLessonsOf(slot)[0] ?? expect.fail());
  expect([cancelled(form)[0], courses.exceptionsOfTimetable('autumn').length]).toEqual([['2026-09-09'], 3]);
  await form.save();
  expect(cancelled(editMaths())).toEqual([['2026-09-09'], []]);
});

// Each case gives a way to change the Monday lesson and the day on which its cancelled lesson of
// week 2 must then be seen.
test.each<[string, (form: CourseEditorState, id: string) => void, string]>([
  ['on another day', (form, id) => form.changeSlot(id, { weekdays: [2, 3] }), '2026-09-08'],
  [
    'in a slot of its own',
    (form, id) => {
      form.changeSlot(id, { weekdays: [3] });
      form.addSlot();
      // The weeks have to be given, because a new slot takes those of the last one, here Friday's,
      // which is held in week 1 only.
      form.changeSlot(form.fields.slots.at(-1)?.id ?? '', { weekdays: [1], weekMask: '111111' });
    },
    '2026-09-07',
  ],
])('what was said of a lesson stays with its week when the course is held %s', async (_, change, day) => {
  const adjust = (week: number, adjustment: Omit<LessonAdjustment, 'scope'>) => {
    const date = autumn.termStart.addDays(7 * (week - 1));
    const lesson = { course: maths, meeting: { uuid: 'day1' }, ruleDate: date, date };
    return courses.adjustCourseOccurrence(lesson, { ...adjustment, scope: 'occurrence' });
  };
  // Switched on and held on holidays too, so that the days listed at the end depend on the
  // adjustments alone.
  await courses.saveCourse(maths.copyWith({ enabled: true, skipHolidays: false }));
  await adjust(2, { action: 'cancel' });
  // Week 3 is moved to day 20, the Sunday of that week. This target stays the same wherever the
  // rule puts the lesson.
  await adjust(3, { action: 'reschedule', targetDate: autumn.termStart.addDays(20) });
  const form = editMaths();
  change(form, form.fields.slots[0]?.id ?? '');
  const seen = form.fields.slots.flatMap(slot => form.cancelledLessonsOf(slot));
  expect(seen.map(({ originalDate }) => originalDate.formatDateKey())).toEqual([day]);
  // The form is left, and gone on with later.
  const again = goOn(editMaths());
  await again.save();
  const shown = services
    .get(termLessonsKey)
    .timetableForDay(autumn.termStart, autumn.termEnd, 'autumn')
    .filter(({ meeting }) => meeting.uuid === 'day1')
    .map(({ date }) => date.daysSince(autumn.termStart));
  const first = day === '2026-09-08' ? 1 : 0;
  // Week 2 is missing because it is cancelled, and week 3 stands on day 20. With Tuesday in place
  // of Monday the days are 1, 20, 22, 29 and 36.
  expect(shown).toEqual([first, 20, 21 + first, 28 + first, 35 + first]);
});

test('reminders that the form does not usually offer can be taken away singly', async () => {
  await courses.saveCourse(storedMaths().copyWith({ remindersMinutesBefore: [20] }));
  const form = editMaths();
  form.change({ remindersMinutesBefore: [] });
  // The 20 that the course was opened with stays among the offers after it is taken away, so it
  // can be chosen again.
  expect(form.offeredReminders).toEqual([0, 5, 10, 15, 20, 30, 60]);
});

test('in another term it is held in all its weeks, and no later than its last period', async () => {
  const form = new CourseEditorState(services, { term: autumn, startPeriod: 9 });
  // With the slot that the form begins with, this makes three kinds of masks. In eight weeks,
  // every week and odd weeks go on to the end, while the single week 4 only gets zeros after it.
  for (const weekMask of [buildWeekMask(6, 'odd'), '000100']) {
    form.addSlot();
    form.changeSlot(form.fields.slots.at(-1)?.id ?? '', { weekMask });
  }
  form.change({ name: '书法' });
  form.chooseTerm(spring);
  await form.save();
  const [{ meetings } = expect.fail()] = courses.coursesOfTimetable('spring');
  expect(meetings.map(({ weekMask }) => weekMask)).toEqual(['11111111', '10101010', '00010000']);
  expect(meetings.map(({ endPeriod }) => endPeriod)).toEqual([4, 4, 4]);
});

test('what is missing is said', async () => {
  const form = editMaths();
  const { slots } = form.fields;
  form.change({ name: ' ' });
  // The save has to come first in the list: the elements are evaluated in order, and the name is
  // marked as missing by the time the save has ended.
  expect([await form.save(), form.isNameMissing]).toEqual([false, true]);
  form.change({ name: '数学', slots: [] });
  expect([await form.save(), form.isNameMissing, message()]).toEqual([
    false,
    false,
    '请至少添加一个上课时间',
  ]);
  form.change({ slots: slots.map(slot => ({ ...slot, weekMask: '000000' })) });
  await form.save();
  expect(message()).toBe('每个上课时段至少需要选择一个周次');
  // The form has two slots here, so the loop asks for 31 more. The last would be the 33rd and is
  // refused with a message.
  for (let count = slots.length; count < 33; count++) form.addSlot();
  expect([form.fields.slots.length, message()]).toEqual([32, '一门课程最多支持 32 个上课时段']);
});

test('a course is stored with its term, when both were deleted meanwhile', async () => {
  const form = editMaths();
  form.change({ name: '高数' });
  await courses.deleteEntity('autumn');
  const heard: unknown[] = [];
  // Each refused save warns of one thing that is gone, first the term, then the course. The next
  // save goes past that warning, so the third one stores both.
  while (!(await form.save())) heard.push(message());
  expect(heard).toEqual(['这个学期已被删除，再次保存会重新创建', '这门课程已被删除，再次保存会重新创建']);
  expect(courses.timetableById('autumn')?.name).toBe('秋季');
  expect(courses.coursesOfTimetable('autumn')).toMatchObject([{ name: '高数', teacher: '王老师' }]);
});

test('what was not saved is offered, also in another term', () => {
  const form = new CourseEditorState(services, { term: autumn });
  form.change({ name: '书法' });
  form.addSlot();
  const again = new CourseEditorState(services, { term: spring });
  // A new form stays empty and merely offers what was left, until the user goes on with it.
  expect([again.fields.name, again.left?.offered]).toEqual(['', '书法']);
  expect(goOn(again).fields.name).toBe('书法');
  // Only one slot with the eight weeks of the spring term: the two slots that were left belong to
  // the autumn term and are not taken over.
  expect(again.fields.slots.map(slot => slot.weekMask)).toEqual(['11111111']);
});

test('days and periods that were chosen but not saved are chosen anew once they mean other hours', async () => {
  const form = editMaths();
  form.change({ notes: '带尺子' });
  form.changeSlot(form.fields.slots[0]?.id ?? '', { weekdays: [2] });
  expect(goOn(editMaths()).fields.slots[0]?.weekdays).toEqual([2]);
  // The lesson on Fridays was moved meanwhile.
  const moved = storedMaths().meetings.map(one => (one.uuid === 'day5' ? one.copyWith({ weekday: 4 }) : one));
  await courses.saveCourse(storedMaths().copyWith({ meetings: moved }));
  // Tuesday was chosen in the form and is kept, while the slot that was not touched follows the
  // stored course to Thursday.
  expect(goOn(editMaths()).fields.slots.map(({ weekdays }) => weekdays)).toEqual([[2], [4]]);

  const periods = defaultPeriods.slice(1).map((period, at) => period.copyWith({ index: at + 1 }));
  const movedPeriods = new Map(periods.map(({ index }) => [index + 1, index]));
  await courses.saveTimetable(autumn.copyWith({ periods }), { movedPeriods });
  // The term is read from the manager, because the constant still has the ten periods from before.
  const again = new CourseEditorState(services, {
    term: courses.timetableById('autumn') ?? expect.fail(),
    course: storedMaths(),
  });
  goOn(again);
  expect(again.fields.notes).toBe('带尺子');
  // The choice of Tuesday is dropped, and the stored days return with their periods moved from 3
  // and 4 to 2 and 3. The notes depend on no period and stay.
  expect(again.fields.slots[0]).toMatchObject({ weekdays: [1, 3], startPeriod: 2, endPeriod: 3 });
});
