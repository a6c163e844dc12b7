/*
 * Takes a CSV file chosen by the user through to stored records. importTrackerCsv admits one run
 * at a time per Services object and turns thrown errors into a toast; importFile does the steps:
 * introduction, file choice, size check, parsing, classification, verification of locked records,
 * confirmation and insertion. The records are classified twice, once for the question to the user
 * and once inside the change that stores them, and the second result is the one that counts.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { reportFeatureAction, usageEventsKey } from '../../app_state/usage_events.ts';
import { CsvImportError } from '../../base/csv/csv_import_error.ts';
import { decodeCsvBytes } from '../../base/csv/decode_csv.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { loadingOverlayKey } from '../../ui_common/feedback/loading_overlay.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { type RecordManager, recordManagerKey } from '../data/record_manager.ts';
import {
  CsvTooManyRowsError,
  classifyTrackerImport,
  type TrackerImportPlan,
} from './classify_tracker_import.ts';
import { showImportIntroduction } from './import_introduction.tsx';
import { parseTrackerCsvText, type ReadTrackerCsv } from './tracker_csv.ts';
import { verifyLockedTrackerRecords } from './verify_locked_records.ts';

/**
 * 10,485,760 bytes. A file of exactly this size is still accepted.
 */
const mostBytes = 10 * 1024 * 1024;

/**
 * Holds its keys weakly, so an entry does not keep a Services object alive.
 */
const running = new WeakSet<Services>();

/** Asks for a file and adds its records, all of them or none. True when some were added. */
export async function importTrackerCsv(services: Services): Promise<boolean> {
  // A second call during a run ends silently. There is no await between this check and the add
  // below, so two calls cannot both get through.
  if (running.has(services)) return false;
  running.add(services);
  try {
    return await importFile(services);
  } catch (error) {
    services.get(toastCenterKey).showErrorToast(reasonOf(error));
    return false;
  } finally {
    running.delete(services);
  }
}

async function importFile(services: Services): Promise<boolean> {
  const presenter = services.get(presenterKey);
  const toasts = services.get(toastCenterKey);
  const trackers = services.get(recordManagerKey);
  if (!(await showImportIntroduction(presenter))) return false;
  const picked = await services
    .get(deviceKey)
    .userFiles.pick({ accept: ['.csv'] })
    .catch(() => null);
  // Null stands for a failed pick, which is reported. An empty list means that no file was chosen,
  // and the import then ends without a message.
  if (!picked) toasts.showErrorToast('无法读取所选文件，请重新选择。');
  const [file] = picked ?? [];
  if (!file) return false;
  // Checked before decoding, so that an oversized file is not decoded and parsed at all.
  if (file.bytes.length > mostBytes) {
    toasts.showErrorToast('文件过大，请选择不超过 10 MB 的 CSV。');
    return false;
  }
  const read = await parseTrackerCsvText(decodeCsvBytes(file.bytes));
  if (read.records.length === 0) {
    toasts.showToast('未找到有效记录，请检查记录名称、日期和时间的格式。');
    return false;
  }
  // Classification compares with the stored records. Before they are loaded, rows that are stored
  // already could pass as new.
  await trackers.whenLoaded();
  const plan = classifyTrackerImport(read.records, trackers);
  if (plan.newRecords.length === 0) {
    toasts.showToast(`没有可导入的新记录，已跳过 ${plan.duplicates} 条重复数据。`);
    return false;
  }
  // Just the new records are verified, as the duplicates are not going to be written.
  if (!(await verifyLockedTrackerRecords(services, plan.newRecords, '导入'))) return false;
  const question = { title: '确认导入追踪记录', message: previewText(plan, read), confirmLabel: '导入' };
  if (!(await presenter.showConfirmDialog(question))) return false;

  const add = () => storedOrTold(services, () => insertImportedRecords(trackers, read), '导入失败，请重试');
  const done = await services.get(loadingOverlayKey).showWhile('正在导入...', add);
  // storedOrTold has been given the message for a failure, so nothing more is shown here.
  if (!done) return false;
  // Possible although the first plan had new records, when the same ones were stored while the
  // question was open.
  if (done.newRecords.length === 0) {
    toasts.showToast('所选记录均已存在，未重复导入。');
    return false;
  }
  reportFeatureAction(services.get(usageEventsKey), 'record', 'import_csv');
  // These numbers come from the second plan, so they can differ from those in the confirmation.
  toasts.showSuccessToast(`已导入 ${done.newRecords.length} 条记录，跳过 ${done.duplicates} 条重复数据。`);
  return true;
}

/** Adds the records that are still new: while the user was asked, others may have been stored. */
function insertImportedRecords(
  trackers: RecordManager,
  { records }: ReadTrackerCsv,
): Promise<TrackerImportPlan> {
  // Classifying inside the change lets the plan and the inserted records rest on the same stored
  // records. It starts from all rows of the file, not from the new records of the first plan.
  return trackers.change(edit => {
    const plan = classifyTrackerImport(records, trackers);
    // Of records of one minute, the last one created is listed first. In this order the list is like the file.
    for (const record of plan.newRecords.toReversed()) edit.createRecord(record);
    return plan;
  });
}

function previewText(
  { total, newRecords, duplicates, sameMinute }: TrackerImportPlan,
  { unreadable }: ReadTrackerCsv,
): string {
  const names = [...new Set(newRecords.map(({ name }) => name))];
  // Names at most five items: with seven, the first five are joined and 等 is appended.
  const listed = names.slice(0, 5).join('、') + (names.length > 5 ? '等' : '');
  const lines = [
    `将保留文件中的 ${names.length} 个类别：${listed}。`,
    '',
    `文件有效记录：${total} 条`,
    ...(unreadable > 0 ? [`无法识别：${unreadable} 行`] : []),
    `将新增：${newRecords.length} 条`,
    `已跳过重复：${duplicates} 条`,
    `同一分钟但数值不同：${sameMinute} 条`,
    '',
    '同一分类、时间和数值相同的记录会跳过，不重复新增。',
    ...(sameMinute > 0 ? ['数值不同的记录会独立保留。'] : []),
  ];
  return lines.join('\n');
}

function reasonOf(error: unknown): string {
  // This has to come before the general case, since the error's own message is just a text such as
  // "2500 records". With 2500 rows the user reads the limit of 2000 and the count of 2500 instead.
  if (error instanceof CsvTooManyRowsError) {
    const { limit, count } = error;
    return `单次最多导入 ${limit} 条，本文件有 ${count} 条有效记录。请拆分后重试。`;
  }
  if (error instanceof CsvImportError) return `CSV 解析失败：${error.message}`;
  return `导入失败：${error instanceof Error ? error.message : error}`;
}
