import { appMomentsKey } from '../../app_state/app_moments.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';

/** The preference that says that an account was deleted, and the user has not been told yet. */
const untoldKey = 'account_deletion_untold';

/**
 * Notes that an account was deleted. The window loads its page anew when an account leaves, so only the next page can
 * say it.
 */
export function tellOfDeletionLater(services: Services): Promise<void> {
  return writeUntold(services, true);
}

/** Says that an account was deleted, if that was noted before this page was loaded. */
export function tellOfDeletion(services: Services): void {
  if (!services.get(deviceKey).preferences.getBool(untoldKey)) return;
  services.get(appMomentsKey).join('DeletedAccount', {
    started() {
      services.get(toastCenterKey).showSuccessToast('账号已删除');
      return writeUntold(services, null);
    },
  });
}

/** Stores the note. A failure holds nobody up. */
async function writeUntold(services: Services, value: true | null): Promise<void> {
  await services
    .get(deviceKey)
    .preferences.write({ [untoldKey]: value })
    .catch(error => console.error('[DeletedAccount]', error));
}
