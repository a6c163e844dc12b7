import { appMomentsKey } from '../../app_state/app_moments.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { UsageEvents } from '../../app_state/usage_events.ts';
import { countsUsage } from '../../app_state/usage_reports.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import type { NotedEvent } from './stat_manager.ts';

/** Notes what is used. The code that reports it is fetched when the first page is there. */
export function startStatistics(services: Services): UsageEvents {
  const device = services.get(deviceKey);
  const noted: NotedEvent[] = [];
  services.get(appMomentsKey).join('StatManager', {
    started() {
      if (!countsUsage(device)) return;
      import('./stat_manager.ts')
        .then(({ StatManager }) => new StatManager(services, noted).start())
        .catch(error => console.error('[StatManager]', error));
    },
  });
  return {
    record(name, parameters = {}) {
      if (!countsUsage(device)) return;
      const users = services.find(userManagerKey);
      const userId = (users?.isSignedIn && users.currentUser?.id) || 0;
      noted.push({ name, parameters, instant: device.clock.instant, userId });
    },
  };
}
