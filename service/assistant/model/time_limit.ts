import { tooLate } from '../refusals.ts';

interface Limits {
  readonly inAll: number;
  /** Without a word from the model. */
  readonly silence?: number;
}

/** Ends a request when whoever asks has gone, or when it takes too long. */
export class TimeLimit {
  readonly signal: AbortSignal;
  private readonly end = new AbortController();
  private readonly timer: NodeJS.Timeout;
  private silenceTimer: NodeJS.Timeout | undefined;

  constructor(
    gone: AbortSignal,
    private readonly limits: Limits,
  ) {
    this.signal = AbortSignal.any([gone, this.end.signal]);
    this.timer = this.endAfter(limits.inAll);
    this.renew();
  }

  renew(): void {
    clearTimeout(this.silenceTimer);
    this.silenceTimer = this.limits.silence === undefined ? undefined : this.endAfter(this.limits.silence);
  }

  /** Of what its end has caused. */
  reasonOf(error: unknown): unknown {
    return this.signal.aborted ? this.signal.reason : error;
  }

  clear(): void {
    clearTimeout(this.timer);
    clearTimeout(this.silenceTimer);
  }

  private endAfter(milliseconds: number): NodeJS.Timeout {
    return setTimeout(() => this.end.abort(tooLate()), milliseconds);
  }
}
