import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { parseInteger, readList, textForm } from '../../base/text/stored_values.ts';
import { durationOf } from '../../base/time/duration.ts';
import type { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { Device } from '../../platform/device.ts';
import { HttpError, type HttpResponse } from '../../platform/http.ts';
import { type OAuthService, refreshTokens } from '../oauth/oauth.ts';
import { SharedRuns } from '../sync/shared_runs.ts';

/** An error whose message is for the user. */
export class GraphError extends Error {
  override readonly name = 'GraphError';
  /** What else the service says, which may quote the event: logs show only what is public. */
  readonly #reason: string;

  constructor(
    /** 0 where no answer has refused anything. */
    readonly status: number,
    message: string,
    /** The service's own name for the error. */
    readonly code = '',
    reason = '',
  ) {
    super(message);
    this.#reason = reason;
  }

  get reason(): string {
    return this.#reason;
  }
}

interface GraphRequest {
  readonly method?: 'GET' | 'POST' | 'PATCH' | 'DELETE';
  /** A path such as "/me/calendars", or a whole address that the service gave. */
  readonly path: string;
  readonly query?: Readonly<Record<string, string>>;
  readonly body?: JsonObject;
  /** The etag that the event must still have. */
  readonly ifMatch?: string | undefined;
  /** Whether notes come as they are written there, and not as plain text. */
  readonly isFormatted?: boolean;
}

interface GraphList {
  readonly items: readonly JsonObject[];
  /** The last page says where the next changes begin, if that was asked. */
  readonly lastPage: JsonObject;
}

const usualApi = 'https://graph.microsoft.com';
/** The time for all requests of one job together, in milliseconds. */
const jobLimit = 120_000;
const requestLimit = 30_000;
const mostSends = 6;
/** More items on a page than usual: each day of a series is one. */
const preferences = 'odata.maxpagesize=200';
const plainPreferences = `outlook.body-content-type="text", ${preferences}`;
const readsAtOnce = 10;

const renewals = new SharedRuns<void>();
export const notRenewed = 'Outlook 授权更新失败，请检查网络或重新授权';

/** Asks the calendar service of Outlook for one account. Each job has its own, since all its requests share a time limit. */
export class Graph {
  private readonly device: Device;
  private readonly base: string;
  private readonly deadline: number;

  constructor(
    private readonly services: Services,
    private readonly account: CalendarAccount,
  ) {
    this.device = services.get(deviceKey);
    this.base = `${this.device.servers.outlookApi ?? usualApi}/v1.0`;
    this.deadline = this.device.clock.instant + jobLimit;
  }

  /** Asks for something that may be gone: null then. */
  async find(request: GraphRequest): Promise<JsonObject | null> {
    try {
      return await this.ask(request);
    } catch (error) {
      if (isGone(error)) return null;
      throw error;
    }
  }

  /** Reads all pages of a list. */
  async list(request: GraphRequest): Promise<readonly JsonObject[]> {
    return (await this.readList(request)).items;
  }

  async readList(request: GraphRequest): Promise<GraphList> {
    const items: JsonObject[] = [];
    const seen = new Set<string>();
    let page = await this.ask(request);
    for (;;) {
      items.push(...(readList(page.value) ?? []).filter(isJsonObject));
      const next = textForm(page['@odata.nextLink']);
      if (!next) return { items, lastPage: page };
      if (seen.has(next)) throw new GraphError(0, 'Outlook 日历列表分页重复');
      seen.add(next);
      page = await this.ask({ path: next });
    }
  }

  /** Asks for several paths at once. Null for what is not there. */
  async findAll(paths: readonly string[]): Promise<readonly (JsonObject | null)[]> {
    const found = new Map<string, JsonObject | null>();
    for (let at = 0; at < paths.length; at += readsAtOnce) {
      let waiting = paths.slice(at, at + readsAtOnce);
      for (let sends = 1; waiting.length > 0; sends++) {
        const answers = await this.askAtOnce(waiting);
        const busy = answers.filter(({ status }) => isBusy(status));
        for (const { path, status, body } of answers) {
          if (isBusy(status)) continue;
          if (status !== 404 && status !== 410) acceptStatus(status, body);
          found.set(path, status === 200 ? body : null);
        }
        waiting = busy.map(({ path }) => path);
        if (waiting.length === 0) break;
        const delays = busy.map(({ retryAfter }) => retryDelay(retryAfter, sends - 1));
        if (sends === mostSends || !(await this.pause(Math.max(...delays)))) throw refusalOf(429, {});
      }
    }
    return paths.map(path => found.get(path) ?? null);
  }

  /**
   * Sends a request. Gives what the service answers; empty where it says nothing. What it refuses is a `GraphError`.
   */
  async ask(request: GraphRequest): Promise<JsonObject> {
    let isRenewed = false;
    for (let sends = 1; ; sends++) {
      const { token } = this.currentAccount;
      const response = await this.send(request, token);
      const { status } = response;
      const text = await response.text();
      if (status === 401 && !isRenewed) {
        isRenewed = true;
        await this.renew(token);
      } else if (isBusy(status) && sends < mostSends) {
        const delay = retryDelay(response.headers.get('retry-after')?.[0], sends - 1);
        console.info(`[OutlookClient] Graph status=${status}, retryAfterMs=${delay}, attempt=${sends}`);
        if (!(await this.pause(delay))) throw refusalOf(status, {});
      } else {
        const body = readJson(text);
        acceptStatus(status, body);
        return body;
      }
    }
  }

  private get currentAccount(): CalendarAccount {
    return this.services.get(calendarAccountManagerKey).findAccount(this.account.id) ?? this.account;
  }

  private async askAtOnce(paths: readonly string[]) {
    const requests = paths.map((url, at) => ({
      id: String(at + 1),
      method: 'GET',
      url,
      headers: { Prefer: plainPreferences },
    }));
    const { responses } = await this.ask({ method: 'POST', path: '/$batch', body: { requests } });
    const answers = new Map(
      (readList(responses) ?? []).filter(isJsonObject).map(answer => [answer.id, answer]),
    );
    return paths.map((path, at) => {
      const answer = answers.get(String(at + 1));
      const status = parseInteger(answer?.status);
      if (!answer || status === null) throw new HttpError('closed', 'An answer is missing');
      const headers = isJsonObject(answer.headers) ? answer.headers : {};
      const [, retryAfter] = Object.entries(headers).find(([name]) => /^retry-after$/i.test(name)) ?? [];
      const body = isJsonObject(answer.body) ? answer.body : {};
      return { path, status, body, retryAfter: String(retryAfter ?? '') };
    });
  }

  private send(request: GraphRequest, token: string): Promise<HttpResponse> {
    const { method = 'GET', path, query, body, ifMatch, isFormatted = false } = request;
    const left = this.deadline - this.device.clock.instant;
    if (left <= 0) throw new HttpError('timeout', 'Outlook Graph request deadline exceeded');
    const limit = durationOf({ milliseconds: Math.min(left, requestLimit) });
    return this.device.http.send({
      method,
      url: this.addressOf(path, query),
      headers: {
        authorization: `Bearer ${token}`,
        prefer: isFormatted ? preferences : plainPreferences,
        ...(ifMatch && { 'if-match': ifMatch }),
        ...(body && { 'content-type': 'application/json' }),
      },
      ...(body && { body: JSON.stringify(body) }),
      headLimit: limit,
      bodyLimit: limit,
    });
  }

  /** The whole address of a path. The token goes to no other server, whatever a list names as its next page. */
  private addressOf(path: string, query: GraphRequest['query'] = {}): string {
    const url = new URL(path.startsWith('/') ? this.base + path : path);
    if (url.origin !== new URL(this.base).origin) throw new GraphError(0, '无效的 Outlook 请求地址');
    for (const [name, value] of Object.entries(query)) url.searchParams.set(name, value);
    return url.href;
  }

  /** Renews the token. Requests that were refused together share one renewal. */
  private renew(refused: string): Promise<void> {
    return renewals.run(this.account.id, false, async () => {
      const { token, refreshToken } = this.currentAccount;
      if (token !== refused) return;
      if (!refreshToken) throw new GraphError(401, 'Outlook 授权信息缺失，请重新授权');
      const signIn = outlookSignIn(this.device);
      const tokens = await refreshTokens(this.device, signIn, refreshToken).catch(error => {
        console.warn('[Outlook]', error);
        throw new GraphError(0, notRenewed);
      });
      if (!tokens) throw new GraphError(401, notRenewed);
      const renewed = { token: tokens.accessToken, refreshToken: tokens.refreshToken };
      const calendars = this.services.get(calendarAccountManagerKey);
      await calendars.updateAccount(this.account.id, account => account.copyWith(renewed));
    });
  }

  /** Waits before the next try. False when there is no time left for that. */
  private async pause(milliseconds: number): Promise<boolean> {
    const { clock } = this.device;
    if (clock.instant + milliseconds > this.deadline) return false;
    await new Promise<void>(resolve => {
      clock.after(milliseconds, resolve);
    });
    return true;
  }
}

export function outlookSignIn({ servers }: Device): OAuthService {
  const base = `${servers.outlookSignIn ?? 'https://login.microsoftonline.com'}/common/oauth2/v2.0`;
  return {
    clientId: servers.outlookClientId ?? '',
    authorizeAddress: `${base}/authorize`,
    tokenAddress: `${base}/token`,
    scope: 'offline_access User.Read Calendars.ReadWrite Calendars.Read Calendars.Read.Shared',
    loopbackName: 'localhost',
  };
}

export function isGone(error: unknown): boolean {
  return error instanceof GraphError && (error.status === 404 || error.status === 410);
}

function isBusy(status: number): boolean {
  return status === 429 || status === 503;
}

/** Milliseconds to the next try. The service says when it wants to be asked again, or it is asked ever more seldom. */
function retryDelay(retryAfter: string | undefined, attempt: number): number {
  const seconds = parseInteger(retryAfter);
  return 1_000 * (seconds !== null && seconds >= 0 ? seconds : Math.min(2 ** attempt, 16));
}

function readJson(text: string): JsonObject {
  if (text === '') return {};
  try {
    const json: unknown = JSON.parse(text);
    if (isJsonObject(json)) return json;
  } catch {}
  throw new HttpError('closed', 'The answer cannot be read');
}

function acceptStatus(status: number, body: JsonObject): void {
  if (status < 200 || status > 299) throw refusalOf(status, body);
}

function refusalOf(status: number, { error }: JsonObject): GraphError {
  if (status === 401) return new GraphError(status, 'Outlook 授权仍被拒绝，请重新授权');
  const { code, message } = isJsonObject(error) ? error : {};
  return new GraphError(status, `Outlook接口错误: ${status}`, textForm(code) ?? '', textForm(message) ?? '');
}
