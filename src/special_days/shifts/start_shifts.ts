import type { DataStore } from '../../app_state/data_store.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { changeEffectsKey } from '../../app_state/effects.ts';
import type { Services } from '../../app_state/services.ts';
import { ArrangeManager, arrangeManagerKey } from './store/arrange_manager.ts';

export function startShifts(services: Services): DataStore {
  const plans = new ArrangeManager(services.get(deviceKey).databases, services.get(changeEffectsKey));
  services.provide(arrangeManagerKey, plans);
  return plans;
}
