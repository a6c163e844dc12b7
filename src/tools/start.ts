import { deviceKey } from '../app_state/device_services.ts';
import type { FolderStart } from '../app_state/folder_start.ts';
import type { Services } from '../app_state/services.ts';
import { userManagerKey } from '../cloud/session/user_manager.ts';
import { LifeSettingsStore, lifeSettingsKey } from './progress/life_settings.ts';

export function startTools(services: Services): FolderStart {
  const life = new LifeSettingsStore(services.get(deviceKey).preferences);
  services.provide(lifeSettingsKey, life);
  services.find(userManagerKey)?.birthdayRevision.listen(() => life.lifeSettingsChanged.increment());
  return {};
}
