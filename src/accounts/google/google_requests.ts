import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { durationOf } from '../../base/time/duration.ts';
import type { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { HttpError } from '../../platform/http.ts';
import { retryAfter } from '../../platform/retry_after.ts';
import { GoogleAuthService } from './google_auth_service.ts';
import { GoogleCalendarApiException, GoogleStateError, isGoogleRateLimited } from './google_errors.ts';
import { type GoogleResponse, googleErrorReason, parsedObject } from './google_response.ts';

export interface GoogleRequest {
  readonly method?: 'GET' | 'POST' | 'PUT' | 'DELETE';
  /** The path below the address of the service. */
  readonly path: string;
  readonly parameters?: Readonly<Record<string, string | undefined>>;
  readonly body?: JsonObject;
  readonly headers?: Readonly<Record<string, string>>;
  /** Asked before each try. */
  readonly isStopped?: () => boolean;
}

export const googleApiAddress = 'https://www.googleapis.com';
const longestRequest = 120_000;
const lastAttempt = 3;
const patience = { headLimit: durationOf({ seconds: 30 }), bodyLimit: durationOf({ seconds: 30 }) };
const passingFailures: ReadonlySet<unknown> = new Set([
  'timeout',
  'unreachable',
  'certificate',
  'closed',
  'other',
]);

/** Sends requests to Google's calendars. There is no other way to them. */
export class GoogleRequests {
  readonly auth: GoogleAuthService;

  constructor(private readonly services: Services) {
    this.auth = new GoogleAuthService(services);
  }

  get today(): DateTime {
    return this.services.get(deviceKey).clock.today;
  }

  /** Sends a request and gives the answer, whatever its status: what may pass was tried again before. */
  async googleCalendarRequest(account: CalendarAccount, request: GoogleRequest): Promise<GoogleResponse> {
    const { clock } = this.services.get(deviceKey);
    const deadline = clock.instant + longestRequest;
    const check = () => {
      if (request.isStopped?.()) throw new GoogleStateError('账号已变化，移动已停止');
    };
    let isRenewed = false;
    for (let attempt = 0; ; attempt++) {
      check();
      if (clock.instant > deadline) throw new HttpError('timeout', 'Google 日历请求超过两分钟');
      let delay: number;
      try {
        const token = await this.auth.accessTokenFor(account);
        check();
        const response = await this.send(request, token);
        const { status } = response;
        if (status === 401 && !isRenewed) {
          isRenewed = true;
          this.auth.invalidateToken(token);
          continue;
        }
        if (status < 400) return response;
        const reason = googleErrorReason(response);
        const mayPass = status >= 500 || isGoogleRateLimited(status, reason);
        delay = googleRetryDelay(response, attempt, clock);
        if (!mayPass || attempt >= lastAttempt || clock.instant + delay > deadline) return response;
        console.info(
          `[GoogleCalendar] status=${status} reason=${reason} retryAfterMs=${delay} attempt=${attempt + 1}`,
        );
      } catch (error) {
        const mayPass = error instanceof HttpError && passingFailures.has(error.kind);
        if (!mayPass || attempt >= lastAttempt) throw error;
        delay = 2 ** attempt * 1000;
      }
      await new Promise<void>(resolve => clock.after(delay, resolve));
    }
  }

  /** Sends a request and reads what the service answers. Fails for a status that is not expected. */
  async read(
    account: CalendarAccount,
    request: GoogleRequest,
    operation: string,
    accepted?: readonly number[],
  ): Promise<JsonObject> {
    return decodeGoogleJson(await this.googleCalendarRequest(account, request), operation, accepted);
  }

  private async send({ method = 'GET', path, parameters = {}, body, headers }: GoogleRequest, token: string) {
    const { http, servers } = this.services.get(deviceKey);
    const url = new URL(`${(servers.googleApi ?? googleApiAddress).replace(/\/$/, '')}${path}`);
    for (const [name, value] of Object.entries(parameters)) if (value) url.searchParams.set(name, value);
    const response = await http.send({
      ...patience,
      method,
      url: url.href,
      headers: {
        authorization: `Bearer ${token}`,
        accept: 'application/json',
        ...(body && { 'content-type': 'application/json; charset=utf-8' }),
        ...headers,
      },
      ...(body && { body: JSON.stringify(body) }),
    });
    return { status: response.status, headers: response.headers, text: await response.text() };
  }
}

export function decodeGoogleJson(
  response: GoogleResponse,
  operation: string,
  accepted: readonly number[] = [200],
): JsonObject {
  if (!accepted.includes(response.status)) throw new GoogleCalendarApiException(response, operation);
  if (response.text === '') return {};
  const json = parsedObject(response.text);
  if (!json) throw new GoogleStateError(`${operation} 返回了无效数据`);
  return json;
}

/** Milliseconds to the next try: as long as the service says, else longer each time. */
function googleRetryDelay(response: GoogleResponse, attempt: number, clock: Clock): number {
  return retryAfter(response, clock) ?? 2 ** attempt * 1000 + Math.floor(Math.random() * 500);
}
