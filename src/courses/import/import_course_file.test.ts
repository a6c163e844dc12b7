/*
 * Runs the import against started services on a test device, with a real SQLite file behind them.
 * Files that cannot be read go through importCourseFile as a user would pick them. The long test
 * drives CourseFileImportSheet directly, and its steps build on one another: a refused merge, a
 * failed store, a successful one, a merge of the same file, and a term that is too short for it.
 */
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { type CourseManager, courseManagerKey } from '../data/course_manager.ts';
import { randomTerm } from '../data/fixtures/random_term.ts';
import { buildCompleteTimetableCsv, importTimetableCsvBytes } from '../files/timetable_csv_file.ts';
import { CourseFileImportSheet } from './course_file_import_sheet.ts';
import { importCourseFile } from './import_course_file.ts';

let device: TestDevice;
let services: Services;
let courses: CourseManager;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice();
  services = await startServices(device);
  courses = services.get(courseManagerKey);
});
afterEach(() => device.dispose());

/**
 * Undefined while no toast is shown.
 */
const message = () => services.get(toastCenterKey).toast.value?.text;

// The upper-case ending shows that the format is compared in lower case. A name without a dot
// counts as a format as a whole, and so is refused as neither of the two.
test.each([
  ['课表.xlsx', '无法导入：Excel 文件损坏或格式不受支持：文件不完整'],
  ['课表.CSV', '无法导入：不是Corvel日历导出的课程表 CSV，缺少回导数据'],
  ['课表', '无法导入：仅支持 .xlsx 和 .csv 文件'],
])('%s of somebody else is refused', async (name, expected) => {
  device.userFiles.picked = [{ name, type: '', bytes: new TextEncoder().encode('课程') }];
  expect(await importCourseFile(services)).toBe(null);
  expect(message()).toBe(expected);
});

test('a file comes in whole or not at all, and a second try makes no second term', async () => {
  // The store that is made to fail below may log its error, which would only clutter the output.
  vi.spyOn(console, 'error').mockReturnValue();
  const { term, courses: ofTerm, adjustments: exceptions } = randomTerm(1);
  const week = { weekStart: term.firstWeekStart, lessons: [], weekdays: new Set([1]), showDates: false };
  const csv = await buildCompleteTimetableCsv({ term, courses: ofTerm, exceptions, ...week });
  const file = await importTimetableCsvBytes(new TextEncoder().encode(csv));
  const sheet = new CourseFileImportSheet({ services, file });
  // No term exists yet, so the sheet refuses before it stores anything.
  sheet.chooseMode('mergeCurrent');
  expect(await sheet.confirmCourseFileImport()).toBe(null);
  expect(message()).toBe('当前没有可合并的学期');

  sheet.chooseMode('newTimetable');
  // A second connection puts a trigger into the same database that aborts the insert of an
  // adjustment. Adjustments come last among the entities, after the term and its courses, so the
  // empty list of terms shows that nothing of the failed save stays.
  const database = new Sqlite(join(device.dataFolder, 'courses.db'));
  database.exec(
    "CREATE TRIGGER full BEFORE INSERT ON course_entities WHEN NEW.entity_type = 'exception' BEGIN SELECT RAISE(ABORT, 'full'); END",
  );
  expect(await sheet.confirmCourseFileImport()).toBe(null);
  expect(courses.timetables).toEqual([]);
  database.exec('DROP TRIGGER full');
  database.close();
  // The first call sets isImporting before it first waits, so the second one finds it set and
  // gives null.
  const tries = await Promise.all([sheet.confirmCourseFileImport(), sheet.confirmCourseFileImport()]);
  expect(tries).toMatchObject([{ created: 3, updated: 0 }, null]);
  expect(courses.timetables.map(({ name }) => name)).toEqual(['1']);

  sheet.chooseMode('mergeCurrent');
  // The file's courses match those of the new term by name and teacher. They count as updated,
  // though their contents stay the same.
  const before = courses.coursesOfTimetable(courses.currentTimetable?.uuid ?? '');
  expect(await sheet.confirmCourseFileImport()).toMatchObject({
    ...{ created: 0, updated: 3, exceptionsImported: 0, exceptionsSkipped: file.exceptions.length },
  });
  expect(courses.coursesOfTimetable(courses.currentTimetable?.uuid ?? '')).toEqual(before);
  // The random term still has its own uuid, while the import was given a new one, so this stores
  // another term. With 5 periods against a lesson in period 8 it blocks the merge once it is
  // selected.
  await courses.saveTimetable(term.copyWith({ periods: term.periods.slice(0, 5) }));
  await courses.selectTimetable(term.uuid);
  expect(sheet.mergeBlockReason).toBe('文件中的课程使用了第 8 节，但“1”只有 5 个节次');
});
