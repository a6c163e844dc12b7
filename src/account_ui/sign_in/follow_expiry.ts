import type { Services } from '../../app_state/services.ts';
import type { UserManager } from '../../cloud/session/user_manager.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { openSignInPage } from './open_sign_in_page.ts';

/** Asks the user what to do when the service has ended the session. What is open stays as it is. */
export function followExpiry(services: Services, users: UserManager): void {
  let isAsking = false;
  users.sessionExpiryCount.listen(async () => {
    // Code that has ended the session itself also tells the user, and takes this message before.
    await null;
    if (isAsking) return;
    const message = users.takeSessionExpiredMessage();
    if (message === null) return;
    isAsking = true;
    const signsIn = await services.get(presenterKey).showConfirmDialog({
      title: '登录已过期',
      message: `${message}\n\n云同步和云端提醒已暂停，本地数据不会丢失。请重新登录后恢复同步。`,
      confirmLabel: '重新登录',
      cancelLabel: '稍后处理',
      isSudden: true,
    });
    isAsking = false;
    if (!users.isSessionExpired) return;
    if (signsIn) await openSignInPage(services);
    else services.get(toastCenterKey).showOverlayToast('云同步已暂停，请重新登录');
  });
}
