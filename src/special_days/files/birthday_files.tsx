/*
 * Carries an import or an export of birthdays from the file dialog to the closing toast. An import
 * picks a file, checks its size, parses it, lets the user choose rows in the preview and hands
 * these to addBirthdays; a stop before that last step changes no events. An export collects the
 * listed birthdays, turns them into text, asks first if some must be left out, and then saves.
 * Usage is recorded only once something was added or saved.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { loadingOverlayKey } from '../../ui_common/feedback/loading_overlay.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { specialDaysOf } from '../events/find_special_days.ts';
import { type AddedBirthdays, addBirthdays } from './add_birthdays.ts';
import { type BirthdayCsvParseResult, buildBirthdayCsv, parseBirthdayCsv } from './birthday_csv.ts';

const mostBytes = 10 * 1024 * 1024;
const mostRows = 10_000;

const formatHint = '未找到有效生日。格式示例：\n张三,1987-12-25,公历\n李四,08-26,农历';

/** Asks for a file and for the birthdays that are wanted, and adds them. */
export async function importBirthdays(services: Services): Promise<void> {
  const toasts = services.get(toastCenterKey);
  const overlay = services.get(loadingOverlayKey);
  try {
    const [file] = await services.get(deviceKey).userFiles.pick({ accept: ['.csv'] });
    if (!file) return;
    // Checked before the parse, which goes through all bytes of the file.
    if (file.bytes.length > mostBytes) {
      toasts.showErrorToast('文件过大，请选择不超过 10 MB 的 CSV 文件。');
      return;
    }
    const read = await overlay.showWhile('正在解析生日数据...', () => parseBirthdayCsv(file.bytes));
    if (read.rows.length === 0) {
      toasts.showToast(formatHint, { milliseconds: 4000 });
      return;
    }
    // Counts only the rows that hold a birthday. Lines that could not be read do not add to the
    // limit.
    if (read.rows.length > mostRows) {
      toasts.showErrorToast(`一次最多导入 ${mostRows} 条生日，请拆分文件后重试。`);
      return;
    }
    // Loaded on demand, once there is something to choose from.
    const { showBirthdayImportPreview } = await import('./show_birthday_import_preview.tsx');
    const chosen = await showBirthdayImportPreview(services.get(presenterKey), read);
    // Null when the user turned back. An empty choice ends the import in the same quiet way.
    if (!chosen?.length) return;
    const outcome = await overlay.showWhile(`正在导入 ${chosen.length} 条生日...`, () =>
      storedOrTold(services, () => addBirthdays(services, chosen), '导入失败，请重试'),
    );
    // Without an outcome nothing is told here, since storedOrTold already has the words for a
    // failure.
    if (outcome) tellOutcome(services, read, outcome);
  } catch (error) {
    console.error('导入生日失败:', error);
    toasts.showErrorToast('导入失败，请检查文件后重试。');
  }
}

function tellOutcome(
  services: Services,
  { invalidCount, gbkCount }: BirthdayCsvParseResult,
  { added, duplicates, invalid: invalidRows }: AddedBirthdays,
): void {
  const toasts = services.get(toastCenterKey);
  // Adds two kinds of failure: lines of the whole file that could not be read, and chosen rows
  // from which no event could be made.
  const invalid = invalidCount + invalidRows;
  if (added === 0) {
    // A single invalid line is enough for the other text: 3 duplicates and 1 invalid line do not
    // count as all known.
    const areAllKnown = duplicates > 0 && invalid === 0;
    toasts.showToast(areAllKnown ? '所选生日均已存在，无需重复导入。' : '所选生日没有可导入的数据。');
    return;
  }
  services.get(usageEventsKey).record('import_birthday', {
    count: String(added),
    duplicate_count: String(duplicates),
    invalid_count: String(invalid),
    gbk_count: String(gbkCount),
  });
  const parts = [
    ...(duplicates > 0 ? [`跳过 ${duplicates} 条已存在生日`] : []),
    ...(invalid > 0 ? [`${invalid} 条无效`] : []),
  ];
  // With 2 added, 1 duplicate and none invalid this gives 已导入 2 条，跳过 1 条已存在生日. The short form is
  // for an import where every part went in.
  const text = parts.length > 0 ? `已导入 ${added} 条，${parts.join('，')}` : `已成功导入 ${added} 条生日`;
  toasts.showToast(text, { type: 'success', milliseconds: 3000 });
}

/** Saves all birthdays as a file, each as it is listed. */
export async function exportBirthdays(services: Services): Promise<void> {
  const { userFiles, clock } = services.get(deviceKey);
  const toasts = services.get(toastCenterKey);
  const events = services.get(eventManagerKey);
  // An export that did not wait could find the events not loaded yet and leave birthdays out.
  await events.whenLoaded();
  // Compares the ids themselves, not their families: of a split series only the listed part is
  // written, and an ended birthday that is still stored stays out.
  const listed = new Set(specialDaysOf(services, 'birthday').map(({ item }) => item.id));
  const { content, birthdayCount, exportedCount, skippedNames } = buildBirthdayCsv(
    events.events.filter(({ id }) => listed.has(id)),
    clock.today.year,
  );
  if (birthdayCount === 0) {
    toasts.showToast('暂无生日数据，无需导出。');
    return;
  }
  // There are birthdays, but none fits into a file. This comes before the question below, which
  // would otherwise offer to save an empty file.
  if (exportedCount === 0) {
    toasts.showErrorToast('生日数据含有 Windows CSV 无法兼容的内容，请检查后重试。');
    return;
  }
  if (skippedNames.length > 0 && !(await isWantedWithout(services, skippedNames))) return;
  try {
    // Keeps the digits of the time up to the seconds: 09:05:00 on 30 December 2026 becomes
    // 20261230090500, and the name splits it after eight digits.
    const time = clock.now.toIso().replace(/\D/g, '').slice(0, 14);
    const name = `Corvel日历生日导出_${time.slice(0, 8)}_${time.slice(8)}.csv`;
    // When nothing was saved, there is neither a record nor a toast.
    if (!(await userFiles.save(name, new TextEncoder().encode(content), 'text/csv'))) return;
    services.get(usageEventsKey).record('export_birthday', {
      count: String(exportedCount),
      skipped_count: String(skippedNames.length),
      encoding: 'utf8_no_bom',
    });
    const text =
      skippedNames.length > 0
        ? `已导出 ${exportedCount} 条；${skippedNames.length} 条不兼容记录未导出`
        : `已成功导出 ${exportedCount} 条生日`;
    toasts.showToast(text, { type: 'success', milliseconds: 4000 });
  } catch (error) {
    console.error('导出生日失败:', error);
    toasts.showErrorToast('保存失败，请检查存储权限后重试。');
  }
}

function isWantedWithout(services: Services, skippedNames: readonly string[]): Promise<boolean> {
  // Names at most three birthdays. With four, the first three are followed by 等.
  const names = skippedNames.slice(0, 3).join('、') + (skippedNames.length > 3 ? '等' : '');
  return services.get(presenterKey).showConfirmDialog({
    title: '部分生日无法导出',
    message: `“${names}”含有英文逗号、换行或无效日期，Windows 当前格式无法安全读取。是否跳过这些记录并继续导出？`,
    confirmLabel: '继续导出',
  });
}
