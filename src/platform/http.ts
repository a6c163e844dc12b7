import type { Duration } from '../base/time/duration.ts';

export interface HttpRequest {
  readonly method?: string;
  readonly url: string;
  /**
   * For an address that comes from outside, not from the user. The request is refused when it leads to this machine or
   * into the network it is in, also by a redirect.
   */
  readonly isOnlyOutside?: boolean;
  /**
   * Accepts a certificate that nobody vouches for, where the server is this machine or an address in the private
   * network.
   */
  readonly trustPrivateNetworkCertificates?: boolean;
  readonly headers?: Readonly<Record<string, string>>;
  readonly body?: string | Uint8Array;
  /** How long to wait for the head of the reply. */
  readonly headLimit?: Duration;
  /** How long to wait for the whole body, counted from the head. */
  readonly bodyLimit?: Duration;
  readonly signal?: AbortSignal;
}

/** The reply of a server. Redirects are not followed: the caller decides whether to do so, and with which headers. */
export interface HttpResponse {
  readonly status: number;
  /** Names in lower case; a header sent several times has several values. */
  readonly headers: ReadonlyMap<string, readonly string[]>;
  /** Can be read only once, piece by piece or as a whole. */
  readonly body: AsyncIterable<Uint8Array>;
  bytes(): Promise<Uint8Array>;
  text(): Promise<string>;
}

export type HttpErrorKind =
  'canceled' | 'timeout' | 'unreachable' | 'certificate' | 'closed' | 'address' | 'other';

export class HttpError extends Error {
  override readonly name = 'HttpError';

  constructor(
    readonly kind: HttpErrorKind,
    message: string,
  ) {
    super(message);
  }
}

export interface Http {
  send(request: HttpRequest): Promise<HttpResponse>;
}
