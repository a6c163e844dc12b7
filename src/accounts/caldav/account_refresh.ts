import type { Services } from '../../app_state/services.ts';
import type { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { isDingTalkServer } from '../../exchange/ics/write/organizer.ts';
import { AccountRefresh } from '../sync/account_refresh.ts';
import type { SyncRun } from '../sync/outside_client.ts';
import { isSameServer } from './addresses.ts';
import type { CalDavHttp } from './caldav_http.ts';
import { listCalDavCalendars } from './calendar_list.ts';
import { calendarKey, idOfNewCalendar } from './calendar_names.ts';
import { findCalendarHome } from './sign_in.ts';

/** Brings the calendars of an account in step with its server, then the events of those that have changed there. */
export async function refreshCalendars(
  services: Services,
  http: CalDavHttp,
  stored: CalendarAccount,
  run: SyncRun,
): Promise<void> {
  // The home set is not stored: after a start of the app, it has to be found again.
  const account = stored.homeSet ? stored : stored.copyWith(await findCalendarHome(http, stored));
  const { url, principal, homeSet } = account;
  const { calendars: listed, addresses } = await listCalDavCalendars(http, homeSet, account);
  if (listed.length === 0) {
    console.info('refreshCalendars: 日历列表为空，跳过');
    return;
  }
  const calendars = services.get(calendarAccountManagerKey);
  const current = calendars.findAccount(stored.id);
  if (current && !isSameServer(current, stored)) return refreshCalendars(services, http, current, run);
  const refresh = new AccountRefresh(services, account, run, {
    keyOf: calendarKey,
    idOfNew: info => idOfNewCalendar(info, calendars),
  });
  if (addresses) await refresh.removeMissing(addresses);
  if (run.shouldStop()) return;
  await refresh.updateCalendars(listed, { url, principal, homeSet });
  // DingTalk keeps its ctags whatever changes.
  await refresh.pullChanged(
    listed,
    run.force || isDingTalkServer(calendars.findAccount(stored.id)?.url ?? url),
  );
}
