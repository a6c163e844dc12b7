/*
 * Starts the cycle feature: creates its store, makes it available to other services and hands it
 * back for the folder start.
 */
import { appMomentsKey } from '../app_state/app_moments.ts';
import { deviceKey } from '../app_state/device_services.ts';
import { changeEffectsKey } from '../app_state/effects.ts';
import type { FolderStart } from '../app_state/folder_start.ts';
import type { Services } from '../app_state/services.ts';
import { startCycleSync } from './cloud/start_cycle_sync.ts';
import { startCycleReminder } from './reminder/start_reminder.ts';
import { CycleManager, cycleManagerKey } from './store/cycle_manager.ts';

export function startCycle(services: Services): FolderStart {
  const { databases, clock } = services.get(deviceKey);
  const cycles = new CycleManager({ databases, clock, effects: services.get(changeEffectsKey) });
  // Sync and reminder are given nothing but `services`, so the manager is provided before they
  // start.
  services.provide(cycleManagerKey, cycles);
  startCycleSync(services);
  startCycleReminder(services);
  // The rebuild of the reminder is not run here but joined to the `started` moment.
  services.get(appMomentsKey).join(cycles.label, { started: () => cycles.scheduleReminderRebuild() });
  return { stores: [cycles] };
}
