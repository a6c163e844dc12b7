/*
 * Asks the user to confirm, then deletes the account behind a loading overlay and records that it
 * was done. The question also says how many changes would be lost because they are still waiting
 * to be uploaded.
 */
import type { Services } from '../../../app_state/services.ts';
import { usageEventsKey } from '../../../app_state/usage_events.ts';
import { syncQueueManagerKey } from '../../../cloud/queue/sync_queue_manager.ts';
import { presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import { loadingOverlayKey } from '../../../ui_common/feedback/loading_overlay.ts';
import { tellNotStored } from '../../../ui_common/feedback/stored_or_told.ts';
import type { CalendarAccount } from '../calendar_account.ts';
import { calendarDeleter } from '../calendar_deleter.ts';

/** Deletes an account with all that it has brought, once the user has agreed. */
export async function deleteCalendarAccount(services: Services, account: CalendarAccount): Promise<void> {
  const { id, type, displayName } = account;
  const ids = new Set(account.calendars.map(calendar => calendar.id));
  // Without a sync queue nothing counts as waiting, and the question leaves out the sentence about
  // lost changes.
  const waiting = services.find(syncQueueManagerKey)?.waiting ?? [];
  // Counts changes, not calendars: 3 waiting changes in one calendar of the account give 3.
  const unsent = waiting.filter(({ categoryId }) => ids.has(categoryId)).length;
  const lost = unsent > 0 ? `\n其中 ${unsent} 项更改还没有上传，删除后会丢失。` : '';
  const message = `确定要删除账号「${displayName}」吗？\n该账号下的所有日历数据将一并删除，且无法恢复。${lost}`;
  // Up to here nothing has been changed, so a refusal can simply return.
  if (!(await services.get(presenterKey).showDeleteConfirmDialog(message, '删除日历账号'))) return;
  try {
    await services
      .get(loadingOverlayKey)
      .showWhile('正在删除账号...', () => calendarDeleter(services).deleteAccount(id));
    // Reached only when the deletion has succeeded, so failed attempts are not recorded.
    services.get(usageEventsKey).record('delete_calendar_account', { type });
  } catch (error) {
    // The error ends here and the caller's promise still resolves, so a caller cannot tell a
    // failure from a refusal or a success.
    tellNotStored(services, error, '删除账号失败，请稍后重试。');
  }
}
