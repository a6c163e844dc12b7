import { appMomentsKey } from '../app_state/app_moments.ts';
import { deviceKey } from '../app_state/device_services.ts';
import { changeEffectsKey } from '../app_state/effects.ts';
import type { FolderStart } from '../app_state/folder_start.ts';
import type { Services } from '../app_state/services.ts';

export function startDemo(services: Services): FolderStart {
  if (services.get(deviceKey).isDemo) {
    services.get(appMomentsKey).join('DemoData', { started: () => seedDemo(services) });
  }
  return {};
}

/** Stores the examples. Their texts are fetched only here, since an ordinary start does not need them. */
async function seedDemo(services: Services): Promise<void> {
  const { seedDemoData } = await import('./seed_demo_data.ts');
  await services.get(changeEffectsKey).byApp(() => seedDemoData(services));
}
