/*
 * Builds the callbacks behind the menus of calendars and accounts. An action that does not apply
 * is left out of the object altogether. What an account offers is worked out when its actions are
 * asked for, from its type, its client and its unsent changes. The code for updating and linking
 * is imported only when such an action is called.
 */
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import type { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import type { AccountActions, CalendarActions } from '../../events/calendars/calendar_actions.ts';
import { accountSyncKey } from '../sync/account_sync.ts';
import { accountFormPageKey, addAccountPageKey, unsentChangesPageKey } from './account_pages.ts';
import { unsentChangesOf } from './unsent_changes.ts';

/** What the menus of calendars and accounts offer. */
export function accountActions(services: Services): CalendarActions {
  const openPage = () => services.get(pageOpenerKey).open(addAccountPageKey);
  return {
    updateCalendar: async category =>
      (await import('../sync/update_now.ts')).updateCalendar(services, category),
    accountActions: account => actionsOf(services, account),
    ...(services.get(accountSyncKey).canLinkAccounts && { addAccount: openPage }),
  };
}

function actionsOf(services: Services, account: CalendarAccount): AccountActions {
  const { id, type } = account;
  // Without a client for its type an account offers nothing, not even its unsent changes.
  if (!services.get(accountSyncKey).hasClient(type)) return {};
  const edit = () => services.get(pageOpenerKey).open(accountFormPageKey, { accountId: id });
  const reauthorize = async (service: 'google' | 'outlook') =>
    (await import('./link_account.ts')).reauthorizeAccount(services, account, service);
  const showUnsent = () => services.get(pageOpenerKey).open(unsentChangesPageKey, { accountId: id });
  // Spreading false adds no key. A Google account with nothing unsent thus gets update and
  // reauthorize, a CalDAV one update and edit.
  return {
    ...(unsentChangesOf(services, id).length > 0 && { showUnsent }),
    update: async () => (await import('../sync/update_now.ts')).updateAccount(services, account),
    ...(type === 'caldav' && { edit }),
    ...((type === 'google' || type === 'outlook') && { reauthorize: () => reauthorize(type) }),
  };
}
