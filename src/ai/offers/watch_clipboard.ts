import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { clipboardOffers } from './clipboard_offers.ts';

/**
 * Switches the offers of copied texts on or off. The browser asks the user whether the app may read the clipboard;
 * without that they stay off.
 */
export async function watchClipboard(services: Services, isOn: boolean): Promise<void> {
  if (isOn) {
    try {
      const content = await services.get(deviceKey).clipboard.read();
      clipboardOffers(services).pass(content?.text ?? '');
    } catch {
      const text = '浏览器没有允许读取剪贴板，未能开启。请在浏览器的网站设置里允许后再试';
      services.get(toastCenterKey).showWarningToast(text);
      return;
    }
  } else {
    clipboardOffers(services).offer.value = null;
  }
  services.get(appSettingsKey).change({ autoWatchClipboard: isOn });
}
