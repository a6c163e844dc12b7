import { PageKey, pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import { syncErrorMessage } from '../../cloud/result_codes.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';

export interface SignInPageInput {
  readonly onClosed: () => void;
}

export const signInPageKey = new PageKey<SignInPageInput>('sign_in');

/** Opens the page to sign in. Resolves when it is closed, whether or not somebody is signed in by then. */
export function openSignInPage(services: Services): Promise<void> {
  return new Promise(onClosed => {
    services.get(pageOpenerKey).open(signInPageKey, { onClosed });
  });
}

export async function ensureSignedIn(services: Services): Promise<boolean> {
  const users = services.find(userManagerKey);
  if (!users || users.isSignedIn) return users !== null;
  if (users.isSessionExpired) {
    const message = users.takeSessionExpiredMessage() ?? syncErrorMessage(401);
    services.get(toastCenterKey).showOverlayToast(message);
  }
  await openSignInPage(services);
  return users.isSignedIn;
}
