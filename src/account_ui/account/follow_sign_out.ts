import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { UserManager } from '../../cloud/session/user_manager.ts';
import { loadingOverlayKey } from '../../ui_common/feedback/loading_overlay.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';

/**
 * How long the window waits for a server before it loads its page anew, in milliseconds. All of the account is stored
 * by then.
 */
const longestSaving = 5_000;

/** Shows that a sign-out runs and why it has failed, wherever it has begun. Nothing can be typed meanwhile. */
export function followSignOut(services: Services, users: UserManager): void {
  const { signingOut, signOutError, accountLeft } = users;
  const whenOver = () =>
    new Promise<void>(resolve => {
      const stop = signingOut.listen(() => {
        stop();
        resolve();
      });
    });
  signingOut.listen(() => {
    if (signingOut.value) void services.get(loadingOverlayKey).showWhile('正在退出账号...', whenOver);
  });
  signOutError.listen(() => {
    if (signOutError.value !== null) services.get(toastCenterKey).showErrorToast(signOutError.value);
  });
  // Loads the page anew: open searches, filters, forms and notes would otherwise meet the next user who sits down here.
  accountLeft.listen(() => {
    const { clock, windows } = services.get(deviceKey);
    const atLatest = new Promise<void>(resolve => clock.after(longestSaving, resolve));
    void services.get(loadingOverlayKey).showWhile('请稍候...', () => windows.restart(atLatest));
  });
}
