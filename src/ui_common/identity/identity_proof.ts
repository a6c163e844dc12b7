import { ServiceKey, type Services } from '../../app_state/services.ts';
import { toastCenterKey } from '../feedback/toast_center.ts';

/** Tells the user from whoever else sits at the device. */
export interface IdentityProof {
  /** Where this is false nothing may be locked: nobody could open it again. */
  canAuthenticate(): Promise<boolean>;
  /** Asks each time, nothing is remembered. The reason is shown by the device, the title by a dialog of the app. */
  authenticateToOpenNote(reason: string, title: string): Promise<boolean>;
}

export const identityProofKey = new ServiceKey<IdentityProof>('identityProof');

/** The password of the account that is signed in. */
export interface AccountPassword {
  /** False while nobody is signed in, and for accounts that have none. */
  readonly isSet: boolean;
  /** There is one, but the session has ended in which it could be asked for. */
  readonly isOutOfReach?: boolean;
  /** Fails when the account's server cannot be asked. */
  verifyAccountPassword(password: string): Promise<boolean>;
  /** Where none is set, what leads to one. */
  readonly wayToOne?: { readonly label: string; readonly run: () => void };
}

export const accountPasswordKey = new ServiceKey<AccountPassword>('accountPassword');

/** Where nothing can be locked or opened. */
export function tellNoProof(services: Services, purpose: '加锁' | '打开'): void {
  const { isOutOfReach, wayToOne: action } = services.find(accountPasswordKey) ?? {};
  const text = isOutOfReach ? `登录已过期，重新登录后可以${purpose}` : '设备不支持生物识别且未设置密码';
  services.get(toastCenterKey).showToast(text, { type: 'error', ...(action && { action }) });
}
