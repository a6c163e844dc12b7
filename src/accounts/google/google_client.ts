import type { Services } from '../../app_state/services.ts';
import type { AccountChanges, CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { AccountRefresh } from '../sync/account_refresh.ts';
import type { OutsideClient, SyncRun } from '../sync/outside_client.ts';
import { accountOf } from './google_auth_service.ts';
import { fetchGoogleCalendarList, googleCalendarIdFromCategory } from './google_calendars.ts';
import { describeGoogleError, GoogleStateError, isGooglePermissionError } from './google_errors.ts';
import { GoogleRequests, googleApiAddress } from './google_requests.ts';
import { syncGoogleCategory } from './pull_events.ts';

/** Calendars at Google. */
export class GoogleClient implements OutsideClient {
  readonly requests: GoogleRequests;

  constructor(private readonly services: Services) {
    this.requests = new GoogleRequests(services);
  }

  async signIn(account: CalendarAccount): Promise<AccountChanges | null> {
    const expected = (account.email || account.username).trim();
    const isStored = this.services.get(calendarAccountManagerKey).findAccount(account.id) !== null;
    if (isStored && !expected) throw new GoogleStateError('Google 账号缺少邮箱，请重新添加');
    const tokens = await this.requests.auth.authorize(expected);
    if (!tokens) return null;
    const { calendars, email } = await fetchGoogleCalendarList(this.requests, accountOf(tokens));
    if (expected && email.toLowerCase() !== expected.toLowerCase()) {
      throw new GoogleStateError('请选择原来的 Google 账号');
    }
    if (calendars.length === 0) throw new GoogleStateError('Google 账号没有可用日历');
    const { accessToken: token, refreshToken } = tokens;
    return { email, username: email, token, refreshToken, url: `${googleApiAddress}/calendar/v3` };
  }

  describeError(error: unknown): string {
    return describeGoogleError(error);
  }

  /** Whether the permission has ended, or was never whole. */
  isRefusal(error: unknown): boolean {
    return isGooglePermissionError(error);
  }

  async refreshCalendars(account: CalendarAccount, run: SyncRun): Promise<void> {
    const { calendars: listed } = await fetchGoogleCalendarList(this.requests, account);
    if (run.shouldStop()) return;
    const refresh = new AccountRefresh(this.services, account, run, {
      keyOf: googleCalendarIdFromCategory,
      idOfNew: ({ href }) => href,
    });
    await refresh.removeMissing(listed.map(({ href }) => href));
    if (run.shouldStop()) return;
    await refresh.updateCalendars(listed);
    await refresh.pullChanged(listed);
  }

  pullEvents(category: CalendarCategory, account: CalendarAccount, run: SyncRun): Promise<boolean> {
    return syncGoogleCategory(this.services, this.requests, { category, account, run });
  }
}
