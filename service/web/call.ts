import type { IncomingHttpHeaders } from 'node:http';
import type { Session } from '../accounts/sessions.ts';
import type { Fields } from './fields.ts';
import type { PlainAnswer } from './plain_answer.ts';
import { type Refusal, sessionOver } from './refusal.ts';

/** One request, as its handler sees it. */
export class Call {
  constructor(
    /** Of the query for GET, else of the body. */
    readonly fields: Fields,
    /** Where it came from, for the limits. */
    readonly origin: string,
    readonly headers: IncomingHttpHeaders,
    private readonly found: Session | null,
    /** Of the address, also where there is a body. */
    readonly query: Fields = fields,
    /** Whoever asks does not wait any more. */
    readonly signal: AbortSignal = new AbortController().signal,
    /** Where it came in. */
    readonly port?: number,
    /** In bytes, of the body. */
    readonly size = 0,
  ) {}

  get token(): string {
    return tokenOf(this.headers);
  }

  /** As the app says it. Empty for who does not. */
  get deviceId(): string {
    return String(this.headers['x-device-id'] ?? '') || this.fields.text('device_id');
  }

  /** Null for a stranger. */
  get sessionId(): string | null {
    return this.found?.id ?? null;
  }

  /** Refused without one. */
  get session(): Session {
    if (!this.found) throw sessionOver();
    return this.found;
  }
}

/** Empty when there is none. */
export function tokenOf({ authorization }: IncomingHttpHeaders): string {
  return /^Bearer (\S+)$/.exec(authorization ?? '')?.[1] ?? '';
}

export interface Route {
  readonly needsSession: boolean;
  /** Gives what stands beside `errcode`, or fails with a `Refusal`. */
  readonly handle: (call: Call) => Promise<object> | object;
  /** What says so in place of the usual form, such as a page for people. */
  readonly refusalAnswer?: (refusal: Refusal) => PlainAnswer;
  /** A longer request is refused. Else it depends on who asks. */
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
