import { tooLate } from '../refusals.ts';

interface Limits {
  readonly inAll: number;
  /** How long the model may say nothing. */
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

  /** Why a request has failed. Once it was ended, that is the reason, whatever error came of it. */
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
