/*
 * Imports the device's calendars behind a loading overlay: it signs in, adds the account if it is
 * not there yet, then forces a sync whose marks drive the percentage. Errors are caught in the
 * outer function and become a toast, so success is told only after the whole sequence.
 */
import type { Services } from '../../app_state/services.ts';
import { reportFeatureAction, usageEventsKey } from '../../app_state/usage_events.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { syncMarksKey } from '../../events/calendars/sync_marks.ts';
import { loadingOverlayKey, type ReportProgress } from '../../ui_common/feedback/loading_overlay.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { accountSyncKey } from '../sync/account_sync.ts';
import { addLinkedAccount } from '../ui/link_account.ts';
import { tellAdded } from '../ui/tell_added.ts';
import { systemAccount } from './system_account.ts';

/** Links the calendars of the device, or fetches them anew. The user hears how it went. */
export async function importSystemCalendar(services: Services, onLinked?: () => void): Promise<void> {
  try {
    await services
      .get(loadingOverlayKey)
      .showWhile('正在导入系统日历 0%', report => fetchAll(services, report));
    onLinked?.();
    tellAdded(services, '系统日历已导入');
    reportFeatureAction(services.get(usageEventsKey), 'schedule', 'import_system_calendar');
  } catch (error) {
    console.error('[importSystemCalendar]', error);
    const text = await services.get(accountSyncKey).describeError('system', error);
    services.get(toastCenterKey).showErrorToast(`系统日历授权失败: ${text}`);
  }
}

async function fetchAll(services: Services, report: ReportProgress): Promise<void> {
  const { id } = systemAccount;
  const sync = services.get(accountSyncKey);
  const marks = services.get(syncMarksKey);
  const calendars = services.get(calendarAccountManagerKey);
  const tell = (text: string, done: number) => report(`${text} ${Math.round(100 * done)}%`, done);
  tell('正在导入系统日历', 0);
  // Without an answer there is nothing to link.
  await sync.signIn(systemAccount);
  // A repeated import finds the account already there and goes straight to the sync.
  const isLinked = calendars.findAccount(id) !== null;
  if (!isLinked) await addLinkedAccount(services, systemAccount);
  const stopListening = marks.revision.listen(() => {
    const { done, total } = marks.accountSyncProgress(id) ?? { done: 0, total: 0 };
    // Without progress marks or calendars the last text stays, and the division below never meets
    // a zero.
    if (total === 0) return;
    const current = calendars.findAccount(id)?.calendars.find(one => marks.isCalendarSyncing(one));
    // The calendar in work counts as the next one: with 2 of 5 done it reads 3/5.
    const text = current ? `正在导入 ${current.name} (${done + 1}/${total})` : `已导入 ${done}/${total}`;
    // The sync fills 8% to 98%: 2 of 4 done gives 0.08 + 0.45, shown as 53%.
    tell(text, 0.08 + (0.9 * done) / total);
  });
  // Listening ends on failure too, while the 100% below is reported only on success.
  await sync.syncAccountOnce(systemAccount, { force: true }).finally(stopListening);
  tell('系统日历导入完成', 1);
}
