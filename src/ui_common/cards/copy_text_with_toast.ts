import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { type ToastOwner, toastCenterKey } from '../feedback/toast_center.ts';

/** Copies a result and says whether that worked, unless the state that asked for it is gone by then. */
export async function copyTextWithToast(
  services: Services,
  text: string,
  owner: ToastOwner,
  success = '已复制',
): Promise<void> {
  const toasts = services.get(toastCenterKey);
  try {
    await services.get(deviceKey).clipboard.write({ text });
    toasts.showToast(success, { type: 'success', owner });
  } catch {
    toasts.showToast('复制失败，请重试', { type: 'error', owner });
  }
}
