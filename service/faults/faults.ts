import { setTimeout as wait } from 'node:timers/promises';
import type { Session } from '../accounts/sessions.ts';
import { Refusal, serverError, sessionOver } from '../web/refusal.ts';
import { type Answer, type Asked, CutOff, type Interference } from '../web/web_server.ts';

export const faultNames = [
  /** Acts, and answers after `seconds`. */
  'late',
  /** Acts, then cuts the connection. */
  'lost',
  /** Cuts it before acting. */
  'unreachable',
  /** Does not act, and answers `status` or `errcode`, with `retryAfter`. */
  'refused',
  /** Half of the answer, or a page of HTML with `isPage`. */
  'garbled',
  /** Holds an answer until a later request was answered. */
  'reordered',
  /** Numbers as texts, and null for empty lists. */
  'loose',
  /** With each `/user/info`. */
  'token_renewed',
  'session_ended',
  /** WeChat answers: any code is the name of its user. */
  'weixin',
] as const;

export type FaultName = (typeof faultNames)[number];

/** Whom it hits, everybody unless told, and what it does to them. */
export interface FaultOptions {
  readonly path?: string;
  readonly port?: number;
  readonly user?: number;
  readonly device?: string;
  /** Then it is over. */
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

/** What goes wrong between a service and its apps, when it is wanted. */
export class Faults implements Interference {
  private readonly faults = new Set<Fault>();
  private held: (() => void)[] = [];

  constructor(private readonly renew: (session: Session) => Promise<string | null>) {}

  /** Gives what ends it. */
  add(name: FaultName, options: FaultOptions = {}): () => void {
    const fault = { name, options, timesLeft: options.times ?? Number.POSITIVE_INFINITY };
    this.faults.add(fault);
    return () => this.faults.delete(fault);
  }

  before(asked: Asked): void {
    if (this.take('unreachable', asked)) throw new CutOff();
    if (this.take('session_ended', asked)) throw sessionOver();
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

  async after(asked: Asked, given: Answer): Promise<Answer> {
    let answer = given;
    if (asked.path === '/user/info' && asked.session && this.take('token_renewed', asked)) {
      const token = await this.renew(asked.session);
      if (token) answer = { ...answer, text: JSON.stringify({ ...JSON.parse(answer.text), token }) };
    }
    const late = this.take('late', asked);
    if (late) await wait((late.seconds ?? 1) * 1000, undefined, { ref: false });
    if (this.take('reordered', asked)) await new Promise<void>(resolve => this.held.push(resolve));
    else this.letHeldGo();
    if (this.take('lost', asked)) throw new CutOff();
    if (this.take('loose', asked))
      answer = { ...answer, text: JSON.stringify(JSON.parse(answer.text), loosely) };
    const garbled = this.take('garbled', asked);
    if (garbled)
      answer = { ...answer, text: garbled.isPage ? page : answer.text.slice(0, answer.text.length / 2) };
    return answer;
  }

  weixinUserOf(code: string): string | null {
    return [...this.faults].some(({ name }) => name === 'weixin') ? code : null;
  }

  private take(wanted: FaultName, { path, port, session }: Asked): FaultOptions | null {
    for (const fault of this.faults) {
      const { name, options } = fault;
      const isMeant =
        name === wanted &&
        [undefined, path].includes(options.path) &&
        [undefined, port].includes(options.port) &&
        [undefined, session?.userId].includes(options.user) &&
        [undefined, session?.device.device_id].includes(options.device);
      if (!isMeant) continue;
      fault.timesLeft--;
      if (fault.timesLeft <= 0) this.faults.delete(fault);
      return options;
    }
    return null;
  }

  private letHeldGo(): void {
    const held = this.held;
    this.held = [];
    // Only when the answer of this request is out.
    setTimeout(() => {
      for (const go of held) go();
    }, 50).unref();
  }
}

function loosely(_key: string, value: unknown): unknown {
  if (typeof value === 'number') return String(value);
  return Array.isArray(value) && value.length === 0 ? null : value;
}
