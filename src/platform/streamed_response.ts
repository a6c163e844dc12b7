/*
 * Collects a body that arrives in pieces into one array. Text is decoded from the joined bytes, so
 * a character that is split between two pieces stays whole.
 */
import type { HttpResponse } from './http.ts';
import { joinBytes } from './join_bytes.ts';

/** A response whose body arrives piece by piece. */
export class StreamedResponse implements HttpResponse {
  constructor(
    readonly status: number,
    readonly headers: ReadonlyMap<string, readonly string[]>,
    readonly body: AsyncIterable<Uint8Array>,
  ) {}

  async bytes(): Promise<Uint8Array> {
    const pieces: Uint8Array[] = [];
    for await (const piece of this.body) pieces.push(piece);
    return joinBytes(pieces);
  }

  async text(): Promise<string> {
    return new TextDecoder().decode(await this.bytes());
  }
}
