/*
 * Creates one store of shift plans, provides it to other services and adds it to the sync queue
 * right away. The cloud engine gets the same store only when the returned `later` task runs.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import { changeEffectsKey } from '../../app_state/effects.ts';
import type { FolderStart } from '../../app_state/folder_start.ts';
import type { Services } from '../../app_state/services.ts';
import { cloudEngineKey } from '../../cloud/cloud_engine.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import { ArrangeManager, arrangeManagerKey } from './store/arrange_manager.ts';
import { syncedPlans } from './store/synced_plans.ts';

export function startShifts(services: Services): FolderStart {
  const plans = new ArrangeManager(services.get(deviceKey).databases, services.get(changeEffectsKey));
  services.provide(arrangeManagerKey, plans);
  services.get(syncQueueManagerKey).addKind(syncedPlans(plans));
  // The import stands inside the function, so the cloud module is loaded when this task runs and
  // not during the start.
  const joinCloud = async () => {
    const { cloudPlans } = await import('../cloud/cloud_plans.ts');
    services.get(cloudEngineKey).addKind(cloudPlans(plans));
  };
  return { stores: [plans], later: [{ label: 'CloudPlans', run: joinCloud }] };
}
