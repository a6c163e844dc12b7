import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import { decodeCsvBytes } from '../../base/csv/decode_csv.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { withUsualReminders } from '../../events/operations/default_reminders.ts';
import { loadingOverlayKey } from '../../ui_common/feedback/loading_overlay.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { todoAccountStoreKey } from '../store/todo_account_store.ts';
import { todoTagManagerKey } from '../store/todo_tag_manager.ts';
import { addImportedTodos } from './import_todos.ts';
import { buildTodoCsv, parseTodoCsv, TodoCsvFormatError, type TodoLabels } from './todo_csv.ts';

const longEnoughToRead = 8_000;

/** Saves the todos that the page shows as a file for spreadsheets. */
export async function exportShownTodosCsv(services: Services, todos: readonly TodoItem[]): Promise<void> {
  // Recorded before saving, so an export that the user cancels counts as well.
  services.get(usageEventsKey).record('export_todo');
  const isWithoutDone =
    !todos.some(({ isCompleted }) => isCompleted) &&
    services.get(todoManagerKey).todos.some(({ isCompleted }) => isCompleted);
  await saveCsv(services, todos, isWithoutDone ? `已保存 ${todos.length} 条待办，不含已完成的` : '已保存');
}

/** Saves these todos as a file. False when nothing was saved: the user has turned away, or has been told why. */
export function exportTodosCsv(services: Services, todos: readonly TodoItem[]): Promise<boolean> {
  return saveCsv(services, todos, '已保存');
}

async function saveCsv(services: Services, todos: readonly TodoItem[], success: string): Promise<boolean> {
  const { userFiles, clock } = services.get(deviceKey);
  const toasts = services.get(toastCenterKey);
  try {
    const text = buildTodoCsv(todos, labelsOf(services));
    // 2027-01-06 gives 待办_20270106.csv.
    const name = `待办_${clock.today.formatDateKey().replaceAll('-', '')}.csv`;
    const isSaved = await userFiles.save(name, new TextEncoder().encode(text), 'text/csv');
    if (isSaved) toasts.showSuccessToast(success);
    return isSaved;
  } catch (error) {
    toasts.showErrorToast(`导出失败：${messageOf(error)}`);
    return false;
  }
}

/** Asks for a file and adds its todos. */
export async function importTodosCsv(services: Services): Promise<void> {
  const toasts = services.get(toastCenterKey);
  const labels = labelsOf(services);
  try {
    // Nothing picked leaves file undefined, and the import ends without a toast.
    const [file] = await services.get(deviceKey).userFiles.pick({ accept: ['.csv'] });
    if (!file) return;
    const outcome = await services.get(loadingOverlayKey).showWhile('正在导入...', async () => {
      const { read, missing } = parseTodoCsv(decodeCsvBytes(file.bytes), labels);
      const reminding = read.map(row => ({ ...row, todo: withUsualReminders(services, row.todo) }));
      const add = () => addImportedTodos(services.get(todoManagerKey), reminding, labels);
      const counts = await storedOrTold(services, add, '导入失败，请重试');
      // Rows that were neither added, ticked nor sorted were there already: of 3 rows with 1
      // ticked, 2 are known. If counts is falsy, it is passed on as the outcome and no summary
      // follows.
      return (
        counts && { ...counts, known: read.length - counts.added - counts.ticked - counts.sorted, missing }
      );
    });
    if (!outcome) return;
    const { added, ticked, sorted, known, missing } = outcome;
    const parts = [
      `已导入 ${added} 条待办`,
      ...(ticked > 0 ? [`${ticked} 条标为已完成`] : []),
      ...(sorted > 0 ? [`${sorted} 条归入了清单和标签`] : []),
      ...(known > 0 ? [`另有 ${known} 条已存在`] : []),
    ];
    if (missing.length === 0) toasts.showSuccessToast(parts.join('，'));
    else {
      const names = missing.map(name => `「${name}」`).join('');
      toasts.showToast(`${parts.join('，')}。这里没有的清单和标签没有带上：${names}`, {
        type: 'warning',
        milliseconds: longEnoughToRead,
      });
    }
  } catch (error) {
    // The message about the missing column is a full sentence that already says the import is
    // impossible, so it goes without the prefix.
    const isOtherFile = error instanceof TodoCsvFormatError;
    toasts.showErrorToast(isOtherFile ? error.message : `导入失败：${messageOf(error)}`);
  }
}

function labelsOf(services: Services): TodoLabels {
  return { accounts: services.get(todoAccountStoreKey), tags: services.get(todoTagManagerKey) };
}

/**
 * JavaScript can throw values that are not errors; these are turned into text.
 */
function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
