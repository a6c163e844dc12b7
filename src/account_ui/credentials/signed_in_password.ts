import type { Services } from '../../app_state/services.ts';
import type { UserManager } from '../../cloud/session/user_manager.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import type { AccountPassword } from '../../ui_common/identity/identity_proof.ts';
import { isDemoPassword } from '../sign_in/demo_account.ts';
import { openSignInPage } from '../sign_in/open_sign_in_page.ts';
import { openPasswordPage } from './open_password_page.ts';

const wrongPassword = -3;

/** Lets the account's password open what is locked. */
export class SignedInPassword implements AccountPassword {
  constructor(
    private readonly services: Services,
    private readonly users: UserManager,
  ) {}

  get isSet(): boolean {
    const { currentUser, isDemoSession, isSignedIn } = this.users;
    return isSignedIn && (isDemoSession || currentUser?.hasPassword === true);
  }

  get isOutOfReach(): boolean {
    const { isSessionExpired, currentUser } = this.users;
    return isSessionExpired && currentUser?.hasPassword === true;
  }

  get wayToOne() {
    const { services } = this;
    return this.users.isSignedIn
      ? {
          label: '设置密码',
          run: () => void openPasswordPage(services, { title: '设置密码', mode: 'loggedIn' }),
        }
      : { label: '登录', run: () => void openSignInPage(services) };
  }

  async verifyAccountPassword(password: string): Promise<boolean> {
    const { users } = this;
    if (!this.isSet) return false;
    if (users.isDemoSession) return isDemoPassword(password);
    const { updatePassword } = await import('./credential_requests.ts');
    const { ok, code, message, data } = await updatePassword(users, password, password);
    if (ok || code === wrongPassword) return ok;
    throw data && message ? new RefusedChangeError(message) : new Error(String(message));
  }
}
