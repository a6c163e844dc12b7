import { ServiceKey } from '../../app_state/services.ts';

/** Tells the user from whoever else sits at the device. */
export interface IdentityProof {
  /** Where this is false nothing may be locked: nobody could open it again. */
  canAuthenticate(): Promise<boolean>;
  /** Asks each time, nothing is remembered. The reason is shown by the device, the title by a dialog of the app. */
  authenticateToOpenNote(reason: string, title: string): Promise<boolean>;
}

export const identityProofKey = new ServiceKey<IdentityProof>('identityProof');
