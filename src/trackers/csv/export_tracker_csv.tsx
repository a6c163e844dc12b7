/*
 * Exports the records of one item as CSV, from the user's choice of days to the saved file. The
 * steps run in a fixed order: wait for the records, ask for a range, filter, verify locked
 * records, then encode and save. Each step can end the export early, and an error thrown in any of
 * them after the name is normalized ends in one error toast.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { reportFeatureAction, usageEventsKey } from '../../app_state/usage_events.ts';
import { safeFileName } from '../../base/text/file_name.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { compactDateKey } from '../../calendar_core/days/calendar_dates.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { normalizeItemText } from '../data/normalize_item_text.ts';
import { recordManagerKey } from '../data/record_manager.ts';
import { filterExportRecords, type RecordExportFilter } from './export_range.ts';
import { showRecordExportDialog } from './record_export_dialog.tsx';
import { trackerCsvText } from './tracker_csv.ts';
import { verifyLockedTrackerRecords } from './verify_locked_records.ts';

/** Asks which records of the item are wanted, and saves them as a file for spreadsheets. */
export async function exportTrackerCsv(services: Services, itemName: string): Promise<void> {
  const toasts = services.get(toastCenterKey);
  const trackers = services.get(recordManagerKey);
  const name = normalizeItemText(itemName);
  try {
    await trackers.whenLoaded();
    // Checked before the dialog opens, so that nobody is asked to choose days for an item without
    // records.
    if (trackers.recordsOfName(name).length === 0) {
      toasts.showToast('该类别暂无记录，无需导出。');
      return;
    }
    const filter = await showRecordExportDialog(services, name);
    if (!filter) return;
    // The records are looked up again, since they may have changed while the dialog was open. For
    // the same reason the result can be empty here although the dialog disables its button at a
    // count of 0.
    const records = filterExportRecords(filter, trackers.recordsOfName(name));
    if (records.length === 0) {
      toasts.showToast('该类别在所选日期内没有记录，请调整日期。');
      return;
    }
    if (!(await verifyLockedTrackerRecords(services, records, '导出'))) return;

    const { userFiles, clock } = services.get(deviceKey);
    // Spreadsheets know UTF-8 by the mark at its beginning.
    const bytes = new TextEncoder().encode(`\ufeff${trackerCsvText(records)}`);
    // When save gives a falsy result, the export ends without a toast, and no usage event is
    // reported.
    if (!(await userFiles.save(fileNameOf(name, filter, clock.today), bytes, 'text/csv'))) return;
    toasts.showSuccessToast(`已导出 ${records.length} 条追踪记录`);
    reportFeatureAction(services.get(usageEventsKey), 'record', 'export_csv');
  } catch (error) {
    toasts.showErrorToast(`保存失败：${error instanceof Error ? error.message : error}`);
  }
}

/** Makes a name such as cvcal_体重_20260101-20260131_20260205.csv. */
function fileNameOf(name: string, { start, end }: RecordExportFilter, today: DateTime): string {
  // The range goes into the name only when both ends are set. For all days the name is shorter,
  // such as cvcal_体重_20260205.csv, where the last part is the day of the export.
  const range = start && end ? [`${compactDateKey(start)}-${compactDateKey(end)}`] : [];
  return `${['cvcal', safeFileName(name), ...range, compactDateKey(today)].join('_')}.csv`;
}
