import type { Device } from '../../platform/device.ts';
import type { DatabaseRepair } from '../../platform/sqlite.ts';
import type { ToastCenter } from '../../ui_common/feedback/toast_center.ts';
import { writeFailureText } from './write_failure_text.ts';

const contents: Readonly<Record<string, string>> = {
  'events.db': '日程',
  'accounts.db': '日历列表',
  'todos.db': '待办',
  'todo_accounts.db': '待办清单',
  'todo_tag.db': '待办标签',
  'notes.db': '便签',
  'note_groups.db': '便签分组',
  'records.db': '追踪',
  'record_groups.db': '追踪分组',
  'record_tags.db': '追踪标签',
  'holiday.db': '节日',
  'arranges.db': '排班',
};

const longEnoughToRead = 10_000;

interface StoredData {
  readonly databases: Pick<Device['databases'], 'repairs'>;
  readonly saveProblem: Device['saveProblem'];
}

/**
 * Says what the host has found out about the user's files: that some were damaged, or that nothing can be saved. Only one
 * message is in sight at a time, so each names all of it.
 */
export function tellAboutData({ databases, saveProblem }: StoredData, toasts: ToastCenter): void {
  const problem = saveProblem ? [`${writeFailureText(saveProblem)}。已有的内容可以照常查看`] : [];
  const tell = () => {
    const { value } = databases.repairs;
    const repairs = value.length > 0 ? [`${value.map(repairText).join('；')}。原文件保留在数据文件夹中`] : [];
    const text = [...problem, ...repairs].join('\n');
    toasts.showToast(text, { type: 'warning', milliseconds: longEnoughToRead });
  };
  tell();
  databases.repairs.listen(tell);
}

function repairText({ name, savedRows }: DatabaseRepair): string {
  return `${contents[name] ?? '数据'}文件曾经损坏，已找回 ${savedRows} 条`;
}
