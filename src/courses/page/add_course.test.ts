/*
 * Checks how a course is added from the timetable page: through the page's own call, at both edges
 * of the term, and by a request that comes before the page exists. Each test gets a device of its
 * own whose clock stands at 9:00 on Wednesday 9 September 2026. The services start first, then the
 * term is saved, then the page is made and loaded. No form is filled in: the tests read the input
 * the editor was opened with and, where needed, answer through its onClosed.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { OpenedPages } from '../../app/shell/opened_pages.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { Course, CourseMeeting } from '../data/course.ts';
import { courseManagerKey } from '../data/course_manager.ts';
import { defaultPeriods, Timetable } from '../data/timetable.ts';
import { type CourseEditorInput, courseEditorPageKey } from '../editor/open_course_editor.ts';
import { addCourse, shownTimetableKey } from './shown_timetable.ts';
import { CourseTimetablePage } from './timetable_page.ts';

/** A term from Monday 31 August to Sunday 11 October. The last period has no times. */
const term = new Timetable({
  ...{ uuid: 'term', name: '秋季', termStart: DateTime.wall(2026, 8, 31), totalWeeks: 6 },
  periods: [...defaultPeriods.slice(0, 3), ...defaultPeriods.slice(3, 4).map(untimed)],
});

/**
 * Period 4 goes through here, so that a message about it has to name the period itself, as in 周五
 * 第4节, where period 3 gives 10:00.
 */
function untimed(period: (typeof defaultPeriods)[number]) {
  return period.copyWith({ start: '', end: '' });
}

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
});

/**
 * `before` runs once the term is saved but while there is no page yet. `message` and `editor` are
 * functions because each check needs the state of its own moment.
 */
async function openPage(device: TestDevice, before: (services: Services) => void = () => {}) {
  const pages = new OpenedPages([courseEditorPageKey.name]);
  const services = await startServices(device, {}, pages);
  const courses = services.get(courseManagerKey);
  await courses.saveTimetable(term);
  before(services);
  const page = new CourseTimetablePage({ services });
  page.attach(() => {});
  await vi.waitFor(() => expect(page.isLoaded).toBe(true));
  const message = () => services.get(toastCenterKey).toast.value?.text;
  const editor = () => pages.top?.input as CourseEditorInput | undefined;
  return { page, courses, message, editor };
}

const timeZone = findZone('Asia/Shanghai') ?? expect.fail();
const openDevice = () => createTestDevice({ now: DateTime.wall(2026, 9, 9, 9), timeZone });

// The mask has one digit for each of the six weeks. Today lies in week 2; 001100 is first held in
// week 3, which begins on 14 September, so its Friday is the 18th. With 000000 no day fits, and
// the page stays on 9 September.
test.each([
  ['in this week', [3, 3, '111111'], '2026-09-09', '已创建“数学” · 周三 10:00'],
  [
    'without times, in the week that comes first',
    [5, 4, '001100'],
    '2026-09-18',
    '已创建“数学” · 周五 第4节',
  ],
  ['never held', [3, 3, '000000'], '2026-09-09', '课程已保存，但本学期没有符合当前周次规则的上课日期'],
] as const)(
  'a new course is shown, and when it is: %s',
  async (_, [weekday, period, weekMask], day, text) => {
    await using device = await openDevice();
    const { page, courses, message, editor } = await openPage(device);
    // Not awaited here, because the call waits for the editor, which the test itself closes
    // further down.
    const isAdded = page.addCourseOn();
    expect(editor()).toMatchObject({ weekday: 3 });
    const meeting = new CourseMeeting({ weekday, startPeriod: period, endPeriod: period, weekMask });
    const course = new Course({ uuid: 'maths', timetableUuid: 'term', name: '数学', meetings: [meeting] });
    await courses.saveCourse(course);
    editor()?.onClosed(course);
    await isAdded;
    expect([page.selectedDate.formatDateKey(), message()]).toEqual([day, text]);
  },
);

test.each([
  [DateTime.wall(2026, 8, 30), '8月30日早于开学日期 8月31日，不能添加课程'],
  [DateTime.wall(2026, 10, 12), '10月12日已超过学期结束日期 10月11日，不能添加课程'],
])('no course begins outside the term: %s', async (day, text) => {
  await using device = await openDevice();
  const { page, message, editor } = await openPage(device);
  await page.addCourseOn(day, 2);
  expect([message(), editor()]).toEqual([text, undefined]);
  // The last day still belongs to the term and is a Sunday, hence weekday 7. The editor stays
  // open, so the call is not awaited.
  void page.addCourseOn(term.termEnd, 2);
  expect(editor()).toMatchObject({ weekday: 7, startPeriod: 2 });
});

test('a link that wants a new course finds its form, also before the timetable was ever seen', async () => {
  await using device = await openDevice();
  const add = (services: Services) => addCourse(services.get(shownTimetableKey));
  const { editor } = await openPage(device, add);
  expect(editor()).toMatchObject({ term: { uuid: 'term' }, weekday: 3 });
});
