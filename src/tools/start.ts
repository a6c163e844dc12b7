import { deviceKey } from '../app_state/device_services.ts';
import type { FolderStart } from '../app_state/folder_start.ts';
import type { Services } from '../app_state/services.ts';
import { LifeSettingsStore, lifeSettingsKey } from './progress/life_settings.ts';

export function startTools(services: Services): FolderStart {
  services.provide(lifeSettingsKey, new LifeSettingsStore(services.get(deviceKey).preferences));
  return {};
}
