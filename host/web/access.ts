import { randomBytes, timingSafeEqual } from 'node:crypto';
import type { IncomingMessage } from 'node:http';

/**
 * Who may speak with this start of the app. Its address carries a key; the browser that opens it gets a cookie, which
 * no script can read and no other site can use.
 */
export class Access {
  private readonly key = randomBytes(32).toString('base64url');
  private readonly host: string;
  /** Cookies know no ports, and several starts may run side by side. */
  private readonly cookie: string;

  constructor(port: number) {
    // Browsers leave the usual port out.
    this.host = new URL(`http://calendar.localhost:${port}`).host;
    this.cookie = `key${port}=${this.key}`;
  }

  get address(): string {
    return `http://${this.host}/?key=${this.key}`;
  }

  get newCookie(): string {
    return `${this.cookie}; Path=/; HttpOnly; SameSite=Strict`;
  }

  bringsKey(request: IncomingMessage): boolean {
    const key = new URLSearchParams(request.url?.split('?')[1]).get('key');
    return this.isFromHere(request) && isSame(key ?? '', this.key);
  }

  /** Also false for a page of another origin, and for a name that was made to point to this machine. */
  hasCookie(request: IncomingMessage): boolean {
    const cookies = request.headers.cookie?.split('; ') ?? [];
    return this.isFromHere(request) && cookies.some(cookie => isSame(cookie, this.cookie));
  }

  private isFromHere({ headers: { host, origin } }: IncomingMessage): boolean {
    return host === this.host && (origin === undefined || origin === `http://${host}`);
  }
}

function isSame(given: string, expected: string): boolean {
  const [a, b] = [Buffer.from(given), Buffer.from(expected)];
  return a.length === b.length && timingSafeEqual(a, b);
}
