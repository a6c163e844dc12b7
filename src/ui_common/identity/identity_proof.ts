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
  /** Fails when the account's server cannot be asked. */
  verifyAccountPassword(password: string): Promise<boolean>;
  /** Where none is set, what leads to one. */
  readonly wayToOne?: { readonly label: string; readonly run: () => void };
}

export const accountPasswordKey = new ServiceKey<AccountPassword>('accountPassword');

/** Where nothing can be locked or opened. */
export function tellNoProof(services: Services): void {
  const action = services.find(accountPasswordKey)?.wayToOne;
  services
    .get(toastCenterKey)
    .showToast('设备不支持生物识别且未设置密码', { type: 'error', ...(action && { action }) });
}
