import type { CalendarAccountType } from '../../app_state/enumerations.ts';
import type { SyncQueueEntry } from '../../cloud/queue/sync_queue_entry.ts';

/** Why a server has not taken a change, as far as the user can do something about it. */
export function plainReason(
  { errorCode, errorMessage }: Pick<SyncQueueEntry, 'errorCode' | 'errorMessage'>,
  type: CalendarAccountType,
): string {
  if (errorCode === 401) {
    return type === 'caldav'
      ? '密码不正确，请在账号的“编辑”中重新输入'
      : '授权已失效，请在账号的菜单中重新授权';
  }
  return errorMessage?.includes('接口错误') ? `服务器不接受（${errorCode}）` : (errorMessage ?? '');
}
