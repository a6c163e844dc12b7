import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { encodeBase64 } from '../../base/text/base64.ts';
import { durationOf } from '../../base/time/duration.ts';
import type { Http, HttpResponse } from '../../platform/http.ts';
import { isTrustedFrom } from './addresses.ts';
import {
  type Credentials,
  type DigestChallenge,
  digestAuthorization,
  readDigestChallenge,
} from './digest.ts';

export interface DavRequest {
  readonly method: string;
  /** The whole address. */
  readonly url: string;
  readonly headers?: Readonly<Record<string, string>>;
  readonly body?: string;
}

/** An answer of any status: whoever has asked knows what that means there. */
export interface DavAnswer {
  /** The address that has answered in the end. What the answer names is relative to it. */
  readonly url: string;
  readonly status: number;
  /** Names in lower case. */
  readonly headers: HttpResponse['headers'];
  readonly text: string;
}

/** A host that knows no other way to sign in than Digest. */
const digestServiceHost = 'caldav.wps.cn';
const mostRedirects = 3;
const patience = { headLimit: durationOf({ seconds: 30 }), bodyLimit: durationOf({ seconds: 30 }) };

/** Requests to calendar servers in the name of an account. */
export class CalDavHttp {
  /** What servers want to have answered with each request, by their origin. */
  private readonly challenges = new Map<string, DigestChallenge>();

  constructor(
    private readonly http: Http,
    private readonly settings?: Pick<AppSettings, 'trustPrivateNetworkCertificates'>,
  ) {}

  /**
   * Sends a request and follows redirects. A server that does not answer, or breaks off, is an `HttpError`. A redirect
   * that leads too far comes back.
   */
  async send(request: DavRequest, account: Credentials): Promise<DavAnswer> {
    let url = new URL(request.url);
    for (let redirects = 0; ; redirects++) {
      const answer = await this.ask(url, request, account);
      const next = redirects < mostRedirects ? redirectTarget(answer, url) : null;
      if (!next) return answer;
      url = next;
    }
  }

  private async ask(url: URL, request: DavRequest, account: Credentials): Promise<DavAnswer> {
    const answer = await this.sendOnce(url, request, account);
    const challenge = answer.status === 401 && readDigestChallenge(answer.headers.get('www-authenticate'));
    if (!challenge) return answer;
    this.challenges.set(url.origin, challenge);
    return this.sendOnce(url, request, account);
  }

  private async sendOnce(
    url: URL,
    { method, headers, body }: DavRequest,
    account: Credentials,
  ): Promise<DavAnswer> {
    const authorization = await this.authorization(url, method, account);
    const response = await this.http.send({
      ...patience,
      method,
      url: url.href,
      headers: {
        // Some servers answer only those who say who they are.
        'user-agent': 'CorvelCalendar',
        ...headers,
        ...(authorization && { authorization }),
      },
      ...(body !== undefined && { body }),
      ...(this.settings?.trustPrivateNetworkCertificates && { trustPrivateNetworkCertificates: true }),
    });
    const { status } = response;
    return { url: url.href, status, headers: response.headers, text: await response.text() };
  }

  private async authorization(url: URL, method: string, account: Credentials): Promise<string | null> {
    const challenge = this.challenges.get(url.origin);
    if (challenge) return digestAuthorization(challenge, { method, uri: url.pathname + url.search }, account);
    if (url.hostname === digestServiceHost) return null;
    const { username, password } = account;
    return `Basic ${encodeBase64(new TextEncoder().encode(`${username}:${password}`))}`;
  }
}

/** Where an answer redirects to. Null where it does not, or where the password must not follow. */
function redirectTarget({ status, headers }: DavAnswer, from: URL): URL | null {
  const location = headers.get('location')?.[0];
  if (![301, 302, 307, 308].includes(status) || !location || !URL.canParse(location, from)) return null;
  const target = new URL(location, from);
  return isTrustedFrom(from, target) ? Object.assign(target, { username: '', password: '' }) : null;
}
