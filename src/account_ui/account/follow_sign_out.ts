import type { Services } from '../../app_state/services.ts';
import type { UserManager } from '../../cloud/session/user_manager.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { loadingOverlayKey } from '../../ui_common/feedback/loading_overlay.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';

const whatGoes =
  '也可以放弃这些修改：云端保持不变，本机对云端内容的未上传修改和未上传的生理周期记录会丢失；其他从未上传过的内容留在本机，归新登录的账号。';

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
  users.askToGiveUp = refusal =>
    services.get(presenterKey).showConfirmDialog({
      ...{ title: '放弃原账号的修改？', message: `${refusal}。\n\n${whatGoes}` },
      ...{ confirmLabel: '放弃并登录', destructive: true },
    });
}
