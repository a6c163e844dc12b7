import { TimeLimitError, withTimeLimit } from '../../base/async/time_limit.ts';
import { SubscriptionError } from '../../events/calendars/calendar_subscriptions.ts';
import { charsetFromContentType } from '../../exchange/ics/read/decode_ics.ts';
import type { Device } from '../../platform/device.ts';
import { HttpError, type HttpErrorKind, type HttpResponse } from '../../platform/http.ts';
import { joinBytes } from '../../platform/join_bytes.ts';

export class IcsDownloadError extends SubscriptionError {
  override readonly name = 'IcsDownloadError';

  constructor(
    message: string,
    /** Whether the next try may do better. */
    readonly mayPass = false,
  ) {
    super(message);
  }
}

/** The largest feed, unpacked: a few years of a whole town. */
const mostBytes = 50_000_000;

const patience = 12_000;
const retryDelays = [500, 750, 1_125];
const mostRedirects = 5;
/** Some servers answer only those who say who they are. */
const headers = { accept: 'text/calendar, */*;q=0.5', 'user-agent': 'CorvelCalendar' };

const messages: Partial<Record<HttpErrorKind, string>> = {
  timeout: '连接超时，请稍后重试。',
  address: '链接格式不正确。',
  unreachable: '网络连接失败。',
  certificate: '网络连接失败。',
  closed: '网络连接失败。',
};

type Needs = Pick<Device, 'http' | 'clock'>;

interface Feed {
  readonly bytes: Uint8Array;
  /** The encoding, if the server names it. */
  readonly charset: string | null;
}

/** Downloads a feed. Whoever knows its address can read it: no log has more of that than the host. */
export async function downloadIcs(device: Needs, address: string): Promise<Feed> {
  const asking = new AbortController();
  try {
    const url = webAddress(address);
    console.info(`downloadIcs url: ${url.origin}`);
    return await withTimeLimit(device.clock, patience, download(device, url, asking.signal));
  } catch (error) {
    throw error instanceof IcsDownloadError ? error : new IcsDownloadError(messageOf(error), true);
  } finally {
    asking.abort();
  }
}

/** Reads what was typed as an address. "webcal" says no more than that it leads to a calendar. */
function webAddress(address: string): URL {
  const text = address.trim().replace(/^webcal(s?):\/\//i, 'http$1://');
  if (!/^https?:/i.test(text) || !URL.canParse(text)) throw new HttpError('address', 'Not of the web');
  return new URL(text);
}

async function download(device: Needs, first: URL, signal: AbortSignal): Promise<Feed> {
  let url = first;
  let response = await ask(device, url, signal);
  for (let redirects = 0; redirects < mostRedirects; redirects++) {
    const target = redirectTarget(response, url);
    if (!target) break;
    url = target;
    response = await ask(device, url, signal);
  }
  const { status } = response;
  if (status === 404) throw new IcsDownloadError('无法找到链接所指向的日历文件（404）。');
  if (status === 403) throw new IcsDownloadError('无权限访问该日历（403）。');
  if (status !== 200) throw new IcsDownloadError(`下载失败，HTTP ${status}`, status === 429 || status >= 500);
  const bytes = await readBody(response);
  const charset = charsetFromContentType(response.headers.get('content-type')?.[0] ?? null);
  console.info(
    `downloadIcs http response ${status}, bodyLength: ${bytes.length}, charset=${charset ?? 'auto'}`,
  );
  return { bytes, charset };
}

/** Reads an answer, and fails when it is too large. The packed size is known before, the other one only as it comes. */
async function readBody({ headers, body }: HttpResponse): Promise<Uint8Array> {
  const pieces: Uint8Array[] = [];
  let length = 0;
  const check = (bytes: number) => {
    if (bytes > mostBytes) throw new IcsDownloadError('日历文件过大（超过 50 MB），无法订阅。');
  };
  check(Number(headers.get('content-length')?.[0] ?? 0));
  for await (const piece of body) {
    length += piece.length;
    check(length);
    pieces.push(piece);
  }
  return joinBytes(pieces);
}

async function ask({ http, clock }: Needs, url: URL, signal: AbortSignal): Promise<HttpResponse> {
  const send = () => http.send({ url: url.href, headers, signal });
  let response = await send();
  for (const delay of retryDelays) {
    if (response.status !== 503) break;
    await new Promise<void>(resolve => clock.after(delay, resolve));
    response = await send();
  }
  return response;
}

/**
 * Where an answer redirects to. Null where it does not, or must not be followed: nobody else on the way shall read what
 * was asked for in secret.
 */
function redirectTarget({ status, headers }: HttpResponse, from: URL): URL | null {
  const location = headers.get('location')?.[0];
  if (status < 300 || status > 399 || location === undefined || !URL.canParse(location, from)) return null;
  const target = new URL(location, from);
  if (from.protocol === 'https:' && target.protocol !== 'https:') return null;
  // A password is for this host alone.
  const { username, password } = target.host === from.host ? from : { username: '', password: '' };
  return Object.assign(target, { username, password });
}

function messageOf(error: unknown): string {
  if (error instanceof TimeLimitError) return '连接超时，请稍后重试。';
  const message = error instanceof HttpError ? messages[error.kind] : undefined;
  if (message === undefined) console.error(`downloadIcs error: ${error}`);
  return message ?? '下载过程中发生错误。';
}
