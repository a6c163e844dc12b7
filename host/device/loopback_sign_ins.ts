import { randomBytes } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Clock } from '../../src/base/time/clock.ts';
import type { BrowserAnswer, BrowserSignIns, LoopbackName } from '../../src/platform/browser_sign_ins.ts';
import type { Links } from '../../src/platform/links.ts';
import { listenOnLoopback } from '../web/loopback.ts';
import { pageHeaders, signedInPage } from './signed_in_page.ts';

/** Time to look for a password, and for the telephone that confirms it. */
const patience = 10 * 60_000;

type Parameters = BrowserAnswer['parameters'];

/** Each sign-in listens on a port of its own, for as long as it lasts. */
export class LoopbackSignIns implements BrowserSignIns {
  private readonly running = new Set<() => void>();

  constructor(
    private readonly links: Links,
    private readonly clock: Clock,
  ) {}

  async signIn(address: string, name: LoopbackName = '127.0.0.1'): Promise<BrowserAnswer | null> {
    let end: (parameters: Parameters | null) => void = () => {};
    const ended = new Promise<Parameters | null>(resolve => {
      end = resolve;
    });
    const giveUp = () => end(null);
    this.running.add(giveUp);
    const cancelLimit = this.clock.after(patience, giveUp);
    try {
      const state = randomBytes(32).toString('base64url');
      const { port, servers } = await listenOnLoopback(0);
      for (const server of servers) {
        server.on('request', (request, response) => answerBrowser(request, response, state, end));
        void ended.then(() => server.close());
      }
      const redirectUri = `http://${name}:${port}`;
      const page = new URL(address);
      page.searchParams.set('redirect_uri', redirectUri);
      page.searchParams.set('state', state);
      if (!(await this.links.open(page.href))) throw new Error('No browser could be opened');
      const parameters = await ended;
      return parameters && { redirectUri, parameters };
    } finally {
      giveUp();
      cancelLimit();
      this.running.delete(giveUp);
    }
  }

  giveUp(): void {
    for (const giveUp of this.running) giveUp();
  }
}

/**
 * Answers the browser that comes back. Others may ask here, too: the browser for an icon, a stranger for whatever there
 * is.
 */
function answerBrowser(
  request: IncomingMessage,
  response: ServerResponse,
  state: string,
  end: (parameters: Parameters) => void,
): void {
  const [path, query] = request.url?.split('?') ?? [];
  const { state: given, ...parameters } = Object.fromEntries(new URLSearchParams(query));
  if (request.method !== 'GET' || path !== '/' || given !== state) {
    response.writeHead(404, { Connection: 'close' }).end();
    return;
  }
  response
    .writeHead(200, { ...pageHeaders, Connection: 'close' })
    .end(signedInPage(parameters.code ? 'signedIn' : 'refused'), () => end(parameters));
}
