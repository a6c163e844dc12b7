import { ServiceKey, type Services } from '../../app_state/services.ts';
import { toastCenterKey } from '../feedback/toast_center.ts';

/** Tells the user from whoever else sits at the device. */
export interface IdentityProof {
  /**
   * Whether the user can be asked for a proof. Where this is false nothing may be locked: nobody could open it again.
   */
  canAuthenticate(): Promise<boolean>;
  /**
   * Asks for a proof each time, nothing is remembered. The reason is shown by the device, the title by a dialog of the
   * app.
   */
  authenticateToOpenNote(reason: string, title: string): Promise<boolean>;
}

export const identityProofKey = new ServiceKey<IdentityProof>('identityProof');

/** The password of the account that is signed in. */
export interface AccountPassword {
  /** Whether there is a password. False while nobody is signed in, and for accounts that have none. */
  readonly isSet: boolean;
  /** Whether there is a password that cannot be asked for, because the session has ended. */
  readonly isOutOfReach?: boolean;
  /** Tells whether this is the password. Fails when the account's server cannot be asked. */
  verifyAccountPassword(password: string): Promise<boolean>;
  /** What leads to a password, where none is set. */
  readonly wayToOne?: { readonly label: string; readonly run: () => void };
}

export const accountPasswordKey = new ServiceKey<AccountPassword>('accountPassword');

/** Says why something cannot be locked or opened here. */
export function tellNoProof(services: Services, purpose: '加锁' | '打开'): void {
  const { isOutOfReach, wayToOne: action } = services.find(accountPasswordKey) ?? {};
  const text = isOutOfReach ? `登录已过期，重新登录后可以${purpose}` : '设备不支持生物识别且未设置密码';
  services.get(toastCenterKey).showToast(text, { type: 'error', ...(action && { action }) });
}
