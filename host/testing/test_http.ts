import { type Http, HttpError, type HttpRequest, type HttpResponse } from '../../src/platform/http.ts';
import { StreamedResponse } from '../../src/platform/streamed_response.ts';
import { NodeHttp } from '../device/node_http.ts';

export interface TestAnswer {
  /** 200 unless told. */
  readonly status?: number;
  readonly headers?: Readonly<Record<string, string | readonly string[]>>;
  readonly body?: string | Uint8Array | AsyncIterable<Uint8Array>;
}

type Answer = (request: HttpRequest) => TestAnswer | Promise<TestAnswer>;

/** Answers what a test has prepared. Servers on this machine are really asked, all others are out of reach. */
export class TestHttp implements Http {
  /** All that was sent, oldest first. */
  readonly requests: HttpRequest[] = [];
  /** How many of them have no answer yet. */
  underWay = 0;
  private readonly answers: { readonly target: string; readonly answer: Answer }[] = [];
  private readonly local = new NodeHttp();

  /**
   * Prepares an answer. The target is such as "GET https://example.com/a.ics"; a "*" at its end stands for any rest.
   * The last one counts.
   */
  on(target: string, answer: Answer): void {
    this.answers.unshift({ target, answer });
  }

  async send(request: HttpRequest): Promise<HttpResponse> {
    this.requests.push(request);
    this.underWay++;
    try {
      return await this.answer(request);
    } finally {
      this.underWay--;
    }
  }

  private async answer(request: HttpRequest): Promise<HttpResponse> {
    const asked = `${request.method ?? 'GET'} ${request.url}`;
    const prepared = this.answers.find(({ target }) =>
      target.endsWith('*') ? asked.startsWith(target.slice(0, -1)) : asked === target,
    );
    if (prepared) return responseOf(await prepared.answer(request));
    if (/^https?:\/\/(127\.0\.0\.1|localhost)[:/]/.test(request.url)) return this.local.send(request);
    throw new HttpError('unreachable', `The test has no answer for ${asked}`);
  }
}

function responseOf({ status = 200, headers = {}, body = '' }: TestAnswer): HttpResponse {
  const named = Object.entries(headers).map(
    ([name, values]) => [name.toLowerCase(), [values].flat()] as const,
  );
  return new StreamedResponse(status, new Map(named), piecesOf(body));
}

async function* piecesOf(body: NonNullable<TestAnswer['body']>): AsyncGenerator<Uint8Array> {
  if (typeof body === 'string') yield new TextEncoder().encode(body);
  else if (body instanceof Uint8Array) yield body;
  else yield* body;
}
