import type { Services } from '../app_state/services.ts';
import { identityProofKey } from '../ui_common/identity/identity_proof.ts';

/** Whether examples can be locked. They are not where nobody could open them again. */
export async function canLock(services: Services): Promise<boolean> {
  return (await services.find(identityProofKey)?.canAuthenticate()) ?? false;
}
