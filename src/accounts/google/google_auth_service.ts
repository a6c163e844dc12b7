import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { HttpError } from '../../platform/http.ts';
import {
  type OAuthService,
  type OAuthTokens,
  refreshTokens,
  SignInOutageError,
  signInWithBrowser,
} from '../oauth/oauth.ts';
import { SharedRuns } from '../sync/shared_runs.ts';
import { GoogleStateError } from './google_errors.ts';

const googleCalendarScopes = ['calendar.events', 'calendar.calendarlist.readonly'].map(
  name => `https://www.googleapis.com/auth/${name}`,
);

const outage = '暂时无法恢复 Google 登录状态，请稍后重试';

/** Lets the user in at Google, and has the token that each request needs. */
export class GoogleAuthService {
  /** Access tokens that the service takes no more. */
  private readonly refused = new Set<string>();
  /** Renewals that are under way. Many requests wait for one new token. */
  private readonly renewals = new SharedRuns<string>();
  private isAuthorizing = false;

  constructor(private readonly services: Services) {}

  /** Lets the user sign in in the browser. Null when the user has turned away. */
  async authorize(expectedEmail = ''): Promise<OAuthTokens | null> {
    if (this.isAuthorizing) throw new GoogleStateError('Google 账号授权正在进行');
    this.isAuthorizing = true;
    try {
      // Without `consent`, a second sign-in would bring no lasting permission.
      const extra = {
        access_type: 'offline',
        prompt: 'consent',
        ...(expectedEmail && { login_hint: expectedEmail }),
      };
      return await signInWithBrowser(this.device, { ...this.service, extra });
    } catch (error) {
      if (error instanceof HttpError) throw error;
      console.error('[GoogleAuthService]', error);
      if (error instanceof SignInOutageError) throw new GoogleStateError(outage);
      throw new GoogleStateError('Google 登录失败，请检查账号或授权配置后重试');
    } finally {
      this.isAuthorizing = false;
    }
  }

  /** A token for a request. The user is never asked for it. */
  async accessTokenFor(account: CalendarAccount): Promise<string> {
    const calendars = this.services.get(calendarAccountManagerKey);
    const { id, token, refreshToken } = calendars.findAccount(account.id) ?? account;
    if (token && !this.refused.has(token)) return token;
    if (!refreshToken) throw new GoogleStateError('本机未恢复 Google 登录状态，请在该账号菜单中重新授权');
    return this.renewals.run(id, false, async () => {
      const tokens = await refreshTokens(this.device, this.service, refreshToken).catch(error => {
        throw error instanceof SignInOutageError ? new GoogleStateError(outage) : error;
      });
      if (!tokens) throw new GoogleStateError('Google 日历权限需要重新确认，请在该账号菜单中重新授权');
      const renewed = { token: tokens.accessToken, refreshToken: tokens.refreshToken };
      if (calendars.findAccount(id)) {
        // The user may have signed in anew meanwhile.
        await calendars.updateAccount(id, current =>
          current.refreshToken === refreshToken ? current.copyWith(renewed) : current,
        );
      }
      return tokens.accessToken;
    });
  }

  invalidateToken(token: string): void {
    this.refused.add(token);
  }

  private get device() {
    return this.services.get(deviceKey);
  }

  private get service(): OAuthService {
    const { googleClientId, googleClientSecret, googleSignIn, googleToken } = this.device.servers;
    return {
      clientId: googleClientId ?? '',
      clientSecret: googleClientSecret,
      authorizeAddress: googleSignIn ?? 'https://accounts.google.com/o/oauth2/v2/auth',
      tokenAddress: googleToken ?? 'https://oauth2.googleapis.com/token',
      scope: googleCalendarScopes.join(' '),
    };
  }
}

/** An account for whoever has just come in, before anything is stored. */
export function accountOf({ accessToken, refreshToken }: OAuthTokens): CalendarAccount {
  return new CalendarAccount({ type: 'google', displayName: '', token: accessToken, refreshToken });
}
