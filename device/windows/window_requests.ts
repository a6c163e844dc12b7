/*
 * Carries out a window's HTTP requests step by step, under a number that the caller gives each of
 * them. Pieces of a large body are gathered first, `send` joins them and gives back status and
 * headers, and `read` then fetches the answer's body piece by piece until null.
 */
import { type Http, HttpError, type HttpRequest } from '../../src/platform/http.ts';
import { joinBytes } from '../../src/platform/join_bytes.ts';
import type { ResponseHead } from '../../src/platform/remote/host_calls.ts';

/** Requests of one window to servers. */
export class WindowRequests {
  /** The beginnings of large bodies. */
  private readonly ahead = new Map<number, readonly Uint8Array[]>();
  private readonly cancelers = new Map<number, AbortController>();
  private readonly bodies = new Map<number, AsyncIterator<Uint8Array>>();

  constructor(private readonly http: Http) {}

  receive(request: number, piece: Uint8Array): void {
    this.ahead.set(request, [...(this.ahead.get(request) ?? []), piece]);
  }

  async send(request: number, content: Omit<HttpRequest, 'signal'>): Promise<ResponseHead> {
    const canceler = new AbortController();
    this.cancelers.set(request, canceler);
    const ahead = this.ahead.get(request) ?? [];
    this.ahead.delete(request);
    // Pieces of 3 and 2 bytes sent ahead and a body of 1 make 6 bytes. For a body that is not
    // bytes this is false, and spreading it changes nothing.
    const whole = content.body instanceof Uint8Array && { body: joinBytes([...ahead, content.body]) };
    try {
      const { status, headers, body } = await this.http.send({
        ...content,
        ...whole,
        signal: canceler.signal,
      });
      this.bodies.set(request, body[Symbol.asyncIterator]());
      return { status, headers: [...headers] };
    } catch (error) {
      this.cancelers.delete(request);
      throw error;
    }
  }

  async read(request: number): Promise<Uint8Array | null> {
    const body = this.bodies.get(request);
    if (!body) throw new HttpError('closed', 'The request has ended');
    const { done, value } = await body.next();
    return done ? null : value;
  }

  cancel(request: number): void {
    this.cancelers.get(request)?.abort();
    this.cancelers.delete(request);
    this.bodies.delete(request);
    this.ahead.delete(request);
  }

  cancelAll(): void {
    // A `Map` allows `cancel` to delete the current key during the loop.
    for (const request of this.cancelers.keys()) this.cancel(request);
  }
}
