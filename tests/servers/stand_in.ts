import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text as textOf } from 'node:stream/consumers';
import { setTimeout as wait } from 'node:timers/promises';

/**
 * How a request fares. Lost: the service acts, and its reply never comes. Cut: half of the reply. Silent: nothing, ever. A
 * number is the status of a refusal, without the service hearing of it.
 */
export type Manner = 'pass' | 'lost' | 'cut' | 'silent' | `after${number}s` | number;

export interface StandInRequest {
  readonly method: string;
  readonly url: URL;
  readonly headers: IncomingMessage['headers'];
  readonly body: string;
}

export interface StandInAnswer {
  readonly status: number;
  readonly headers?: Readonly<Record<string, string>>;
  readonly body?: string | object;
}

/** A service that is played from its published description. It does as it is told. `await using` ends it. */
export abstract class StandIn implements AsyncDisposable {
  /** The requests, such as "GET /calendars", oldest first. */
  readonly requests: string[] = [];
  mannerOf: (target: string) => Manner = () => 'pass';
  private readonly server = createServer((incoming, response) => void this.reply(incoming, response));

  async listen(port = 0): Promise<this> {
    this.server.listen(port, '127.0.0.1');
    await once(this.server, 'listening');
    return this;
  }

  get url(): string {
    return `http://127.0.0.1:${(this.server.address() as AddressInfo).port}`;
  }

  async [Symbol.asyncDispose](): Promise<void> {
    this.server.closeAllConnections();
    this.server.close();
    await once(this.server, 'close');
  }

  protected abstract answer(request: StandInRequest): StandInAnswer | Promise<StandInAnswer>;
  protected abstract refuse(status: number): StandInAnswer;

  private async reply(incoming: IncomingMessage, response: ServerResponse): Promise<void> {
    const { method = '', headers } = incoming;
    const url = new URL(incoming.url ?? '', this.url);
    const wanted = url.searchParams.get('as');
    if (wanted !== null) {
      const meant = url.searchParams.get('for') ?? '';
      this.mannerOf = target => (target.startsWith(meant) ? ((Number(wanted) || wanted) as Manner) : 'pass');
      response.end();
      return;
    }
    const body = await textOf(incoming);
    const target = `${method} ${url.pathname}`;
    this.requests.push(target);
    const manner = this.mannerOf(target);
    if (manner === 'silent') return;
    const [, seconds] = /^after(.+)s$/.exec(String(manner)) ?? [];
    if (seconds) await wait(Number(seconds) * 1000, undefined, { ref: false });
    const answer =
      typeof manner === 'number' ? this.refuse(manner) : await this.answer({ method, url, headers, body });
    if (manner === 'lost') {
      response.destroy();
      return;
    }
    const isText = typeof answer.body === 'string';
    const text = isText ? String(answer.body) : answer.body ? JSON.stringify(answer.body) : '';
    const type = isText ? 'text/html; charset=utf-8' : 'application/json; charset=utf-8';
    response.writeHead(answer.status, {
      'content-type': type,
      'content-length': Buffer.byteLength(text),
      ...answer.headers,
    });
    if (manner === 'cut') response.write(text.slice(0, text.length / 2), () => response.destroy());
    else response.end(text);
  }
}
