import { setTimeout as wait } from 'node:timers/promises';
import type { Session } from '../accounts/sessions.ts';
import { type Kind, kinds } from '../sync/kinds.ts';
import { type Line, OpenAnswer } from '../web/open_answer.ts';
import { Refusal, serverError, sessionOver } from '../web/refusal.ts';
import { type Answer, CutOff, type Interference, type ReceivedRequest } from '../web/web_server.ts';
import type { AssistantScript } from './assistant_script.ts';
import { type SpoilOptions, spoilers } from './spoiled_answers.ts';
import { type SpoilStream, type SpoilStreamOptions, streamSpoilers } from './spoiled_streams.ts';

export const faultNames = [
  /** Acts, and answers after `seconds`. */
  'late',
  /** Acts, then cuts the connection. */
  'lost',
  /** Cuts the connection before acting. */
  'unreachable',
  /** Does not act, and answers `status` or `errcode`, with `retryAfter`. */
  'refused',
  /** Sends half of the answer, or a page of HTML with `isPage`. */
  'garbled',
  /** Holds an answer until a later request was answered. */
  'reordered',
  /** Sends numbers as texts, and null for empty lists. */
  'loose',
  /** Gives a new token with each `/user/info`. */
  'token_renewed',
  'session_ended',
  /** WeChat answers: any code is the name of its user. */
  'weixin',
  /** Does not act, as if another device had changed something. */
  'pull_first',
  /** Sends pages of `size` rows. */
  'small_pages',
  /** A later page has "failed", is the "same" again or "empty". */
  'broken_page',
  /** Sends one row of a list in a form that cannot be read. */
  'bad_row',
  /** Answers a cursor that is lower than the one that came. */
  'cursor_back',
  /** Confirms one id too few ("short"), a "wrong" or a "repeated" one, or "swapped" names. */
  'bad_ack',
  /** Leaves out what earlier services did not say: of groups, deletions and whole lists. */
  'old_service',
  'notice_lost',
  /** Whoever has pushed gets a notice, too, and the answer only `seconds` later. */
  'notice_early',
  /** Sends no pings. */
  'stream_silent',
  'stream_cut',
  // The faults from here on concern answers that come piece by piece.
  /** Sends nothing but signs of life for `seconds`. */
  'wait',
  'pieces',
  'silent',
  'cut',
  'no_done',
  'after_done',
  'bare',
] as const;

export type FaultName = (typeof faultNames)[number];

/** Whom a fault hits, everybody unless told, and what it does to them. */
export interface FaultOptions extends SpoilOptions, SpoilStreamOptions {
  readonly path?: string;
  /** The number of a kind of data. Hits all that speaks of this kind, also among others. */
  readonly kind?: number;
  readonly port?: number;
  readonly user?: number;
  readonly device?: string;
  /** How often it happens. Without this it goes on. */
  readonly times?: number;
  readonly seconds?: number;
  readonly status?: number;
  readonly errcode?: number;
  readonly retryAfter?: number;
  readonly isPage?: boolean;
}

interface Fault {
  readonly name: FaultName;
  readonly options: FaultOptions;
  timesLeft: number;
}

const page = '<!doctype html><title>Gateway</title><p>Please sign in to this network.</p>';

/** Lets things go wrong between a service and its apps, for tests and for trying out. */
export class Faults implements Interference {
  private readonly faults = new Set<Fault>();
  private held: (() => void)[] = [];
  /** The streams of notices, and who has opened them. */
  private readonly lines = new Map<Line, ReceivedRequest>();

  constructor(
    private readonly renew: (session: Session) => Promise<string | null>,
    private readonly assistant: AssistantScript,
  ) {}

  /** Adds a fault. The result ends it. */
  add(name: FaultName, options: FaultOptions = {}): () => void {
    const fault = { name, options, timesLeft: options.times ?? Number.POSITIVE_INFINITY };
    this.faults.add(fault);
    for (const [line, asked] of this.lines) {
      if (name === 'stream_cut') this.cut(line, asked);
      if (name === 'unreachable' && this.find(name, asked)) line.end();
    }
    return () => this.faults.delete(fault);
  }

  before(asked: ReceivedRequest): void {
    if (this.take('unreachable', asked)) throw new CutOff();
    if (this.take('session_ended', asked)) throw sessionOver();
    if (asked.path === '/sync/push' && this.take('pull_first', asked)) throw new Refusal(-21);
    const refused = this.take('refused', asked);
    if (refused) {
      const {
        status = 200,
        errcode = status === 401 ? sessionOver().code : serverError,
        retryAfter,
      } = refused;
      throw new Refusal(errcode, status, retryAfter);
    }
  }

  async after(asked: ReceivedRequest, given: Answer): Promise<Answer> {
    let answer = await this.assistant.play(asked, given);
    if (asked.path === '/user/info' && asked.session && this.take('token_renewed', asked)) {
      const token = await this.renew(asked.session);
      if (token) answer = { ...answer, text: JSON.stringify({ ...JSON.parse(answer.text), token }) };
    }
    if (asked.path === '/sync/push') await this.tellEarly(asked);
    const late = this.take('late', asked);
    if (late) await wait((late.seconds ?? 1) * 1000, undefined, { ref: false });
    if (this.take('reordered', asked)) await new Promise<void>(resolve => this.held.push(resolve));
    else this.letHeldGo();
    if (this.take('lost', asked)) throw new CutOff();
    if (answer.open) {
      const waiting = this.take('wait', asked);
      return waiting ? { ...answer, open: afterSignsOfLife(answer.open, waiting.seconds) } : answer;
    }
    if (answer.bytes) return answer;
    answer = this.spoil(asked, answer);
    if (/json/.test(answer.type ?? 'json') && this.take('loose', asked))
      answer = { ...answer, text: JSON.stringify(JSON.parse(answer.text), loosely) };
    const garbled = this.take('garbled', asked);
    if (garbled)
      answer = { ...answer, text: garbled.isPage ? page : answer.text.slice(0, answer.text.length / 2) };
    return answer;
  }

  lineFor(asked: ReceivedRequest, line: Line): Line {
    this.lines.set(line, asked);
    line.onEnd(() => this.lines.delete(line));
    setImmediate(() => this.cut(line, asked));
    let spoiled = line;
    for (const [name, spoil] of Object.entries<SpoilStream>(streamSpoilers)) {
      const options = this.take(name as FaultName, asked);
      if (options) spoiled = spoil(spoiled, options);
    }
    return { ...spoiled, send: text => this.isSwallowed(asked, String(text)) || spoiled.send(text) };
  }

  weixinUserOf(code: string): string | null {
    return [...this.faults].some(({ name }) => name === 'weixin') ? code : null;
  }

  private cut(line: Line, asked: ReceivedRequest): void {
    if (this.take('stream_cut', asked)) line.end();
  }

  private isSwallowed(asked: ReceivedRequest, text: string): boolean {
    if (text.startsWith(':')) return this.take('stream_silent', asked) !== null;
    const [, kind] = /"data_type":(\d+)/.exec(text) ?? [];
    const query = new URLSearchParams({ data_type: kind ?? '' });
    return kind !== undefined && this.take('notice_lost', { ...asked, query }) !== null;
  }

  private async tellEarly(asked: ReceivedRequest): Promise<void> {
    const early = this.take('notice_early', asked);
    if (!early) return;
    const notice = { action: 'sync_notify', data_type: Number(asked.query.get('data_type')) };
    for (const [line, { session }] of this.lines) {
      if (session?.id === asked.session?.id) line.send(`data: ${JSON.stringify(notice)}\n\n`);
    }
    await wait((early.seconds ?? 1) * 1000, undefined, { ref: false });
  }

  private spoil(asked: ReceivedRequest, answer: Answer): Answer {
    if (!/^\/(sync|reminders)\//.test(asked.path)) return answer;
    let fields = JSON.parse(answer.text);
    for (const [name, spoil] of Object.entries(spoilers)) {
      const options = this.find(name, asked)?.options;
      const kinds = kindsOf(asked).filter(({ code }) => [undefined, code].includes(options?.kind));
      const spoiled = options && spoil(fields, kinds, asked.query, options);
      // A fault that has found nothing to spoil is still to come.
      if (spoiled && this.take(name as FaultName, asked)) fields = spoiled;
    }
    return { ...answer, text: JSON.stringify(fields) };
  }

  private take(wanted: FaultName, asked: ReceivedRequest): FaultOptions | null {
    const fault = this.find(wanted, asked);
    if (!fault) return null;
    fault.timesLeft--;
    if (fault.timesLeft <= 0) this.faults.delete(fault);
    return fault.options;
  }

  private find(wanted: string, asked: ReceivedRequest): Fault | undefined {
    const { path, port, session } = asked;
    return [...this.faults].find(
      ({ name, options }) =>
        name === wanted &&
        [undefined, path].includes(options.path) &&
        [undefined, port].includes(options.port) &&
        [undefined, session?.userId].includes(options.user) &&
        [undefined, session?.device.device_id].includes(options.device) &&
        (options.kind === undefined || kindsOf(asked).some(({ code }) => code === options.kind)),
    );
  }

  private letHeldGo(): void {
    const held = this.held;
    this.held = [];
    // They go only when the answer of this request is out.
    setTimeout(() => {
      for (const go of held) go();
    }, 50).unref();
  }
}

function afterSignsOfLife({ begin }: OpenAnswer, seconds = 1): OpenAnswer {
  return new OpenAnswer(line => {
    const send = () => line.send(': wait\n\n');
    const timer = setInterval(send, 10_000);
    const start = setTimeout(() => {
      clearInterval(timer);
      begin(line);
    }, seconds * 1_000);
    line.onEnd(() => {
      clearInterval(timer);
      clearTimeout(start);
    });
    send();
  });
}

function loosely(_key: string, value: unknown): unknown {
  if (typeof value === 'number') return String(value);
  return Array.isArray(value) && value.length === 0 ? null : value;
}

/** The kinds of data that a request, or a notice, is about. */
function kindsOf({ query }: ReceivedRequest): readonly Kind[] {
  const pushed = Number(query.get('data_type'));
  return kinds.filter(({ code, name }) => code === pushed || query.has(`${name}_last_server_time`));
}
