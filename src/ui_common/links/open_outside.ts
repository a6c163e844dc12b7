import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { toastCenterKey } from '../feedback/toast_center.ts';

/** Opens an address in the user's own browser, or says that nothing could be opened. */
export async function openOutside(services: Services, address: string): Promise<void> {
  const opened = await services
    .get(deviceKey)
    .links.open(address)
    .catch(() => false);
  if (!opened) services.get(toastCenterKey).showErrorToast('无法打开链接');
}
