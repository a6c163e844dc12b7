import {
  type ClientRequest,
  Agent as HttpAgent,
  type IncomingMessage,
  request as requestHttp,
} from 'node:http';
import { type AgentOptions, Agent as HttpsAgent, request as requestHttps } from 'node:https';
import { pipeline, type Readable } from 'node:stream';
import { constants, createBrotliDecompress, createGunzip } from 'node:zlib';
import { type Duration, microsPerMillisecond } from '../../src/base/time/duration.ts';
import {
  type Http,
  HttpError,
  type HttpErrorKind,
  type HttpRequest,
  type HttpResponse,
} from '../../src/platform/http.ts';
import { isLocalOrPrivateHost } from '../../src/platform/private_hosts.ts';
import { StreamedResponse } from '../../src/platform/streamed_response.ts';
import { errorCode } from './disk.ts';
import { FingerprintAgent } from './fingerprint_agent.ts';
import { checkIsOutside, lookupOutside } from './outside.ts';

const connections = {
  keepAlive: true,
  autoSelectFamily: true,
  // Shorter than servers keep an idle connection; else a request meets one that closes this very moment.
  timeout: 4_000,
  // Node.js gives an address up after 250 ms, which the far side of the world does not always keep.
  autoSelectFamilyAttemptTimeout: 2_000,
};

/** Requests over Node.js, which knows neither the limits of a browser nor hidden ones of its own. */
export class NodeHttp implements Http {
  private readonly agents = agentsFor(connections);
  /** Connections of their own: one that is open already is used again without another look at where it leads. */
  private readonly outsideAgents = agentsFor({ ...connections, lookup: lookupOutside });

  private readonly homeAgent = new HttpsAgent({ ...connections, rejectUnauthorized: false });

  /** For the one server whose certificate nobody vouches for but the user. */
  private trusted: { readonly origin: string; readonly agent: HttpsAgent } | null = null;

  /** Trusts a server by its certificate, which is compared before anything is sent. */
  trust(address: string, fingerprint: string): void {
    const agent = new FingerprintAgent(connections, fingerprint);
    this.trusted = { origin: new URL(address).origin, agent };
  }

  async send(request: HttpRequest): Promise<HttpResponse> {
    const url = URL.canParse(request.url) ? new URL(request.url) : null;
    if (url?.protocol !== 'http:' && url?.protocol !== 'https:') {
      throw new HttpError('address', 'Not an address of the web');
    }
    if (request.isOnlyOutside) checkIsOutside(url.hostname);
    const agents = request.isOnlyOutside ? this.outsideAgents : this.agents;
    const options = {
      method: request.method ?? 'GET',
      headers: { 'accept-encoding': 'gzip, br', ...request.headers },
    };
    try {
      const outgoing =
        url.protocol === 'https:'
          ? requestHttps(url, { ...options, agent: this.trustingAgentFor(url, request) ?? agents.https })
          : requestHttp(url, { ...options, agent: agents.http });
      const incoming = await exchange(outgoing, request);
      const headers = new Map(
        Object.entries(incoming.headersDistinct).map(([name, values]) => [name, values ?? []]),
      );
      return new StreamedResponse(incoming.statusCode ?? 0, headers, bodyOf(incoming));
    } catch (error) {
      throw httpErrorOf(error);
    }
  }

  /** The agent for a server that has made its certificate itself, and that the user trusts all the same. */
  private trustingAgentFor(url: URL, request: HttpRequest): HttpsAgent | null {
    if (this.trusted?.origin === url.origin) return this.trusted.agent;
    return request.trustPrivateNetworkCertificates && isLocalOrPrivateHost(url.hostname)
      ? this.homeAgent
      : null;
  }
}

function agentsFor(options: AgentOptions) {
  return { http: new HttpAgent(options), https: new HttpsAgent(options) };
}

/** Sends the request and gives the head of the answer; the limits and the signal also hold for the body. */
function exchange(outgoing: ClientRequest, request: HttpRequest): Promise<IncomingMessage> {
  return new Promise((resolve, reject) => {
    let underway: ClientRequest | IncomingMessage = outgoing;
    const cancel = () => underway.destroy(new HttpError('canceled', 'The request was canceled'));
    const expire = () => underway.destroy(new HttpError('timeout', 'The server took too long'));
    let timer = startLimit(request.headLimit, expire);
    outgoing.on('error', reject);
    outgoing.on('response', incoming => {
      underway = incoming;
      // Without a listener a stream forgets why it ended, and whoever reads it later would not learn it.
      incoming.on('error', () => {});
      clearTimeout(timer);
      timer = startLimit(request.bodyLimit, expire);
      resolve(incoming);
    });
    outgoing.on('close', () => {
      clearTimeout(timer);
      request.signal?.removeEventListener('abort', cancel);
    });
    request.signal?.addEventListener('abort', cancel);
    if (request.signal?.aborted) cancel();
    else outgoing.end(request.body);
  });
}

function startLimit(limit: Duration | undefined, expire: () => void): NodeJS.Timeout | undefined {
  return limit === undefined ? undefined : setTimeout(expire, limit / microsPerMillisecond);
}

async function* bodyOf(incoming: IncomingMessage): AsyncGenerator<Uint8Array> {
  try {
    yield* decoded(incoming);
  } catch (error) {
    throw httpErrorOf(error);
  }
}

/** Unpacks a body. Gives each piece as soon as it is there, and forgives a missing end, as browsers do. */
function decoded(incoming: IncomingMessage): Readable {
  const nothing = () => {};
  switch (incoming.headers['content-encoding']?.toLowerCase()) {
    case 'gzip':
    case 'x-gzip': {
      const flush = constants.Z_SYNC_FLUSH;
      return pipeline(incoming, createGunzip({ flush, finishFlush: flush }), nothing);
    }
    case 'br': {
      const flush = constants.BROTLI_OPERATION_FLUSH;
      return pipeline(incoming, createBrotliDecompress({ flush, finishFlush: flush }), nothing);
    }
    default:
      return incoming;
  }
}

function httpErrorOf(error: unknown): HttpError {
  if (error instanceof HttpError) return error;
  const code = errorCode(error);
  // When several addresses of a server failed, only the code says why.
  const message = error instanceof Error && error.message ? error.message : code;
  // Without a connection nothing was sent, whatever the reason.
  const isConnecting = error instanceof Error && 'syscall' in error && error.syscall === 'connect';
  return new HttpError(isConnecting ? 'unreachable' : kindOf(code), message);
}

function kindOf(code: string): HttpErrorKind {
  if (/^(ENOTFOUND|EAI_AGAIN|ECONNREFUSED|EHOSTUNREACH|ENETUNREACH|ENETDOWN|ETIMEDOUT)$/.test(code)) {
    return 'unreachable';
  }
  if (/^(ECONNRESET|EPIPE|ERR_STREAM_PREMATURE_CLOSE)$/.test(code)) return 'closed';
  if (/CERT|^UNABLE_TO_|^HOSTNAME_MISMATCH$/.test(code)) return 'certificate';
  return 'other';
}
