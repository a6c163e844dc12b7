import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { AccountChanges, CalendarAccount } from '../../events/calendars/calendar_account.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import type { OutsideClient, SyncRun } from '../sync/outside_client.ts';
import { refreshCalendars } from './account_refresh.ts';
import { DavStatusError } from './ask_server.ts';
import { CalDavHttp } from './caldav_http.ts';
import { syncCalDavCategory } from './pull_events.ts';
import { CalDavValidationError, describeCalDavError, validateConnection } from './sign_in.ts';

/** Calendars at a server that speaks CalDAV. */
export class CalDavClient implements OutsideClient {
  private readonly http: CalDavHttp;

  constructor(private readonly services: Services) {
    this.http = new CalDavHttp(services.get(deviceKey).http, services.get(appSettingsKey));
  }

  signIn(account: CalendarAccount): Promise<AccountChanges> {
    return validateConnection(this.http, account);
  }

  describeError(error: unknown): string | null {
    return describeCalDavError(error);
  }

  isRefusal(error: unknown): boolean {
    return (
      error instanceof CalDavValidationError || (error instanceof DavStatusError && error.status === 401)
    );
  }

  refreshCalendars(account: CalendarAccount, run: SyncRun): Promise<void> {
    return refreshCalendars(this.services, this.http, account, run);
  }

  pullEvents(category: CalendarCategory, account: CalendarAccount, run: SyncRun): Promise<boolean> {
    return syncCalDavCategory(this.services, this.http, { category, account, run });
  }
}
