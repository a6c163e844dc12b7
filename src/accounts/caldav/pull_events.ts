import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { stripComponentMarker } from '../../exchange/ics/write/component_identity.ts';
import { AskedEvents, type FetchedEvents } from '../sync/asked_events.ts';
import { dayInFile } from '../sync/file_events.ts';
import type { SyncRun } from '../sync/outside_client.ts';
import { addressKey, calendarAddress, isInOtherCalendar, isSameServer } from './addresses.ts';
import { isServerError } from './ask_server.ts';
import type { CalDavHttp } from './caldav_http.ts';
import { fetchChanges } from './fetch_changes.ts';

interface Pull {
  readonly category: CalendarCategory;
  readonly account: CalendarAccount;
  readonly run: SyncRun;
}

/** Brings the events of a calendar in step with its server. False when something is still to be fetched. */
export async function syncCalDavCategory(services: Services, http: CalDavHttp, pull: Pull): Promise<boolean> {
  const { category, account, run } = pull;
  const address = calendarAddress(account, category);
  const nameOf = (href: string) => addressKey(href, address);
  const asked = await AskedEvents.note(services, {
    category,
    familyOf: ({ remoteId }) => nameOf(stripComponentMarker(remoteId)),
    dayOf: dayInFile,
  });
  const shouldStop = () => {
    const current = services.get(calendarAccountManagerKey).findAccount(account.id);
    return run.shouldStop() || (current !== null && !isSameServer(current, account));
  };
  try {
    let landed: number | null = 0;
    const store = async (changes: FetchedEvents) => {
      const stored = await asked.store(changes, shouldStop);
      landed = landed === null || stored === null ? null : landed + stored.count;
    };
    const fetched = await fetchChanges({ http, account, address }, asked.before, {
      today: services.get(deviceKey).clock.today,
      isFull: run.force === true,
      isElsewhere: url => isInOtherCalendar(account, category, url),
      store,
      shouldStop,
    });
    await store(fetched);
    if (landed === null) return false;
    return fetched.isComplete && (fetched.missing === 0 || asked.before.size + landed > 0);
  } catch (error) {
    if (!isServerError(error)) throw error;
    console.warn(`requestEventList 失败，保留本地事件并等待下次重试: ${error}`);
    return false;
  }
}
