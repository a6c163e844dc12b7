/*
 * Carries out a manual sync for the panel's button, checking in turn that sync isn't paused, that
 * somebody is signed in and that the overview accepts the request. The first obstacle ends it, and
 * an error of the request becomes a toast, not a rejection.
 */
import { accountEntryKey } from '../../app_state/account_entry.ts';
import type { Services } from '../../app_state/services.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { PullError } from '../pull/pull_error.ts';
import { userManagerKey } from '../session/user_manager.ts';
import { syncOverviewKey } from '../unsent/sync_overview.ts';

export const syncFailed = '同步暂未完成，请稍后重试';

/** Does what 立即更新 says, and tells the user what prevents it. */
export async function syncNowFromPanel(services: Services): Promise<void> {
  const toasts = services.get(toastCenterKey);
  const users = services.get(userManagerKey);
  const overview = services.get(syncOverviewKey);
  if (overview.status === 'paused') {
    toasts.showOverlayToast('云同步已关闭');
    return;
  }
  // Comes after the pause check, so that nobody is asked to sign in for a sync that is off.
  if (!users.isSignedIn && !(await services.get(accountEntryKey).ensureSignedIn())) return;
  try {
    const isAsked = await overview.requestManualSync();
    if (!isAsked) toasts.showOverlayToast('刚刚已尝试同步，请稍后再刷新');
  } catch (error) {
    console.error('[syncNowFromPanel]', error);
    toasts.showErrorToast(error instanceof PullError ? error.message : syncFailed);
  }
}
