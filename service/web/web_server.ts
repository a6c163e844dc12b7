import type { IncomingMessage, ServerResponse } from 'node:http';
import type { JsonObject } from '../../src/base/text/json_object.ts';
import { syncErrorMessage } from '../../src/cloud/result_codes.ts';
import type { Session, Sessions } from '../accounts/sessions.ts';
import { FewAtOnce } from '../few_at_once.ts';
import { Call, type Route, type Routes, tokenOf } from './call.ts';
import { compress } from './compress.ts';
import { Fields } from './fields.ts';
import { findRoute } from './find_route.ts';
import { type Line, OpenAnswer, openLine } from './open_answer.ts';
import { originOf } from './origin.ts';
import { PiecedAnswer } from './pieced_answer.ts';
import { FileAnswer, PlainAnswer } from './plain_answer.ts';
import { readBody } from './read_body.ts';
import { ExplainedRefusal, invalid, LateRefusal, Refusal, serverError, sessionOver } from './refusal.ts';

export interface Answer {
  readonly status: number;
  readonly text: string;
  readonly retryAfterSeconds?: number | undefined;
  /** JSON unless told. */
  readonly type?: string;
  readonly headers?: Readonly<Record<string, string>> | undefined;
  /** An answer that stays open, in place of the text. */
  readonly open?: OpenAnswer;
  /** In place of the text. */
  readonly bytes?: Uint8Array;
  /** In place of the text, too. */
  readonly pieced?: PiecedAnswer;
}

export interface ReceivedRequest {
  readonly path: string;
  readonly query: URLSearchParams;
  /** The port at which the request came in. */
  readonly port: number | undefined;
  session: Session | null;
  /** The body, once it is read. */
  body: JsonObject;
}

/** Cuts the connection. */
export class CutOff extends Error {}

/** What tests put between a request and its answer. Both may throw a `CutOff`, the first a `Refusal`, too. */
export interface Interference {
  before(asked: ReceivedRequest): void;
  after(asked: ReceivedRequest, answer: Answer): Promise<Answer>;
  /** For an answer that stays open. */
  lineFor(asked: ReceivedRequest, line: Line): Line;
}

interface WebServerNeeds {
  readonly routes: Routes;
  /** Routes at addresses without the beginning that all others have, such as pages that people open in a browser. */
  readonly pages: Routes;
  readonly sessions: Pick<Sessions, 'find'>;
  readonly isBehindProxy: boolean;
  readonly log: (line: string) => void;
  readonly interference: Interference | null;
}

const base = '/1.0';
const mostBytes = 20_000_000;
/** The longest request of somebody who has not signed in. */
const fewBytes = 100_000;
/** Only some requests and answers of a user that are larger are held at a time. */
const largeBytes = 1_000_000;
const largeAtOnce = 3;

export class WebServer {
  private readonly acting = new Set<Promise<Answer>>();
  private readonly large = new FewAtOnce(largeAtOnce);

  constructor(private readonly needs: WebServerNeeds) {}

  async answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const [place = '', query] = request.url?.split('?') ?? [];
    const { routes, pages } = this.needs;
    const { route, path, token } = place.startsWith(`${base}/`)
      ? findRoute(routes, request.method, place.slice(base.length))
      : // Monitors only ask whether there is a page.
        findRoute(pages, request.method === 'HEAD' ? 'GET' : request.method, place);
    const asked: ReceivedRequest = {
      path,
      query: new URLSearchParams(query),
      port: request.socket.localPort,
      session: null,
      body: {},
    };
    if (token) asked.query.set('token', token);
    const gone = new AbortController();
    response.once('close', () => gone.abort());
    const acting = this.act(request, asked, route, gone.signal);
    this.acting.add(acting);
    try {
      const { interference } = this.needs;
      const given = await acting.finally(() => this.acting.delete(acting));
      const answer = (await interference?.after(asked, given)) ?? given;
      const { pieced } = answer;
      if (pieced) {
        return await this.large.run(asked.session?.userId ?? 0, () => pieced.send(request, response));
      }
      if (!answer.open) return await send(request, response, answer);
      if (response.destroyed) return;
      const line = openLine(response);
      answer.open.begin(interference?.lineFor(asked, line) ?? line);
    } catch {
      response.destroy();
    }
  }

  /** Waits until nobody needs the database any more. */
  async rest(): Promise<void> {
    await Promise.allSettled(this.acting);
  }

  /** Gives the answer to a request. Fails when there is nobody to answer. */
  private async act(
    request: IncomingMessage,
    asked: ReceivedRequest,
    route: Route | null,
    gone: AbortSignal,
  ): Promise<Answer> {
    const { sessions, interference, log } = this.needs;
    const name = `${request.method} ${asked.path}`;
    try {
      if (!route) throw new Refusal(invalid, 404);
      const token = tokenOf(request.headers);
      const session = token ? await sessions.find(token) : null;
      asked.session = session;
      interference?.before(asked);
      if (route.needsSession && !session) throw sessionOver();
      const isLarge = request.method !== 'GET' && !(Number(request.headers['content-length']) < largeBytes);
      const handle = () => this.handle(request, asked, route, gone);
      const result = await (isLarge && session ? this.large.run(session.userId, handle) : handle());
      // No log names the app's files: each opening of the app asks for hundreds.
      if (result instanceof FileAnswer) return { status: 200, text: '', ...result };
      log(`${name} 0 ${session?.userId ?? ''}`);
      if (result instanceof OpenAnswer) return { status: 200, text: '', open: result };
      if (result instanceof PlainAnswer) return answerWith(result);
      if (result instanceof PiecedAnswer) {
        return {
          status: 200,
          ...(interference ? { text: await result.text() } : { text: '', pieced: result }),
        };
      }
      return { status: 200, text: JSON.stringify({ errcode: 0, ...result }) };
    } catch (error) {
      if (error instanceof CutOff || error === request.errored) throw error;
      const refusal = error instanceof Refusal ? error : new Refusal(serverError, 500);
      // An unknown path may say anything.
      log(`${refusal.status === 404 ? 'unknown' : name} ${refusal.code} ${asked.session?.userId ?? ''}`);
      if (refusal !== error) log(placeOf(error));
      return route?.refusalAnswer ? answerWith(route.refusalAnswer(refusal)) : answerOf(refusal);
    }
  }

  private async handle(request: IncomingMessage, asked: ReceivedRequest, route: Route, gone: AbortSignal) {
    const { session } = asked;
    const query = new Fields(Object.fromEntries(asked.query));
    let size = 0;
    if (request.method !== 'GET') {
      const body = await readBody(request, route.mostBytes ?? (session ? mostBytes : fewBytes));
      asked.body = body.values;
      size = body.size;
    }
    const fields = request.method === 'GET' ? query : new Fields(asked.body);
    const origin = originOf(request, this.needs.isBehindProxy);
    return route.handle(new Call(fields, origin, request.headers, session, query, gone, asked.port, size));
  }
}

function answerWith({ type, text, options: { status = 200, headers } }: PlainAnswer): Answer {
  return { status, type, text, headers };
}

function answerOf(refusal: Refusal): Answer {
  const { code, status, retryAfterSeconds } = refusal;
  const errmsg = refusal instanceof ExplainedRefusal ? refusal.text : syncErrorMessage(code);
  const latest = refusal instanceof LateRefusal ? refusal.latest : undefined;
  const text = JSON.stringify({ errcode: code, errmsg, retry_after: retryAfterSeconds, latest });
  return { status, text, retryAfterSeconds };
}

async function send(request: IncomingMessage, response: ServerResponse, answer: Answer): Promise<void> {
  const { status, type = 'application/json', text, bytes = text, retryAfterSeconds } = answer;
  const headers = {
    'content-type': `${type}; charset=utf-8`,
    'cache-control': 'no-store',
    'x-content-type-options': 'nosniff',
    // The app runs at the same address, where all data are: nothing else may run a script there.
    'content-security-policy': "default-src 'none'",
    ...answer.headers,
  };
  const compressed = await compress(request, headers['content-type'], bytes);
  response.writeHead(status, {
    ...headers,
    vary: 'accept-encoding',
    ...(compressed && { 'content-encoding': 'gzip' }),
    'content-length': Buffer.byteLength(compressed ?? bytes),
    ...(retryAfterSeconds !== undefined && { 'retry-after': String(retryAfterSeconds) }),
  });
  response.end(compressed ?? bytes);
}

/** Where an error comes from, without its message, which may quote what a user has written. */
function placeOf(error: unknown): string {
  if (!(error instanceof Error)) return typeof error;
  const places = error.stack?.split('\n').filter(line => /^\s+at /.test(line)) ?? [];
  return [`${error.name} ${'code' in error ? error.code : ''}`, ...places].join('\n');
}
