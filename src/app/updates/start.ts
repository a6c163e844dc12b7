import { appMomentsKey } from '../../app_state/app_moments.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import type { FolderStart } from '../../app_state/folder_start.ts';
import type { Services } from '../../app_state/services.ts';
import { updateCheckKey } from '../../app_state/update_check.ts';
import { StartOnce } from '../../base/async/start_once.ts';
import { statutoryDayTableKey } from '../../calendar_core/days/statutory_day_table.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { WorkStateCache } from './work_state_cache.ts';

export function startUpdates(services: Services): FolderStart {
  const daysOff = new WorkStateCache(services.get(deviceKey).preferences, services.get(statutoryDayTableKey));
  const opened = new StartOnce(async () => {
    const { WorkState } = await import('./work_state.ts');
    return new WorkState(services, daysOff);
  });
  if (services.find(userManagerKey)) {
    services.provide(updateCheckKey, {
      checkForUpgradeManually: async page => (await opened.run()).checkForUpgradeManually(page),
    });
  }
  const follow = async () => {
    const workState = await opened.run();
    services.get(appMomentsKey).join('WorkState', {
      // The start does not wait for an answer, which may never come.
      started: () => void workState.checkOnForeground(),
      back: () => void workState.checkOnForeground(),
    });
  };
  return {
    first: [{ label: 'WorkStateCache', run: () => daysOff.ensureLoaded() }],
    later: [{ label: 'WorkState', run: follow }],
  };
}
