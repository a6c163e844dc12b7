import type { IncomingMessage, ServerResponse } from 'node:http';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { createGzip } from 'node:zlib';

const patienceMs = 60_000;

/** What a handler gives when the answer may be too long to be held at once: JSON, piece by piece. */
export class PiecedAnswer {
  constructor(readonly pieces: () => AsyncIterable<string>) {}

  /** Sends the pieces as fast as they are taken. Whoever takes nothing for a while is given up. */
  async send({ headers }: IncomingMessage, response: ServerResponse): Promise<void> {
    response.setTimeout(patienceMs, () => response.destroy());
    const isCompressed = /\bgzip\b/.test(String(headers['accept-encoding']));
    response.writeHead(200, {
      'content-type': 'application/json; charset=utf-8',
      'cache-control': 'no-store',
      'x-content-type-options': 'nosniff',
      vary: 'accept-encoding',
      ...(isCompressed && { 'content-encoding': 'gzip' }),
    });
    const pieces = Readable.from(this.pieces(), { highWaterMark: 1 });
    await (isCompressed ? pipeline(pieces, createGzip(), response) : pipeline(pieces, response));
  }

  /** All of it, for tests. */
  async text(): Promise<string> {
    let text = '';
    for await (const piece of this.pieces()) text += piece;
    return text;
  }
}
