/*
 * Tests the term editor against started services and a real course manager on a test device, so
 * that a save is checked by what the manager then holds and by the lessons that result. Before
 * each test a term of four periods is stored with one course whose lessons lie on different
 * periods. A test usually opens an editor on it, changes or removes periods, saves, and reads the
 * stored term, the lesson times or the toast. Dialogs are answered by mocks.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { ClockTime } from '../../base/time/clock_time.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { Course, CourseMeeting } from '../data/course.ts';
import { type CourseManager, courseManagerKey } from '../data/course_manager.ts';
import { PeriodTime, Timetable } from '../data/timetable.ts';
import { weekPatternOf } from '../data/week_mask.ts';
import { lessonTimeText } from '../lessons/lesson_texts.ts';
import { termLessonsKey } from '../lessons_of_days/term_lessons.ts';
import type { TermEditorOptions } from './open_term_editor.ts';
import { TermEditor } from './term_editor.ts';

let device: TestDevice;
let services: Services;
let courses: CourseManager;

const monday = DateTime.wall(2026, 9, 7);
/**
 * The names run one behind the numbers: 早读 is period 1 and 第1节 is period 2. Lessons refer to the
 * numbers.
 */
const autumn = new Timetable({
  ...{ uuid: 'autumn', name: '秋季', termStart: monday, totalWeeks: 4 },
  periods: [
    ['早读', '07:30', '08:00'],
    ['第1节', '08:10', '08:55'],
    ['第2节', '09:05', '09:50'],
    ['第3节', '10:15', '11:00'],
  ].map(([name, start, end], at) => new PeriodTime({ index: at + 1, name, start, end })),
});
/**
 * One lesson a day from Monday to Thursday. Wednesday's spans periods 2 and 3, so it can lose one
 * half and still take place.
 */
const maths = new Course({
  ...{ uuid: 'maths', timetableUuid: 'autumn', name: '数学', skipHolidays: false },
  meetings: [
    [1, 1],
    [2, 2],
    [2, 3],
    [4, 4],
  ].map(
    ([startPeriod, endPeriod], at) =>
      new CourseMeeting({
        ...{ uuid: `rule${at}`, weekday: at + 1, startPeriod, endPeriod, weekMask: '1111' },
      }),
  ),
});

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  // It is Tuesday of the term's first week.
  device = await createTestDevice({ now: monday.addDays(1) });
  services = await startServices(device);
  courses = services.get(courseManagerKey);
  await courses.saveTogether([autumn, maths]);
});
afterEach(() => device.dispose());

const message = () => services.get(toastCenterKey).toast.value?.text;
const storedTerm = () => courses.timetableById('autumn') ?? expect.fail();
/**
 * The options come last, so a test can put another term in place of the stored one.
 */
const edit = (options: TermEditorOptions = {}) =>
  new TermEditor(services, { term: courses.timetableById('autumn') ?? undefined, ...options });
const periodOf = (editor: TermEditor, name: string) =>
  editor.fields.periods.find(period => period.name === name) ?? expect.fail(name);
const periodsIn = (editor: TermEditor) =>
  editor.fields.periods.map(({ name, start, end }) => `${name} ${start}-${end}`);
/**
 * Looks up each period by name just before removing it, so numbers that shifted with an earlier
 * removal don't matter.
 */
const remove = (editor: TermEditor, ...names: string[]) => {
  for (const name of names) editor.removePeriod(periodOf(editor, name));
};

/**
 * The times from Monday to Friday. Friday's is the lesson that the test moves there.
 */
const unchanged = ['07:30—08:00', '08:10—08:55', '08:10—09:50', '10:15—11:00', '10:15—11:00'];

// Each case has a change to the periods and the lesson times expected after saving. Lessons follow
// their periods rather than the numbers, and a lesson whose periods are all gone moves to one that
// is left.
test.each<[string, (editor: TermEditor) => void, readonly string[]]>([
  ['renamed', editor => editor.renamePeriod(periodOf(editor, '早读'), '晨读'), unchanged],
  ['inserted', editor => editor.insertPeriodAfter(periodOf(editor, '第2节')), unchanged],
  ['added', editor => editor.addPeriod(), unchanged],
  ['the first deleted', editor => remove(editor, '早读'), ['08:10—08:55', ...unchanged.slice(1)]],
  ['half of a double lesson deleted', editor => remove(editor, '第2节'), unchanged.with(2, '08:10—08:55')],
  [
    'the last deleted, and another one added',
    editor => {
      remove(editor, '第3节');
      // The new period takes the number 4 of the removed one. The lessons of 第3节 must go to 第2节
      // all the same, and not to the newcomer.
      editor.addPeriod();
    },
    [...unchanged.slice(0, 3), '09:05—09:50', '09:05—09:50'],
  ],
  [
    'all but one deleted',
    editor => remove(editor, '早读', '第1节', '第3节'),
    unchanged.map(() => '09:05—09:50'),
  ],
])('lessons when periods are changed: %s', async (_, change, expected) => {
  const lessons = () => services.get(termLessonsKey).lessonsBetween(storedTerm(), monday, monday.addDays(6));
  // This is the Monday lesson of the second week, named for the day to which it is moved. As an
  // adjustment it carries period numbers of its own, which have to be renumbered like those of the
  // course.
  const [friday = expect.fail()] = services
    .get(termLessonsKey)
    .lessonsBetween(storedTerm(), monday.addDays(7), monday.addDays(7));
  await courses.adjustCourseOccurrence(friday, {
    ...{ scope: 'occurrence', action: 'reschedule' },
    ...{ targetDate: monday.addDays(4), targetPeriods: [4, 4] },
  });
  // Makes sure that the moved lesson is there before the editor changes anything.
  expect(lessons().map(lessonTimeText)).toEqual(unchanged);

  const editor = edit();
  change(editor);
  expect(await editor.save()).toBe(true);
  expect(lessons().map(lessonTimeText)).toEqual(expected);
});

test('whoever deletes a period reads where its lessons go', () => {
  const editor = edit();
  // Wednesday's double lesson still has 第1节, so no lesson has to move and no message appears.
  remove(editor, '第2节');
  expect(message()).toBeUndefined();
  // Now the lessons of Tuesday and Wednesday have no period left, and the message names the one
  // that takes them.
  remove(editor, '第1节');
  expect(message()).toBe('保存后，「数学」改在「早读」上');
});

test('periods keep their times while these are switched off, and new ones find theirs', async () => {
  const editor = edit();
  editor.setPeriodTimesEnabled(false);
  remove(editor, '第1节');
  editor.insertPeriodAfter(periodOf(editor, '第2节'));
  editor.addPeriod();
  // The break from 09:50 to 10:15 has 25 minutes. With 5 kept free on both sides, the inserted
  // period gets 09:55 to 10:10. The added one begins right at 11:00, where the last one ends.
  editor.setPeriodTimesEnabled(true);
  expect(periodsIn(editor)).toEqual([
    '早读 07:30-08:00',
    '第2节 09:05-09:50',
    '新节次 09:55-10:10',
    '第3节 10:15-11:00',
    '第4节 11:00-11:45',
  ]);

  // Saving with the switch off drops the times from the store. A new editor can't bring them back
  // and gives the usual times by place, so the third period gets 10:00 to 10:45.
  editor.setPeriodTimesEnabled(false);
  await editor.save();
  expect(storedTerm().periods.some(({ hasTimes }) => hasTimes)).toBe(false);
  const untimed = edit();
  untimed.setPeriodTimesEnabled(true);
  expect(periodsIn(untimed)[2]).toBe('新节次 10:00-10:45');
});

test('periods without times stay so until the user gives them some, one by one', async () => {
  const periods = [
    ['早读', '07:20', '07:50'],
    ['晨会', '', ''],
    ['第1节', '08:00', '08:45'],
    ['大课间', '', ''],
    ['第2节', '09:10', '09:55'],
  ].map(([name, start, end], at) => new PeriodTime({ index: at + 1, name, start, end }));
  await courses.saveTimetable(autumn.copyWith({ periods }));
  const editor = edit();
  // Its neighbour 晨会 has no times, so the inserted period gets none either.
  editor.insertPeriodAfter(periodOf(editor, '早读'));
  // From 08:45 to 09:10 there are 25 minutes, of which 5 stay free at each end: 08:50 to 09:05.
  editor.givePeriodTimes(periodOf(editor, '大课间'));
  expect(periodsIn(editor)).toEqual([
    '早读 07:20-07:50',
    '新节次 -',
    '晨会 -',
    '第1节 08:00-08:45',
    '大课间 08:50-09:05',
    '第2节 09:10-09:55',
  ]);
  expect(await editor.save()).toBe(true);
});

test('the first period of a term has times', () => {
  const editor = edit({ term: autumn.copyWith({ uuid: 'empty', periods: [] }) });
  editor.addPeriod();
  expect([periodsIn(editor), editor.fields.hasPeriodTimes]).toEqual([['第1节 08:00-08:45'], true]);
});

// September 6 is a Sunday. With weeks from Monday its week began on August 31, and with weeks from
// Sunday (7) it begins on that day itself.
test.each([
  [monday, 1, '9月7日'],
  // On the day before, week 1 is nearly over.
  [monday.addDays(-1), 1, '8月31日'],
  [monday.addDays(-1), 7, '9月6日'],
])('week 1 of a term that begins on %s', (start, weekStart, expected) => {
  const editor = edit();
  editor.change({ startDay: start.epochDay, weekStart });
  expect(monthDayText(editor.firstWeekStart)).toBe(expected);
});

test('a period can only be added while there is room for it', () => {
  const editor = edit();
  // Leaves one minute of the day, which the next period still gets. After that the last one ends
  // at 23:59 and there is no room.
  editor.setPeriodEnd(periodOf(editor, '第3节'), new ClockTime(23, 58));
  editor.addPeriod();
  expect(periodsIn(editor).at(-1)).toBe('第4节 23:58-23:59');
  editor.addPeriod();
  expect(message()).toBe('当天已没有可添加的节次时间');

  editor.setPeriodTimesEnabled(false);
  // Without times the day sets no limit, only the count does: 27 more on top of the 5 make 32.
  for (let count = 5; count < 32; count++) editor.addPeriod();
  expect(editor.fields.periods.length).toBe(32);
  editor.addPeriod();
  expect([editor.fields.periods.length, message()]).toEqual([32, '最多支持 32 个节次']);
});

test('a new term begins with what most have, and needs only a name', async () => {
  const editor = new TermEditor(services, {});
  // The term starts on Tuesday, September 1, but its weeks are counted from Monday, August 31.
  // Twenty of them end on Sunday, January 17.
  expect([editor.termStart.formatDateKey(), editor.termEnd.formatDateKey()]).toEqual([
    '2026-09-01',
    '2027-01-17',
  ]);
  expect(await editor.save()).toBe(false);
  expect(message()).toBe('请输入学期名称');
  editor.change({ name: ' 三年级 ' });
  const [first = expect.fail()] = editor.fields.periods;
  // The period keeps its 45 minutes, so it now ends at 08:55, after the second one has begun at
  // 08:50. The save is refused until it is moved back.
  editor.setPeriodStart(first, new ClockTime(8, 10));
  await editor.save();
  expect(message()).toBe('第2节（08:50）不能早于第1节的结束时间（08:55），请调整后再保存');
  editor.setPeriodStart(first, new ClockTime(8, 0));
  // The second call comes while the first is still saving and is turned down. Otherwise the term
  // might be stored twice.
  expect(await Promise.all([editor.save(), editor.save()])).toEqual([true, false]);
  expect(editor.saved).toMatchObject({ name: '三年级', totalWeeks: 20 });
  expect(courses.timetables.length).toBe(2);
});

test('another number of weeks asks what becomes of the rules, and who turns away stores nothing', async () => {
  // Null stands for a user who closes the question without an answer.
  const ask = vi.spyOn(services.get(presenterKey), 'showChoiceDialog').mockResolvedValue(null);
  const editor = edit();
  editor.change({ totalWeeks: 6 });
  expect(await editor.save()).toBe(false);
  expect(ask.mock.lastCall?.[0].message).toContain('学期由 4 周调整为 6 周');
  expect(storedTerm().totalWeeks).toBe(4);
  ask.mockResolvedValue(true);
  await editor.save();
  const [rule] = courses.courseById('maths')?.meetings ?? [];
  // The mask for 4 weeks was `1111`. After the answer it has to cover the two added weeks as well,
  // or the pattern would no longer be `every`.
  expect([storedTerm().totalWeeks, weekPatternOf(rule?.weekMask ?? '')]).toEqual([6, 'every']);
});

// Two editors work on the same term. Fields changed in just one of them are merged, but periods
// are not: their numbers may mean other periods by now.
test('what was changed elsewhere meanwhile stays, and lessons never follow numbers of former periods', async () => {
  const editor = edit();
  editor.change({ name: '三年级' });
  remove(editor, '第3节');
  const other = edit({ term: storedTerm() });
  other.clear();
  other.change({ weekStart: 7 });
  remove(other, '早读');
  await other.save();

  // The first save only takes over the newer periods, for the user to check. The name typed here
  // survives, while the removal of 第3节 is dropped, so it is in the list again at the end.
  expect(await editor.save()).toBe(false);
  expect(message()).toBe('节次刚在别处改过，已换成最新的，请核对后再保存');
  expect(await editor.save()).toBe(true);
  expect(storedTerm()).toMatchObject({ name: '三年级', weekStart: 7 });
  expect(storedTerm().periods.map(({ name }) => name)).toEqual(['第1节', '第2节', '第3节']);
});

test('a term goes with its courses once the user is sure, and can be saved anew by whoever still edits it', async () => {
  const editor = edit();
  const ask = vi.spyOn(services.get(presenterKey), 'showDeleteConfirmDialog').mockResolvedValue(false);
  // Opened before the deletion, like `editor`, so that one editor deletes the term while the other
  // still has it open.
  const deleting = edit();
  expect(await deleting.deleteTerm()).toBe(false);
  expect(ask).toHaveBeenCalledWith('“秋季”下的课程和调课记录会一并删除。', '删除学期？');
  ask.mockResolvedValue(true);
  expect(await deleting.deleteTerm()).toBe(true);
  expect([courses.timetables, courses.courseById('maths'), deleting.saved]).toEqual([[], null, null]);

  editor.change({ name: '三年级' });
  // The elements are evaluated in order: the first save finds the term gone and turns the editor
  // into one for a new term, and the second stores it.
  expect([await editor.save(), editor.isNew, await editor.save()]).toEqual([false, true, true]);
  expect(courses.timetables).toMatchObject([{ name: '三年级', totalWeeks: 4 }]);
});

test('a term that is not to be stored only goes back', async () => {
  const term = autumn.copyWith({ uuid: 'recognised', name: '' });
  const save = vi.fn();
  const editor = new TermEditor(services, { term, save });
  editor.change({ name: '三年级' });
  remove(editor, '早读');
  await editor.save();
  expect(editor.saved).toMatchObject({ uuid: 'recognised', name: '三年级' });
  // Maps old period numbers to new ones: with period 1 removed, 2 becomes 1, 3 becomes 2 and 4
  // becomes 3. The removed period has no entry.
  const movedPeriods = new Map([2, 3, 4].map(before => [before, before - 1]));
  expect(save).toHaveBeenCalledExactlyOnceWith(editor.saved, expect.objectContaining({ movedPeriods }));
  expect(courses.timetableById('recognised')).toBeNull();
});
