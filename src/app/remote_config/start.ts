import { appMomentsKey } from '../../app_state/app_moments.ts';
import { assistantEntryKey } from '../../app_state/assistant_entry.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import type { FolderStart } from '../../app_state/folder_start.ts';
import type { Services } from '../../app_state/services.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { eventSharerKey } from '../../exchange/share/event_sharer.ts';
import { RemoteConfigManager, remoteConfigKey } from './remote_config_manager.ts';

/** Starts the notices and switches of the service. Without a service there are none. */
export function startRemoteConfig(services: Services): FolderStart {
  const users = services.find(userManagerKey);
  if (!users) return {};
  const config = new RemoteConfigManager(services.get(deviceKey), users);
  services.provide(remoteConfigKey, config);
  services.get(eventSharerKey).pagesElsewhere = () => config.sharePages;
  const { isOffered: isAssistantOffered } = services.get(assistantEntryKey);
  config.listen(() => {
    isAssistantOffered.value = config.aiEnabled;
  });
  services.get(appMomentsKey).join('RemoteConfigManager', {
    // The start does not wait for an answer, which may never come.
    started: () => void config.refresh(),
  });
  const followNotices = async () => {
    const { StartupPopup } = await import('./startup_popup.ts');
    const popup = new StartupPopup(services, config);
    services.get(appMomentsKey).join('StartupPopup', {
      started() {
        popup.scheduleStartupPopup();
        config.listen(() => popup.scheduleStartupPopup());
      },
    });
  };
  return { stores: [config], later: [{ label: 'StartupPopup', run: followNotices }] };
}
