/*
 * Reads the current banner again when the configuration, the session or the minute changes, and
 * fetches the code that draws it only once there is one.
 */
import { tickerKey } from '../../app_state/device_services.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useFetched } from '../../ui_common/state/use_fetched.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { remoteConfigKey } from './remote_config_manager.ts';

const fetchBanner = async () => (await import('./almanac_banner.tsx')).AlmanacBanner;

/** The place for a banner. It is empty unless the service has one for this user, now. */
export function AlmanacBannerPlace() {
  const config = useService(remoteConfigKey);
  const read = () => config.almanacBanner;
  const banner = useNotifier(config, read);
  useNotifier(useService(userManagerKey).sessionChangeCount, read);
  useNotifier(useService(tickerKey).minutes, read);
  const Banner = useFetched(fetchBanner, banner !== null);
  // The key gives a banner with another id a new element, and thus its own report.
  return Banner && banner && <Banner key={banner.id} banner={banner} />;
}
