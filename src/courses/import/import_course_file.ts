/*
 * Leads the user from picking a file to a stored term: pick, read by format, open the import page,
 * then record and announce the result. Each step may end in null, which stops the rest, so usage
 * and the success toast come only after a finished import.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { Timetable } from '../data/timetable.ts';
import { CourseImportException, type ImportedTimetable } from '../files/imported_timetable.ts';
import { importTimetableWorkbookBytes } from '../files/read_timetable_workbook.ts';
import { importTimetableCsvBytes } from '../files/timetable_csv_file.ts';
import { trackCourseAction } from '../lessons/course_usage.ts';
import type { CourseImportOutcome } from './course_file_import_sheet.ts';
import { openCourseFileImport } from './open_course_file_import.ts';

/** Asks for a file and what to do with it. Gives the term that holds it now, or null when nothing was imported. */
export async function importCourseFile(services: Services): Promise<Timetable | null> {
  const toasts = services.get(toastCenterKey);
  const { userFiles } = services.get(deviceKey);
  // Gives null so that a catch can pass it on as the step's result, and the check after that step
  // ends the import.
  const fail = (text: string, error: unknown) => {
    toasts.showErrorToast(text + (error instanceof Error ? error.message : error));
    return null;
  };

  const picked = await userFiles
    .pick({ accept: ['.xlsx', '.csv'] })
    .catch(error => fail('无法读取文件：', error));
  // Undefined both when picking gave null and when the list is empty.
  const chosen = picked?.[0];
  if (!chosen) return null;
  // "课表.CSV" gives "csv". Without a dot, lastIndexOf gives -1 and the slice starts at 0, so the
  // whole name becomes the format and is refused below.
  const format = chosen.name.slice(chosen.name.lastIndexOf('.') + 1).toLowerCase();
  const file = await readCourseFile(format, chosen.bytes).catch(error =>
    fail(error instanceof CourseImportException ? '无法导入：' : '文件解析失败：', error),
  );
  // A file that could not be read is null here and opens no page.
  const outcome = file && (await openCourseFileImport(services, { file, fileName: chosen.name }));
  if (!outcome) return null;

  const { mode, created, updated } = outcome;
  trackCourseAction(services, 'import', { format });
  services.get(usageEventsKey).record('import_course_file', {
    ...{ format, mode, created: String(created), updated: String(updated) },
  });
  toasts.showSuccessToast(textOf(outcome));
  return outcome.term;
}

/**
 * Being async turns the throw at the end into a rejection, which the caller's catch needs in order
 * to show it.
 */
async function readCourseFile(format: string, bytes: Uint8Array): Promise<ImportedTimetable> {
  if (format === 'xlsx') return importTimetableWorkbookBytes(bytes);
  if (format === 'csv') return importTimetableCsvBytes(bytes);
  throw new CourseImportException('仅支持 .xlsx 和 .csv 文件');
}

/**
 * The first part stays even at 0, the others drop out. With 2 created, 0 updated, 1 adjustment
 * imported and 0 skipped it reads "已导入 2 门课程，导入 1 条调停课".
 */
function textOf({ created, updated, exceptionsImported, exceptionsSkipped }: CourseImportOutcome): string {
  return [
    `已导入 ${created} 门课程`,
    updated > 0 && `更新 ${updated} 门`,
    exceptionsImported > 0 && `导入 ${exceptionsImported} 条调停课`,
    exceptionsSkipped > 0 && `跳过 ${exceptionsSkipped} 条重复数据`,
  ]
    .filter(Boolean)
    .join('，');
}
