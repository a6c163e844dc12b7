import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { syncTriggersKey } from '../../cloud/live/sync_triggers.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { weatherServiceKey } from '../../weather/service/weather_service.ts';

const pause = 30_000;

/**
 * Refreshes the app when the user pulls at the top of a tab. Another pull soon after asks for nothing more, since all
 * is there.
 */
export class RefreshByHand {
  private refreshedAt = Number.NEGATIVE_INFINITY;

  constructor(private readonly services: Services) {}

  async run(): Promise<void> {
    const { services } = this;
    const { instant } = services.get(deviceKey).clock;
    if (Math.abs(instant - this.refreshedAt) < pause) return;
    this.refreshedAt = instant;
    const users = services.find(userManagerKey);
    if (users?.isSignedIn) return services.find(syncTriggersKey)?.syncAll();
    await services.get(weatherServiceKey).refresh({ force: true });
    if (users) services.get(toastCenterKey).showToast('未登录，登录后可同步云端数据');
  }
}
