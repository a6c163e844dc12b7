import { CanceledException } from '../base/async/canceled_exception.ts';
import type { Cancel, Clock } from '../base/time/clock.ts';
import { SkillError } from './skill_error.ts';

const longestWait = 60_000;

interface Limits {
  readonly clock: Pick<Clock, 'after'>;
  readonly signal: AbortSignal;
  readonly longest?: number;
}

/** Waits for work whose outcome comes all at once, until the user has stopped it or it takes too long. */
export async function patiently<T>(
  { clock, signal, longest }: Limits,
  work: (limit: AbortSignal) => Promise<T>,
): Promise<T> {
  const patience = new Patience(clock, signal, longest);
  try {
    return await patience.limit(() => work(patience.signal));
  } catch (error) {
    throw patience.reasonOf(error);
  } finally {
    patience.end();
  }
}

/** Ends a request when the user has stopped it, or when nothing comes any more. */
export class Patience {
  private readonly controller = new AbortController();
  private readonly stop = () => this.controller.abort();
  private cancelTimer: Cancel = () => {};
  private isLate = false;

  constructor(
    private readonly clock: Pick<Clock, 'after'>,
    private readonly stopped: AbortSignal,
    private readonly longest = longestWait,
  ) {
    stopped.addEventListener('abort', this.stop);
    if (stopped.aborted) this.stop();
    this.renew();
  }

  get signal(): AbortSignal {
    return this.controller.signal;
  }

  /** The outcome of the work, or the end, whichever comes first. */
  limit<T>(work: () => Promise<T>): Promise<T> {
    return new Promise((resolve, reject) => {
      this.check();
      this.signal.addEventListener('abort', () => reject(new CanceledException('canceled')));
      work().then(resolve, reject);
    });
  }

  /** Passes an answer on. Each sign of life gives the service as much time again. */
  async *renewedBy(body: AsyncIterable<Uint8Array>): AsyncGenerator<Uint8Array> {
    for await (const bytes of body) {
      this.renew();
      yield bytes;
    }
  }

  /** Fails once the request has ended: what comes then is for nobody. */
  check(): void {
    if (this.signal.aborted) throw new CanceledException('canceled');
  }

  /** Why the request has failed, whatever error its end has caused. */
  reasonOf(error: unknown): Error {
    if (this.stopped.aborted) return new CanceledException('canceled');
    return this.isLate ? new SkillError('timeout') : SkillError.from(error);
  }

  end(): void {
    this.cancelTimer();
    this.stopped.removeEventListener('abort', this.stop);
    this.stop();
  }

  private renew(): void {
    this.cancelTimer();
    this.cancelTimer = this.clock.after(this.longest, () => {
      this.isLate = true;
      this.stop();
    });
  }
}
