import { type Http, HttpError, type HttpRequest } from '../../src/platform/http.ts';
import type { ResponseHead } from '../../src/platform/remote/host_calls.ts';

/** What one window is asking of servers. */
export class WindowRequests {
  private readonly cancelers = new Map<number, AbortController>();
  private readonly bodies = new Map<number, AsyncIterator<Uint8Array>>();

  constructor(private readonly http: Http) {}

  async send(request: number, content: Omit<HttpRequest, 'signal'>): Promise<ResponseHead> {
    const canceler = new AbortController();
    this.cancelers.set(request, canceler);
    try {
      const { status, headers, body } = await this.http.send({ ...content, signal: canceler.signal });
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
  }

  cancelAll(): void {
    for (const request of this.cancelers.keys()) this.cancel(request);
  }
}
