import { type Http, HttpError, type HttpRequest, type HttpResponse } from '../http.ts';
import { StreamedResponse } from '../streamed_response.ts';
import type { HostCalls } from './host_calls.ts';
import type { HostConnection } from './host_connection.ts';

/** Large bodies are sent in pieces of this size, since all of a photo at once would hold up the page. */
const bytesAtOnce = 2 ** 18;

export class RemoteHttp implements Http {
  private readonly host: HostCalls;
  private requests = 0;

  constructor(connection: HostConnection) {
    this.host = connection.calls(() => new HttpError('closed', 'The connection to the host broke off'));
  }

  async send({ signal, ...content }: HttpRequest): Promise<HttpResponse> {
    if (signal?.aborted) throw canceled();
    const request = ++this.requests;
    signal?.addEventListener('abort', () => this.cancel(request));
    let { body } = content;
    while (body instanceof Uint8Array && body.length > bytesAtOnce) {
      // When the connection breaks here the call fails, so that no server gets half a body.
      await this.host.sendAhead(request, body.subarray(0, bytesAtOnce));
      if (signal?.aborted) throw canceled();
      body = body.subarray(bytesAtOnce);
    }
    const { status, headers } = await this.host.sendRequest(request, { ...content, ...(body && { body }) });
    return new StreamedResponse(status, new Map(headers), this.bodyOf(request, signal));
  }

  /**
   * Asks the host for a piece only when somebody reads it. So a slow reader holds the server back, and nothing piles
   * up.
   */
  private async *bodyOf(request: number, signal?: AbortSignal): AsyncGenerator<Uint8Array> {
    try {
      let piece = await this.host.readResponse(request);
      while (piece) {
        yield piece;
        piece = await this.host.readResponse(request);
      }
    } catch (error) {
      throw signal?.aborted ? canceled() : error;
    } finally {
      this.cancel(request);
    }
  }

  private cancel(request: number): void {
    // Nothing to do about a failure: without a connection, the host has given the request up by itself.
    this.host.cancelRequest(request).catch(() => {});
  }
}

function canceled(): HttpError {
  return new HttpError('canceled', 'The request was canceled');
}
