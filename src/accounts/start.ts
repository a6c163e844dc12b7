import { deviceKey } from '../app_state/device_services.ts';
import type { FolderStart } from '../app_state/folder_start.ts';
import type { Services } from '../app_state/services.ts';
import { calendarMoveLockKey } from '../cloud/calendar_move_lock.ts';
import { userManagerKey } from '../cloud/session/user_manager.ts';
import { syncOverviewKey } from '../cloud/unsent/sync_overview.ts';
import { calendarAccountManagerKey } from '../events/calendars/calendar_account_manager.ts';
import { calendarActionsKey } from '../events/calendars/calendar_actions.ts';
import { calendarSubscriptionsKey } from '../events/calendars/calendar_subscriptions.ts';
import { syncMarksKey } from '../events/calendars/sync_marks.ts';
import { formDraftsKey } from '../form_parts/drafts/form_drafts.ts';
import { AccountSync, accountSyncKey } from './sync/account_sync.ts';
import { addAccounts } from './sync/add_accounts.ts';
import { startTransfer } from './transfer/start_transfer.ts';
import { accountActions } from './ui/account_actions.ts';

export function startAccounts(services: Services): FolderStart {
  const { clock, isDemo, abilities, preferences } = services.get(deviceKey);
  const calendars = services.get(calendarAccountManagerKey);
  const marks = services.get(syncMarksKey);
  const moves = services.get(calendarMoveLockKey);
  const signingOut = services.find(userManagerKey)?.signingOut;
  const isPaused = () => signingOut?.value === true;
  const sync = new AccountSync({ calendars, marks, moves, clock, preferences, isPaused });
  services.provide(accountSyncKey, sync);
  if (abilities.otherServers) addClients(services, sync);
  startTransfer(services, sync);
  // This comes after the clients: what none of them can do is not offered.
  Object.assign(services.get(calendarActionsKey), accountActions(services));

  if (isDemo) return {};
  const overview = services.find(syncOverviewKey);
  if (overview) {
    overview.accounts = {
      changes: marks.revision,
      get isBusy() {
        return marks.isAnySyncing;
      },
      refresh: () => sync.pullOtherAccounts(),
    };
  }
  const refresh = async () => (await import('./sync/start_refreshes.ts')).startRefreshes(services);
  return { later: [{ label: 'AccountRefreshes', run: refresh }] };
}

/** Adds the clients of all accounts that other servers keep. */
function addClients(services: Services, sync: AccountSync): void {
  const { servers } = services.get(deviceKey);
  const drafts = services.get(formDraftsKey);
  const fetchSubscriptions = async () => {
    const { Subscriptions } = await import('./subscriptions/subscriptions.ts');
    return new Subscriptions(services);
  };
  sync.addClient('subscription', fetchSubscriptions);
  addAccounts(services, 'caldav', async () => (await import('./caldav/open_caldav.ts')).openCalDav(services));
  if (servers.googleClientId) {
    addAccounts(services, 'google', async () =>
      (await import('./google/open_google.ts')).openGoogle(services),
    );
  }
  if (servers.outlookClientId) {
    addAccounts(services, 'outlook', async () =>
      (await import('./outlook/open_outlook.ts')).openOutlook(services),
    );
  }
  services.provide(calendarSubscriptionsKey, {
    fetchEvents: async (...asked) => (await fetchSubscriptions()).fetchEvents(...asked),
    replaceEvents: async (...fetched) => (await fetchSubscriptions()).replaceEvents(...fetched),
    draft: {
      read: () => drafts.read('subscription'),
      keep: typed => drafts.keep('subscription', typed),
    },
  });
}
