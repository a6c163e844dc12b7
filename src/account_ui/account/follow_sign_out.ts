import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { UserManager } from '../../cloud/session/user_manager.ts';
import { loadingOverlayKey } from '../../ui_common/feedback/loading_overlay.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';

/** All of the account is stored by then. What else is under way may wait for a server, in milliseconds. */
const longestSaving = 5_000;

/** Wherever a sign-out has begun, the user sees that it runs and why it has failed, and nothing is typed meanwhile. */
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
  // Searches, filters, forms and notes that are open would meet the next one who sits down here.
  accountLeft.listen(() => {
    const { clock, windows } = services.get(deviceKey);
    const atLatest = new Promise<void>(resolve => clock.after(longestSaving, resolve));
    void services.get(loadingOverlayKey).showWhile('请稍候...', () => windows.restart(atLatest));
  });
}
