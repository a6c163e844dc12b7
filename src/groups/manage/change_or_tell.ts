import type { Services } from '../../app_state/services.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';

/** For changes without a form that would stay open. */
export async function changeOrTell(
  services: Services,
  change: () => Promise<void>,
  failure: string,
): Promise<boolean> {
  try {
    await change();
    return true;
  } catch (error) {
    // Why the database refused it, the store has said.
    if (!(error instanceof SqlError)) services.get(toastCenterKey).showErrorToast(failure);
    return false;
  }
}
