import { randomBytes, timingSafeEqual } from 'node:crypto';
import type { IncomingMessage } from 'node:http';

/**
 * Who may speak with this start of the app. Browsers give cookies to every port of a name, and a service worker lives
 * on at the address of an app that has ended: so each start has a name of its own, and a cookie opens the page alone.
 * The way to the data takes the key, which only the address and the page hold.
 */
export class Access {
  /** The first thing that a window hears: no stranger who took the port can know it. */
  readonly countersign = newSecret();
  private readonly key = newSecret();
  private readonly cookie: string;
  private readonly host: string;

  constructor(name: string, port: number) {
    // Browsers leave the usual port out.
    this.host = new URL(`http://${name}:${port}`).host;
    // Where the name is that of the machine, a calendar at another port keeps its own.
    this.cookie = `page${port}=${newSecret()}`;
  }

  get address(): string {
    return `http://${this.host}/?key=${this.key}.${this.countersign}`;
  }

  get newCookie(): string {
    // "Strict" would fail when Firefox loads a page again to which a file of ours has led.
    return `${this.cookie}; Path=/; HttpOnly; SameSite=Lax`;
  }

  mayOpen(request: IncomingMessage): boolean {
    return this.brings(request, `${this.key}.${this.countersign}`);
  }

  mayLoad(request: IncomingMessage): boolean {
    const cookies = request.headers.cookie?.split('; ') ?? [];
    return this.isFromHere(request) && cookies.some(cookie => isSame(cookie, this.cookie));
  }

  mayConnect(request: IncomingMessage): boolean {
    return this.brings(request, this.key);
  }

  private brings(request: IncomingMessage, expected: string): boolean {
    const key = new URLSearchParams(request.url?.split('?')[1]).get('key');
    return this.isFromHere(request) && isSame(key ?? '', expected);
  }

  /**
   * Whether a request comes from the app's own page. False for a page of another origin, and for a name that was made
   * to point to this machine.
   */
  private isFromHere({ headers: { host, origin } }: IncomingMessage): boolean {
    return host === this.host && (origin === undefined || origin === `http://${host}`);
  }
}

function newSecret(): string {
  return randomBytes(32).toString('base64url');
}

function isSame(given: string, expected: string): boolean {
  const [a, b] = [Buffer.from(given), Buffer.from(expected)];
  return a.length === b.length && timingSafeEqual(a, b);
}
