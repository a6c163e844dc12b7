import type { HttpResponse } from './http.ts';

/** A response whose body comes piece by piece. */
export class StreamedResponse implements HttpResponse {
  constructor(
    readonly status: number,
    readonly headers: ReadonlyMap<string, readonly string[]>,
    readonly body: AsyncIterable<Uint8Array>,
  ) {}

  async bytes(): Promise<Uint8Array> {
    const pieces: Uint8Array[] = [];
    for await (const piece of this.body) pieces.push(piece);
    const whole = new Uint8Array(pieces.reduce((length, piece) => length + piece.length, 0));
    let offset = 0;
    for (const piece of pieces) {
      whole.set(piece, offset);
      offset += piece.length;
    }
    return whole;
  }

  async text(): Promise<string> {
    return new TextDecoder().decode(await this.bytes());
  }
}
