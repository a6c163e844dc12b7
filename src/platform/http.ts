import type { Duration } from '../base/time/duration.ts';

export interface HttpRequest {
  readonly method?: string;
  readonly url: string;
  /**
   * For an address that somebody else has written, and the user has not chosen: it leads to the internet, and never to
   * this machine or into the network it is in.
   */
  readonly isOnlyOutside?: boolean;
  /** Takes a certificate that nobody vouches for, where the server is this machine or an address at home. */
  readonly trustPrivateNetworkCertificates?: boolean;
  readonly headers?: Readonly<Record<string, string>>;
  readonly body?: string | Uint8Array;
  /** Until the reply's head is there. */
  readonly headLimit?: Duration;
  /** Until the body is whole, counted from the head. */
  readonly bodyLimit?: Duration;
  readonly signal?: AbortSignal;
}

/** Redirects come back as they are: whoever asked decides whether to follow, and with which headers. */
export interface HttpResponse {
  readonly status: number;
  /** Names in lower case; a header sent several times has several values. */
  readonly headers: ReadonlyMap<string, readonly string[]>;
  /** Can be read once, piece by piece or as a whole. */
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
