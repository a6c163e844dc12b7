import { xmlTag } from '../../base/xml/write_xml.ts';
import type { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { HttpError } from '../../platform/http.ts';
import { resolveHref, serverAddress } from './addresses.ts';
import { askServer, DavStatusError, davTag } from './ask_server.ts';
import type { CalDavHttp } from './caldav_http.ts';
import { listCalDavCalendars } from './calendar_list.ts';
import type { Credentials } from './digest.ts';
import type { DavResource } from './multistatus.ts';

type CalDavValidationErrorCode =
  'principalNotFound' | 'homeSetNotFound' | 'noCalendarsFound' | 'unknownError';

const messages: Readonly<Record<CalDavValidationErrorCode, string>> = {
  principalNotFound: '无法获取用户身份信息（Principal）。请确认服务器地址、用户名和密码填写无误。',
  homeSetNotFound: '无法获取日历首页地址（HomeSet）。服务器响应异常，可能不支持 CalDAV 协议。',
  noCalendarsFound: '连接成功，但未找到任何日历分类。请确认该账号下是否存在可用的日历。',
  unknownError: '验证异常：服务器地址格式不正确。',
};

/** Thrown when there is no way to the calendars of the account. */
export class CalDavValidationError extends Error {
  override readonly name = 'CalDavValidationError';

  constructor(readonly code: CalDavValidationErrorCode) {
    super(messages[code]);
  }
}

/** Where the calendars of an account lie, in whole addresses. */
export interface CalendarHome {
  readonly url: string;
  readonly principal: string;
  readonly homeSet: string;
}

/** Finds the calendars of an account, and makes sure that there is one. */
export async function validateConnection(http: CalDavHttp, account: CalendarAccount): Promise<CalendarHome> {
  const home = await findCalendarHome(http, account).catch(error => {
    // Most often, the name of the server is misspelled.
    const isUnknown = error instanceof HttpError && error.kind === 'unreachable';
    throw isUnknown ? new CalDavValidationError('principalNotFound') : error;
  });
  const { calendars } = await listCalDavCalendars(http, home.homeSet, account);
  if (calendars.length === 0) throw new CalDavValidationError('noCalendarsFound');
  return home;
}

export async function findCalendarHome(http: CalDavHttp, account: CalendarAccount): Promise<CalendarHome> {
  const url = readAddress(account);
  const principal = await findPrincipal(http, url, account);
  if (!principal) throw new CalDavValidationError('principalNotFound');
  const homeSet = await requestHomeSet(http, principal, account);
  if (!homeSet) throw new CalDavValidationError('homeSetNotFound');
  return { url, principal, homeSet };
}

/** Tells the user why a server has not given its calendars. Null: the error has another cause. */
export function describeCalDavError(error: unknown): string | null {
  if (error instanceof CalDavValidationError) return error.message;
  if (error instanceof HttpError) {
    return '暂时无法读取日历分类，网络连接中断、超时或安全连接未建立，请稍后重试。';
  }
  if (!(error instanceof DavStatusError)) return null;
  const { status } = error;
  if (status === 401 || status === 403) {
    return `日历服务器拒绝访问分类（HTTP ${status}），请检查账号授权或日历权限。`;
  }
  return status >= 500
    ? `日历服务器暂时无法返回分类（HTTP ${status}），请稍后重试。`
    : `日历服务器返回的分类数据无效（HTTP ${status}），请稍后重试。`;
}

function readAddress({ url }: CalendarAccount): string {
  try {
    return serverAddress(url);
  } catch {
    throw new CalDavValidationError('unknownError');
  }
}

/**
 * Finds the user's own address at a server. Asks where the user has typed, then where servers usually have their
 * calendars.
 */
async function findPrincipal(http: CalDavHttp, url: string, account: Credentials): Promise<string | null> {
  const user = encodeURIComponent(account.username);
  const usual = ['caldav/', 'remote.php/dav/', `principals/users/${user}/`, `calendars/${user}/`, 'dav/', ''];
  const { pathname, origin } = new URL(url);
  const places = [
    ...(pathname === '/' ? [] : [url]),
    ...['.well-known/caldav', ...usual].map(path => `${origin}/${path}`),
  ];
  let isRefused = false;
  let outage: DavStatusError | null = null;
  for (const place of places) {
    // Many servers lock out whoever comes with a wrong password again and again.
    if (isRefused && place !== `${origin}/`) continue;
    try {
      const principal = await requestPrincipal(http, place, account);
      if (principal) return principal;
    } catch (error) {
      // Some servers break off where they have nothing.
      if (error instanceof HttpError && error.kind !== 'closed') throw error;
      if (!(error instanceof DavStatusError)) continue;
      isRefused ||= error.status === 401;
      if (error.status >= 502 && error.status <= 504) outage = error;
    }
  }
  if (outage) throw outage;
  return null;
}

async function requestPrincipal(http: CalDavHttp, url: string, account: Credentials): Promise<string | null> {
  const resources = await requestProperty(http, url, 'd:current-user-principal', account);
  const principal = addressIn(resources, 'current-user-principal');
  if (principal) return principal;
  // Some servers only name the user's address.
  const named = resources.find(({ href }) => href.includes('/caldav/principals/'));
  return named ? named.url.replace(/\/?$/, '/') : null;
}

async function requestHomeSet(http: CalDavHttp, url: string, account: Credentials): Promise<string | null> {
  try {
    const resources = await requestProperty(http, url, 'c:calendar-home-set', account);
    return addressIn(resources, 'calendar-home-set');
  } catch (error) {
    if (error instanceof DavStatusError) return null;
    throw error;
  }
}

async function requestProperty(
  http: CalDavHttp,
  url: string,
  name: string,
  account: Credentials,
): Promise<readonly DavResource[]> {
  const body = davTag('d:propfind', xmlTag('d:prop', {}, xmlTag(name)));
  return (await askServer(http, account, { method: 'PROPFIND', url, depth: 0, body })).resources;
}

/** The address that a property gives. */
function addressIn(resources: readonly DavResource[], name: string): string | null {
  for (const resource of resources) {
    const href = resource.property(name)?.elements('href')[0]?.text.trim() || resource.text(name);
    if (href) return resolveHref(href, resource.url);
  }
  return null;
}
