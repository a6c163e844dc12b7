import type { SyncEntityType, SyncOperationType } from '../../app_state/enumerations.ts';
import { shortened } from '../../base/text/shortened.ts';
import type { ConfirmQuestion } from '../../ui_common/dialogs/layer.ts';
import type { Color } from '../../ui_common/look/color.ts';
import type { SyncQueueEntry } from '../queue/sync_queue_entry.ts';
import type { WaitingChanges } from '../unsent/waiting_changes.ts';

interface KindTexts {
  readonly kind: string;
  /** The kind where nothing else is known of the record. */
  readonly short?: string;
  readonly deleted: string;
  /** The title of records without a name of their own. */
  readonly unnamed?: string;
}

const kinds: Readonly<Record<SyncEntityType, KindTexts>> = {
  event: { kind: '日程', deleted: '(日程已删除)' },
  todo: { kind: '待办', deleted: '(待办已删除)' },
  category: { kind: '日历分类', short: '分类', deleted: '(分类已删除)' },
  record: { kind: '记录', deleted: '(记录已删除)' },
  note: { kind: '便签', deleted: '(便签已删除)' },
  arrange: { kind: '排班', deleted: '(排班已删除)' },
  todoList: { kind: '待办清单', deleted: '(清单已删除)' },
  todoTag: { kind: '标签', deleted: '(标签已删除)' },
  recordCategory: { kind: '记录分类', deleted: '(记录分类已删除)' },
  course: { kind: '课程表', deleted: '', unnamed: '课程调整' },
  noteGroup: { kind: '便签分组', deleted: '', unnamed: '默认分组' },
  recordGroup: { kind: '追踪分组', deleted: '', unnamed: '默认分组' },
  recordTag: { kind: '追踪标签', deleted: '', unnamed: '默认分组' },
};

export const operations: Readonly<
  Record<SyncOperationType, { readonly label: string; readonly color: Color }>
> = {
  create: { label: '新建', color: 0xff27ae60 },
  update: { label: '更新', color: 0xff2979ff },
  delete: { label: '删除', color: 0xffe53935 },
};

/** A title may be a whole pasted page. */
const longestTitle = 80;

/** What the user calls the record now. For a deleted one it is what it was called, as far as anybody knows. */
export function syncQueueEntryTargetName(changes: WaitingChanges, entry: SyncQueueEntry): string {
  const { deleted, unnamed = '无标题' } = kinds[entry.entityType];
  const title = shortened(changes.recordOf(entry).title.trim(), longestTitle);
  if (entry.isDeletion && deleted) return [title, deleted].filter(Boolean).join(' ');
  return title || unnamed;
}

export function syncQueueEntryKindLabel(changes: WaitingChanges, entry: SyncQueueEntry): string {
  const { kind, short = kind } = kinds[entry.entityType];
  const place = changes.recordOf(entry).place.filter(Boolean);
  return place.length > 0 ? [kind, ...place].join(' · ') : short;
}

type ChangeTone = 'sending' | 'failed' | 'waiting' | 'queued' | 'done';

export interface ChangeStatus {
  readonly tone: ChangeTone;
  readonly text: string;
}

/** What stands on the card of a change. `now` is an instant. */
export function statusOfChange(entry: SyncQueueEntry, isSending: boolean, now: number): ChangeStatus {
  const { errorMessage, retryCount, nextRetryTime } = entry;
  if (isSending) return { tone: 'sending', text: '同步中...' };
  const left = retryCount > 0 && nextRetryTime ? nextRetryTime.instant - now : 0;
  const retry = left > 0 && `${waitText(left)}后自动重试`;
  if (errorMessage) {
    // Many texts end with "…，将自动重试". When that will be is better to know.
    const reason = errorMessage.replace(/(?:，[将请][^，]*[重再]试)?。?$/, '');
    return { tone: 'failed', text: retry ? `${reason}，${retry}` : errorMessage };
  }
  return retry ? { tone: 'waiting', text: retry } : { tone: 'queued', text: '排队中' };
}

function waitText(milliseconds: number): string {
  const seconds = Math.max(Math.trunc(milliseconds / 1000), 1);
  if (seconds < 60) return `${seconds}秒`;
  const minutes = Math.round(seconds / 60);
  return minutes < 60 ? `${minutes}分钟` : `${Math.round(minutes / 60)}小时`;
}

/** The question before the user gives a change up. */
export function removalQuestion(
  changes: WaitingChanges,
  entry: SyncQueueEntry,
  isNeeded = false,
): ConfirmQuestion {
  const { operationType } = entry;
  const title = shortened(changes.recordOf(entry).title.trim(), 20);
  const name = title ? `「${title}」` : '这项更改';
  if (changes.isOutside(entry)) return outsideQuestion(name, operationType);
  if (isNeeded) {
    const message = `${name}上传后，其中的内容才能同步。不再需要时，可以直接删除它。`;
    return { title: '暂时不能移除', message, confirmLabel: '知道了', isNotice: true };
  }
  const messages: Readonly<Record<SyncOperationType, string>> = {
    create: `${name}将留在本机，暂不上传。再次修改后会上传。`,
    update: `${name}的更改将留在本机，暂不上传。再次修改时会一起上传；其他设备修改它或退出登录后，以云端内容为准。`,
    delete: `${name}不再删除，并会重新出现在本机。`,
  };
  return { title: '不再同步这项更改？', message: messages[operationType], confirmLabel: '移除' };
}

/** The question for a linked account. There, another program may have other plans: the server's version counts. */
function outsideQuestion(name: string, operation: SyncOperationType): ConfirmQuestion {
  const messages: Readonly<Record<SyncOperationType, string>> = {
    create: `${name}还没有上传到日历账号。移除后会留在「默认」日历；如果是循环日程中的一天，则恢复原来的安排。`,
    update: `${name}将恢复为日历账号中的内容，这次修改不再保留。`,
    delete: `${name}不再删除，并会重新出现在本机。`,
  };
  return { title: '移除未同步的更改？', message: messages[operation], confirmLabel: '移除' };
}
