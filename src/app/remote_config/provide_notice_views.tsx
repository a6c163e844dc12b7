/*
 * Registers the banner's place and the popup with the services; the popup's code is fetched when
 * first asked for, and no banner place is drawn without a remote configuration.
 */
import type { Services } from '../../app_state/services.ts';
import { almanacBannerKey } from '../../calendar_ui/almanac_tab/cards_of_day.tsx';
import { AlmanacBannerPlace } from './almanac_banner_place.tsx';
import { remoteConfigKey } from './remote_config_manager.ts';
import { remotePopupKey } from './remote_popup_key.ts';

export function provideNoticeViews(services: Services): void {
  services.provide(almanacBannerKey, () => services.find(remoteConfigKey) && <AlmanacBannerPlace />);
  services.provide(remotePopupKey, async () => {
    const { showRemotePopup } = await import('./remote_popup.tsx');
    return slot => showRemotePopup(services, slot);
  });
}
