import type { Services } from '../../app_state/services.ts';
import type { UserManager } from '../../cloud/session/user_manager.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { loadingOverlayKey } from '../../ui_common/feedback/loading_overlay.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';

const whatGoes =
  '如果放弃，没有上传的修改和生理周期记录会丢失。云端的内容不变；只存在本机的内容会保留，归入新登录的账号。';
const whatMayGo = '如果现在登录，本机会清除原账号的内容，云端没有的可能找不回来。';

/** Wherever a sign-out has begun, the user sees that it runs and why it has failed, and nothing is typed meanwhile. */
export function followSignOut(services: Services, users: UserManager): void {
  const { signingOut, signOutError } = users;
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
  users.askToGiveUp = (refusal, what) =>
    services.get(presenterKey).showConfirmDialog({
      ...(what === 'unsent'
        ? { title: '放弃原账号的修改？', message: `${refusal}。\n\n${whatGoes}`, confirmLabel: '放弃并登录' }
        : { title: '现在切换账号？', message: `${refusal}。\n\n${whatMayGo}`, confirmLabel: '仍要登录' }),
      destructive: true,
    });
}
