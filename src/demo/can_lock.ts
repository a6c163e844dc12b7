import type { Services } from '../app_state/services.ts';
import { identityProofKey } from '../ui_common/identity/identity_proof.ts';

/** Where nobody could open them again, no examples are locked. */
export async function canLock(services: Services): Promise<boolean> {
  return (await services.find(identityProofKey)?.canAuthenticate()) ?? false;
}
