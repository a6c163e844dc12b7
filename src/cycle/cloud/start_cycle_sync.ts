import { appMomentsKey } from '../../app_state/app_moments.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { cloudEngineKey } from '../../cloud/cloud_engine.ts';
import { syncTriggersKey } from '../../cloud/live/sync_triggers.ts';
import { accountDataKey } from '../../cloud/session/sign_out/account_data.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { syncOverviewKey } from '../../cloud/unsent/sync_overview.ts';
import { cycleManagerKey } from '../store/cycle_manager.ts';
import { CycleSync, cycleSyncKey } from './cycle_sync.ts';

/** Starts the sync of periods, where there is a service. The examples belong to nobody. */
export function startCycleSync(services: Services): void {
  const users = services.find(userManagerKey);
  const { clock, isDemo } = services.get(deviceKey);
  if (!users || isDemo) return;
  const cycles = services.get(cycleManagerKey);
  const engine = services.get(cloudEngineKey);
  const sync = new CycleSync({ clock, users, cycles, settings: services.get(appSettingsKey) });
  services.provide(cycleSyncKey, sync);
  users.sessionChangeCount.listen(() => cycles.openAccount(users.currentUser?.id ?? null));
  services.find(accountDataKey)?.join('清理个人记录', {
    hasUnsent: () => cycles.unsentRows.length > 0,
    // Each account sees only its own records here. What it has not sent, or the cloud may lack, just stays.
    remove: ({ userId, isDeleted, isLastCopy }) =>
      userId !== null && (isDeleted || !isLastCopy) && cycles.removeAccount(userId, isDeleted),
    move: (formerId, userId) => cycles.moveAccount(formerId, userId),
  });
  const overview = services.find(syncOverviewKey);
  if (overview) overview.periods = sync;
  services.get(appMomentsKey).join('PersonalRecordsSync', {
    started() {
      cycles.revision.listen(() => sync.recordsChanged());
      // Whatever lets the other kinds of records begin concerns periods, too.
      engine.changes.listen(() => {
        if (engine.isPulling) void sync.syncCycleData();
      });
      services.find(syncTriggersKey)?.periodNotices.listen(() => void sync.syncCycleData());
      void sync.syncCycleData();
    },
    closed: () => sync.stop(),
  });
}
