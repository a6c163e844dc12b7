/*
 * Ties the fetching of outside accounts to the moments of the app. Device calendars start at once,
 * while the schedule and the listeners wait for `started`.
 */
import { appMomentsKey } from '../../app_state/app_moments.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { startDeviceCalendars } from '../device/start_device_calendars.ts';
import { accountSyncKey } from './account_sync.ts';
import { RefreshSchedule } from './refresh_schedule.ts';
import { pullWhenSwitchedOn } from './switched_on.ts';
import { tellProblems } from './tell_problems.ts';

/** Lets the calendars of others be fetched by themselves from now on. */
export function startRefreshes(services: Services): void {
  const { clock } = services.get(deviceKey);
  const sync = services.get(accountSyncKey);
  const signingOut = services.find(userManagerKey)?.signingOut;
  startDeviceCalendars(services);
  // Refused changes are retried only after the fetch has succeeded; when it fails,
  // `RefreshSchedule` logs the error and the retry waits for a later round.
  const refresh = async () => {
    await sync.pullOtherAccounts();
    services.get(syncQueueManagerKey).retryRefusedTasks();
  };
  const schedule = new RefreshSchedule(refresh, clock);
  services.get(appMomentsKey).join('RefreshSchedule', {
    started() {
      schedule.start();
      // Acts when `signingOut` has turned false again, and then fetches however recent the last
      // round was. Without a user manager nothing listens.
      signingOut?.listen(() => signingOut.value || schedule.goOn());
      tellProblems(services);
      pullWhenSwitchedOn(services.get(calendarAccountManagerKey), sync, clock);
    },
    back: away => schedule.back(away),
  });
}
