import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text as textOf } from 'node:stream/consumers';
import { setTimeout as wait } from 'node:timers/promises';

const manners = {
  whole: send,
  gbk: (response: ServerResponse, text: string) =>
    response.setHeader('content-type', 'text/calendar; charset=GBK').end(encodeGbk(text)),
  /** A page for signing in, in place of the feed. */
  login: (response: ServerResponse) =>
    response.setHeader('content-type', 'text/html').end('<!doctype html><title>登录</title><form></form>'),
  after10s: late(10_000),
  after20s: late(20_000),
  /** Half of the feed, without a length told before: the connection does not say that more was to come. */
  cut(response: ServerResponse, text: string) {
    response.useChunkedEncodingByDefault = false;
    response.setHeader('connection', 'close').write(halfOf(text));
    response.end();
  },
  /** Half of the feed, and the connection breaks. */
  broken(response: ServerResponse, text: string) {
    response.write(halfOf(text), () => response.destroy());
  },
  /** Leads to the same path with "?moved", where the feed is. */
  moved: (response: ServerResponse) => response.writeHead(302, { location: '?moved' }).end(),
};

/** How a feed answers. A number is the status of an answer without a calendar. */
export type Manner = keyof typeof manners | number;

interface Feed {
  readonly text: string;
  readonly manners: readonly Manner[];
}

/** Calendars that answer as those on the internet do. `await using` ends it. */
export class FeedServer implements AsyncDisposable {
  /** The paths that were asked for, oldest first. */
  readonly requests: string[] = [];
  private readonly feeds = new Map<string, Feed>();
  private readonly server = createServer((request, response) => void this.answer(request, response));

  static async start(port = 0): Promise<FeedServer> {
    const feeds = new FeedServer();
    feeds.server.listen(port, '127.0.0.1');
    await once(feeds.server, 'listening');
    return feeds;
  }

  get url(): string {
    return `http://127.0.0.1:${(this.server.address() as AddressInfo).port}`;
  }

  /** Publishes a feed. Of several manners each is that of one answer; the last one stays. */
  publish(path: string, text: string, ...answers: readonly Manner[]): void {
    this.feeds.set(path, { text, manners: answers.length > 0 ? answers : ['whole'] });
  }

  async [Symbol.asyncDispose](): Promise<void> {
    this.server.closeAllConnections();
    this.server.close();
    await once(this.server, 'close');
  }

  private async answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { pathname, searchParams } = new URL(request.url ?? '', this.url);
    const feed = this.feeds.get(pathname);
    if (request.method === 'PUT') {
      const text = await textOf(request);
      const wanted = searchParams.get('as')?.split(',') ?? [];
      this.publish(pathname, text || (feed?.text ?? ''), ...wanted.map(readManner));
      response.end();
      return;
    }
    this.requests.push(pathname);
    const [manner = 404, ...later] = feed?.manners ?? [];
    if (feed && later.length > 0) this.feeds.set(pathname, { ...feed, manners: later });
    if (typeof manner === 'number') response.writeHead(manner).end();
    else if (searchParams.has('moved')) send(response, feed?.text ?? '');
    else await manners[manner](response, feed?.text ?? '');
  }
}

/** A calendar with these events, each told by its lines. */
export function feedOf(...events: readonly (readonly string[])[]): string {
  const components = events.flatMap(lines => ['BEGIN:VEVENT', ...lines, 'END:VEVENT']);
  return ['BEGIN:VCALENDAR', 'VERSION:2.0', ...components, 'END:VCALENDAR', ''].join('\r\n');
}

function send(response: ServerResponse, text: string): void {
  response.setHeader('content-type', 'text/calendar; charset=utf-8').end(text);
}

function late(milliseconds: number) {
  return async (response: ServerResponse, text: string) => {
    await wait(milliseconds, undefined, { ref: false });
    send(response, text);
  };
}

function halfOf(text: string): string {
  return text.slice(0, text.length / 2);
}

function readManner(text: string): Manner {
  if (text in manners) return text as keyof typeof manners;
  return Number(text);
}

/** Encodes a text by the table of the decoder, read backwards: Node.js has no encoder. */
function encodeGbk(text: string): Buffer {
  const pairs = new Map<string, number>();
  for (let pair = 0x8140; pair <= 0xfefe; pair++) {
    pairs.set(new TextDecoder('gbk').decode(Uint8Array.of(pair >> 8, pair & 0xff)), pair);
  }
  return Buffer.concat(
    [...text].map(character => {
      const pair = pairs.get(character);
      return character < '\x80' || pair === undefined
        ? Buffer.from(character)
        : Buffer.of(pair >> 8, pair & 0xff);
    }),
  );
}
