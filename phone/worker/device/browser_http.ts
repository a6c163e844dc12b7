import '../../../src/platform/url_can_parse.ts';
import { type Duration, microsPerMillisecond } from '../../../src/base/time/duration.ts';
import {
  type Http,
  HttpError,
  type HttpErrorKind,
  type HttpRequest,
  type HttpResponse,
} from '../../../src/platform/http.ts';
import { isLocalOrPrivateHost } from '../../../src/platform/private_hosts.ts';
import { StreamedResponse } from '../../../src/platform/streamed_response.ts';

/** Reaches the service that the page comes from, and others that let any page ask them. */
export class BrowserHttp implements Http {
  async send({ url, method = 'GET', headers, body, ...request }: HttpRequest): Promise<HttpResponse> {
    const address = URL.canParse(url) ? new URL(url) : null;
    if (!address || !/^https?:$/.test(address.protocol)) {
      throw new HttpError('address', 'Not an address of the web');
    }
    if (request.isOnlyOutside && isLocalOrPrivateHost(address.hostname)) {
      throw new HttpError('address', 'The address leads into this network');
    }
    const ending = new RequestEnd(request.signal);
    ending.limit(request.headLimit);
    const response = await ending.during(
      'unreachable',
      fetch(address, {
        method,
        headers: { ...headers },
        body: typeof body === 'object' ? body.slice() : (body ?? null),
        signal: ending.signal,
        cache: 'no-store',
        credentials: 'omit',
        // Whoever asks decides whether to follow, but no page is told where it would lead.
        redirect: 'error',
        referrerPolicy: 'no-referrer',
      }),
    );
    ending.limit(request.bodyLimit);
    const values = [...response.headers].map(([name, value]) => [name, [value]] as const);
    return new StreamedResponse(response.status, new Map(values), piecesOf(response, ending));
  }
}

async function* piecesOf({ body }: Response, ending: RequestEnd): AsyncGenerator<Uint8Array> {
  const reader = body?.getReader();
  try {
    while (reader) {
      const { value } = await ending.during('closed', reader.read());
      if (!value) return;
      yield value;
    }
  } finally {
    ending.limit(undefined);
    // Nobody wants the rest.
    await reader?.cancel().catch(() => {});
  }
}

/** Ends a request early, and knows why. */
class RequestEnd {
  private readonly canceler = new AbortController();
  private reason: HttpErrorKind | null = null;
  private timer = 0;

  constructor(signal?: AbortSignal) {
    const cancel = () => this.end('canceled');
    if (signal?.aborted) cancel();
    signal?.addEventListener('abort', cancel);
  }

  get signal(): AbortSignal {
    return this.canceler.signal;
  }

  /** Sets a limit from now on, in place of the one before. */
  limit(duration: Duration | undefined): void {
    clearTimeout(this.timer);
    if (duration === undefined) return;
    this.timer = setTimeout(() => this.end('timeout'), duration / microsPerMillisecond);
  }

  /** Waits for work. A failure that nobody here has caused is of this kind. */
  async during<T>(kind: HttpErrorKind, work: Promise<T>): Promise<T> {
    try {
      return await work;
    } catch (error) {
      this.limit(undefined);
      throw new HttpError(this.reason ?? kind, error instanceof Error ? error.message : String(error));
    }
  }

  private end(reason: HttpErrorKind): void {
    this.reason ??= reason;
    this.canceler.abort();
  }
}
