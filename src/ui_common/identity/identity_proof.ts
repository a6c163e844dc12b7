import { ServiceKey } from '../../app_state/services.ts';

/** Tells the user from whoever else sits at the device. */
export interface IdentityProof {
  /** Where this is false nothing may be locked: nobody could open it again. */
  canAuthenticate(): Promise<boolean>;
  /** Asks each time, nothing is remembered. The reason is shown by the device, the title by a dialog of the app. */
  authenticateToOpenNote(reason: string, title: string): Promise<boolean>;
}

export const identityProofKey = new ServiceKey<IdentityProof>('identityProof');

/** What the user is told where nothing may be locked. */
export const noProofText = '设备不支持生物识别且未设置密码';

/** The password of the account that is signed in. */
export interface AccountPassword {
  /** False while nobody is signed in, and for accounts that have none. */
  readonly isSet: boolean;
  /** Fails when the account's server cannot be asked. */
  verifyAccountPassword(password: string): Promise<boolean>;
}

export const accountPasswordKey = new ServiceKey<AccountPassword>('accountPassword');
