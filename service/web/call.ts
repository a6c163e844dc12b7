import type { IncomingHttpHeaders } from 'node:http';
import type { Session } from '../accounts/sessions.ts';
import type { Fields } from './fields.ts';
import type { PlainAnswer } from './plain_answer.ts';
import { type Refusal, sessionOver } from './refusal.ts';

/** One request, as its handler sees it. */
export class Call {
  constructor(
    /** What came with the request: in the address for GET, else in the body. */
    readonly fields: Fields,
    /** Where it came from, for the limits. */
    readonly origin: string,
    readonly headers: IncomingHttpHeaders,
    private readonly found: Session | null,
    /** What came in the address, also where there is a body. */
    readonly query: Fields = fields,
    /** Aborted when whoever asks does not wait any more. */
    readonly signal: AbortSignal = new AbortController().signal,
    /** The port at which the request came in. */
    readonly port?: number,
    /** Bytes of the body. */
    readonly size = 0,
  ) {}

  get token(): string {
    return tokenOf(this.headers);
  }

  /** The id of the device, as the app says it. Empty where it does not. */
  get deviceId(): string {
    return String(this.headers['x-device-id'] ?? '') || this.fields.text('device_id');
  }

  /** Null for a stranger. */
  get sessionId(): string | null {
    return this.found?.id ?? null;
  }

  /** Refuses whoever is not signed in. */
  get session(): Session {
    if (!this.found) throw sessionOver();
    return this.found;
  }
}

/** The token of a session; empty when there is none. */
export function tokenOf({ authorization }: IncomingHttpHeaders): string {
  return /^Bearer (\S+)$/.exec(authorization ?? '')?.[1] ?? '';
}

export interface Route {
  readonly needsSession: boolean;
  /** Gives what stands beside `errcode`, or fails with a `Refusal`. */
  readonly handle: (call: Call) => Promise<object> | object;
  /** Gives the answer to a refused request in place of the usual form, such as a page for people. */
  readonly refusalAnswer?: (refusal: Refusal) => PlainAnswer;
  /** A longer request is refused. Without this, it depends on who asks. */
  readonly mostBytes?: number;
}

/** By method and path, such as "GET /user/info". */
export type Routes = Readonly<Record<string, Route>>;

export function open(handle: Route['handle']): Route {
  return { needsSession: false, handle };
}

export function signedIn(handle: Route['handle']): Route {
  return { needsSession: true, handle };
}
