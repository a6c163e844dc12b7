import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { ScriptedSkills } from '../../ai/conversation/fixtures/scripted_skills.ts';
import { answerByRules } from '../../ai/rules/answer_by_rules.ts';
import { pictureReaderKey } from '../../ai_client/ocr/ocr_service.ts';
import type { OcrTable } from '../../ai_client/ocr/ocr_table.ts';
import { skillsKey } from '../../ai_client/skills.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { type PageKey, pageOpenerKey } from '../../app_state/page_opener.ts';
import { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { type CourseManager, courseManagerKey } from '../data/course_manager.ts';
import { Timetable } from '../data/timetable.ts';
import { CourseEditorState } from '../editor/course_editor_page.ts';
import { type CourseEditorInput, courseEditorPageKey } from '../editor/open_course_editor.ts';
import { describeWeekPattern } from '../grid/describe_week_pattern.ts';
import { type TermEditorInput, termEditorPageKey } from '../term/open_term_editor.ts';
import { TermEditor } from '../term/term_editor.ts';
import { CourseImportPage } from './course_import_page.ts';
import { coursesToStore } from './courses_to_store.ts';
import { parseTimetableTable } from './parse_timetable_table.ts';
import { sampleTable } from './sample_table.ts';

let device: TestDevice;
let services: Services;
let courses: CourseManager;
let skills: ScriptedSkills;
/** The pictures that are being read. */
let readings: { readonly signal: AbortSignal; end(table: OcrTable | null): void; fail(error: Error): void }[];
/** What the user does in the forms that open. */
let edit: { term(editor: TermEditor): void; course(editor: CourseEditorState): void };

/**
 * The device's clock stands at January 2027, so a new term that begins on 31 August 2026 can only
 * have taken its start from this one.
 */
const currentTerm = new Timetable({ uuid: 'autumn', name: '秋季', termStart: DateTime.wall(2026, 8, 31) });
const picture = { name: 'photo.jpg', type: 'image/jpeg', bytes: new Uint8Array() };

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: DateTime.wall(2027, 1, 6, 10) });
  skills = new ScriptedSkills();
  readings = [];
  edit = { term() {}, course() {} };
  // The page and the tests share these services, so what the page stores can be read from the same
  // course manager.
  services = new Services(await startServices(device))
    .provide(skillsKey, skills)
    .provide(pictureReaderKey, {
      recognizeText: async () => '',
      // The signal is only recorded. An aborted reading stays open until a test settles it, which
      // lets a late table arrive after its run was replaced.
      recognizeTable: (_, signal) =>
        new Promise((end, fail) => {
          readings.push({ signal, end, fail });
        }),
    })
    .provide(pageOpenerKey, { canOpen: () => true, open: openForm });
  courses = services.get(courseManagerKey);
  // One term is stored from the beginning: a failed import must leave one, and a successful one
  // makes two.
  await courses.saveTogether([currentTerm]);
});
afterEach(() => device.dispose());

/**
 * Tells the forms apart by the name of their key. The save is not awaited here: the page goes on
 * when onClosed hands it what the editor saved.
 */
function openForm<Input>({ name }: PageKey<Input>, given?: Input): void {
  if (name === termEditorPageKey.name) {
    const input = given as TermEditorInput;
    const editor = new TermEditor(services, input);
    edit.term(editor);
    void editor.save().then(() => input.onClosed(editor.saved));
  }
  if (name === courseEditorPageKey.name) {
    const input = given as CourseEditorInput;
    const editor = new CourseEditorState(services, input);
    edit.course(editor);
    void editor.save().then(() => input.onClosed(editor.savedCourse));
  }
}

/**
 * Passing null stands for a picture without a table, as the default replaces only undefined. The
 * reading must be registered by the time attach returns: otherwise the optional call does nothing
 * and the wait for isBusy runs out.
 */
async function openPreview(table = sampleTable) {
  const page = new CourseImportPage({ services, picture, currentTerm });
  const hide = page.attach(() => {});
  readings[0]?.end(table);
  await vi.waitFor(() => expect(page.isBusy).toBe(false));
  // The page is closed before it is detached, because its stop aborts the reading only once isGone
  // is set.
  const close = () => {
    page.close();
    hide();
  };
  return { page, close };
}

/**
 * Answers from the body that was really sent, so the ids in the reply match those of the request.
 * The reply is applied asynchronously, hence the wait.
 */
async function answerByRulesOfService(page: CourseImportPage): Promise<void> {
  skills.last.end(answerByRules('recognize-course', skills.last.body));
  await vi.waitFor(() => expect(page.isTidying).toBe(false));
}

/**
 * Looks a course up by the name it has now, so a renamed one is no longer found by its old name. A
 * miss fails the test.
 */
const uuidOf = (page: CourseImportPage, name: string) =>
  page.preview?.courses.find(({ course }) => course.name === name)?.course.uuid ?? expect.fail(name);

test('a photo becomes a term, with what was corrected while the service sorted out teachers and rooms', async () => {
  const { page } = await openPreview();
  expect(await page.mayClose()).toBe(true);
  edit.course = editor => editor.change({ name: '篮球' });
  await page.editCourse(uuidOf(page, '体育（篮球）'));
  // An empty name is not taken over: the course is stored as 数据结构 below. Opening its form already
  // marks it as corrected, so the reply leaves its texts alone.
  edit.course = editor => editor.change({ name: '' });
  await page.editCourse(uuidOf(page, '数据结构'));
  // The new name of 篮球 counts as a correction, so closing now asks first, and the answer here is
  // no.
  const ask = vi.spyOn(services.get(presenterKey), 'showConfirmDialog').mockResolvedValue(false);
  expect([await page.mayClose(), ask.mock.calls.length]).toEqual([false, 1]);
  // Leaves 11 of 12 courses. They make 12 lessons below, since 高等数学A is held twice a week.
  page.select([uuidOf(page, '大学物理')], false);
  expect([page.isTidying, page.selectedCourses.length]).toEqual([true, 11]);
  await answerByRulesOfService(page);

  // The draft has no name yet, so importCourses opens the term form by itself.
  edit.term = editor => editor.change({ name: '计算机2班' });
  const summary = await page.importCourses();
  expect(summary).toMatchObject({ imported: 11, skipped: 0 });
  const [term] = courses.timetables.filter(({ name }) => name === '计算机2班');
  expect(term?.termStart).toEqual(currentTerm.termStart);
  const { periods = [], uuid = '' } = term ?? {};
  const lessons = courses.coursesOfTimetable(uuid).flatMap(({ name, teacher, defaultLocation, meetings }) =>
    meetings.map(({ weekday, startPeriod, weekMask }) => {
      // startPeriod counts from 1, the array from 0.
      const { name: period, start } = periods[startPeriod - 1] ?? {};
      // Shortens only the full list of weeks 1 to 16. The list of 数据结构 ends in 12周 and stays as it
      // is, as does one that begins with 1、3.
      const weeks = describeWeekPattern(weekMask).replace(/^1、2、.*16周$/, '1-16周');
      return [name, weekday, period, start, weeks, teacher, defaultLocation].join(' ');
    }),
  );
  // Both sides are sorted, so the order of storing does not matter. A course without a teacher
  // shows two spaces in a row.
  expect(lessons.sort()).toEqual(
    [
      '高等数学A 1 第1-2节 08:00 1-16周 李建国 教一201',
      '高等数学A 4 第1-2节 08:00 1-16周 李建国 教一201',
      '大学英语 2 第1-2节 08:00 1、3、5、7、9、11、13、15周 王芳 外语楼305',
      '数据结构 5 第1-2节 08:00 1、2、3、4、5、6、7、8、9、10、11、12周  信息楼B402',
      '线性代数 1 第3-4节 10:00 3、4、5、6、7、8、9、10、11、12、13、14周 赵敏 教二108',
      '程序设计基础 2 第3-4节 10:00 1-16周 孙伟 机房3',
      '思想道德与法治 5 第3-4节 10:00 2、4、6、8、10、12、14、16周 吴刚 教三大阶梯',
      '篮球 1 第5-6节 14:00 1-16周  东操场',
      '程序设计实验 3 第5-6节 14:00 2、4、6、8、10、12、14、16周 孙伟 机房3',
      '大学英语听说 4 第5-6节 14:00 1、2、3、4、5、6、7、8周 王芳 语音室2',
      '形势与政策 2 第7-8节 16:00 5、7、9周 何静 教一报告厅',
      '中国近现代史纲要 4 第7-8节 16:00 1-16周 郑海涛 教二301',
    ].sort(),
  );
});

test('an import is there whole or not at all, and a second try makes no second term', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { page } = await openPreview();
  edit.term = editor => editor.change({ name: '计算机2班' });
  // The trigger lives in the database file, so it also stops inserts that the app makes through
  // its own connection. It refuses courses but not the term, which must not stay behind alone.
  const database = new Sqlite(join(device.dataFolder, 'courses.db'));
  database.exec(
    "CREATE TRIGGER full BEFORE INSERT ON course_entities WHEN NEW.entity_type = 'course' BEGIN SELECT RAISE(ABORT, 'full'); END",
  );
  expect(await page.importCourses()).toBeNull();
  expect(skills.last.isStopped).toBe(true);
  expect(services.get(toastCenterKey).toast.value?.text).toMatch(/^导入课程失败：/);
  expect(courses.timetables).toHaveLength(1);
  database.exec('DROP TRIGGER full');
  database.close();

  // The name from the first try is kept, so no form opens, and the first call sets isImporting
  // before it waits for anything. The second call finds it set and returns null.
  const tries = await Promise.all([page.importCourses(), page.importCourses()]);
  expect(tries).toMatchObject([{ imported: 12 }, null]);
  expect(courses.timetables).toHaveLength(2);
});

test('a course of several cells is one in the term, in the room that any of them names, with all remarks', () => {
  const { courses: found } = parseTimetableTable(
    [
      ['', '周一', '周二'],
      ['1', '数学\n张三老师', '数学\n张三老师\nA305'],
    ],
    20,
  );
  // The two cells differ in their room and so are found as separate courses. Each gets a remark of
  // its own, to show that merging keeps both.
  const remarks = ['带尺子', '双语'];
  const noted = found.map((one, index) => ({
    ...one,
    course: one.course.copyWith({ notes: remarks[index] ?? '' }),
  }));
  const { courses: stored } = coursesToStore(noted, currentTerm);
  expect(stored).toMatchObject([
    { defaultLocation: 'A305', notes: '带尺子 · 双语', meetings: [{ weekday: 1 }, { weekday: 2 }] },
  ]);
});

test('only the last reading counts, and one that fails takes nothing away', async () => {
  const { page, close } = await openPreview();
  await answerByRulesOfService(page);
  vi.spyOn(services.get(presenterKey), 'showConfirmDialog').mockResolvedValue(true);
  void page.confirmRerecognition();
  // The dialog answers through a promise, so the second reading begins a little later.
  // startRecognition below registers the third without such a wait.
  await vi.waitFor(() => expect(readings).toHaveLength(2));
  void page.startRecognition();
  readings[1]?.end([
    ['', '周一', '周二'],
    ['第1节', '语文', ''],
  ]);
  // The first reading is aborted too, though it had ended: each new run aborts the one before it.
  // The table with 语文 belongs to the second and is dropped, so 12 courses remain.
  expect(readings.map(({ signal }) => signal.aborted)).toEqual([true, true, false]);
  readings[2]?.end(null);
  await vi.waitFor(() => expect(page.isBusy).toBe(false));
  expect(page.preview?.courses).toHaveLength(12);
  expect(page.messages).toEqual(['本次识别未完成，已保留当前预览，可继续校对和导入。']);

  void page.startRecognition();
  close();
  expect(readings.at(-1)?.signal.aborted).toBe(true);
});

test.each<[string, OcrTable | null, string]>([
  ['no table', null, '没有识别到课表，请保留完整的星期和节次表头，换一张清晰图片后重试。'],
  ['no weekdays', [['单价'], ['3']], '没有识别到可用课程，请核对图片是否包含完整的课表结构。'],
])('a picture with %s says so', async (_, table, expected) => {
  // The cast only lets null past the type of the parameter; the reader still receives null.
  const { page } = await openPreview(table as OcrTable);
  expect([page.preview, page.failure]).toEqual([null, expected]);
});

test('lessons stay in their periods when these are changed, and go with those that are deleted', async () => {
  const week = ['周一', '周二'];
  const { page } = await openPreview([
    ['', ...week],
    ['1', '语文', '数学\n1-3周'],
    ['午休', '午休', '午休'],
    ['2', '美术', '数学\n1-3周'],
  ]);
  expect(page.messages).toEqual([
    '已按原表顺序保留午休等活动，可在导入前调整。',
    '3 个节次未识别到具体时间，将仅按节次导入，不会显示在普通日历或创建提醒',
  ]);
  // Without 午休 the third row becomes period 2, and 数学 moves there with it. Switching times on
  // removes the message about untimed periods, so one message is left.
  edit.term = editor => {
    const [, lunch = expect.fail()] = editor.fields.periods;
    editor.removePeriod(lunch);
    editor.change({ name: '三年级', totalWeeks: 22 });
    editor.setPeriodTimesEnabled(true);
  };
  await page.editTerm();
  expect(page.messages).toHaveLength(1);
  expect(await page.importCourses()).toMatchObject({ imported: 3, skipped: 1 });
  const stored = courses.coursesOfTimetable(page.preview?.term.uuid ?? '');
  const rules = stored.map(({ name, meetings }) => [
    name,
    ...meetings.map(({ startPeriod, weekMask }) => `${startPeriod} ${describeWeekPattern(weekMask)}`),
  ]);
  // 数学 names weeks 1 to 3 and keeps them in the longer term. The others name none, so their
  // pattern is extended to all 22 weeks.
  expect(rules).toEqual([
    ['数学', '1 1、2、3周', '2 1、2、3周'],
    ['美术', '2 每周'],
    ['语文', '1 每周'],
  ]);
});
