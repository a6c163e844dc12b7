import { SerialQueue } from '../../base/async/serial_queue.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { HttpResponse } from '../../platform/http.ts';
import { retryAfter } from '../../platform/retry_after.ts';

type Head = Pick<HttpResponse, 'status' | 'headers'>;

const windowTime = 2_000;
const mostItems = 50;
const mostBytes = 262_144;

const usualRest = 5_000;
/** The longest rest that the service can ask for. One of days would end the sync until the next start. */
const longestRest = 3_600_000;

/**
 * Sends the requests of a device one after the other, in windows of two seconds: so many single items fit into one, and
 * a batch takes as many windows as it fills. Large requests hold up only other large ones. Reports leave right behind
 * the changes that they follow from, and not after their answers: the app may be closed by then.
 */
export class CloudRequestThrottle {
  private readonly changes = new Line();
  private readonly reports = new Line();
  private askedRestEnd = 0;

  constructor(
    private readonly clock: Clock,
    /** Milliseconds since some moment, whatever becomes of the clock on the wall. */
    private readonly stopwatch: () => number = () => performance.now(),
  ) {}

  run<Reply extends Head>(
    itemCount: number,
    byteSize: number,
    send: () => Promise<Reply>,
    { isReport = false } = {},
  ): Promise<Reply> {
    const line = isReport ? this.reports : this.changes;
    return line.run(async () => {
      if (isReport) await this.changes.whenAllHaveLeft();
      await this.waitForRoom(line, itemCount, byteSize);
      line.take(itemCount, byteSize, this.stopwatch());
      const reply = await send();
      if (reply.status === 429 || reply.status === 503) this.applyRetryAfter(reply);
      return reply;
    });
  }

  /** Lets the service rest for as long as it has asked. */
  applyRetryAfter(reply: Head): void {
    const rest = Math.min(retryAfter(reply, this.clock) ?? usualRest, longestRest);
    this.askedRestEnd = this.stopwatch() + rest;
  }

  /** For how many milliseconds the service wants to be left alone. */
  get askedRest(): number {
    return this.askedRestEnd - this.stopwatch();
  }

  private async waitForRoom(line: Line, itemCount: number, byteSize: number): Promise<void> {
    const rest = () => Math.max(this.askedRest, line.windowEndFor(itemCount, byteSize) - this.stopwatch());
    for (let wait = rest(); wait > 0; wait = rest()) {
      await new Promise<void>(resolve => this.clock.after(Math.ceil(wait), resolve));
    }
  }
}

class Line {
  private windowEnd = 0;
  private largeEnd = 0;
  private readonly requests = new SerialQueue();
  private waiting = 0;
  private readonly followers: (() => void)[] = [];
  private items = 0;
  private bytes = 0;

  /** Runs a job in its turn. It says with `take` when its request leaves. */
  run<T>(job: () => Promise<T>): Promise<T> {
    this.waiting++;
    return this.requests.run(job);
  }

  /** Resolves when nothing waits here any more. Answers may still be on their way. */
  async whenAllHaveLeft(): Promise<void> {
    while (this.waiting > 0) await new Promise<void>(resolve => this.followers.push(resolve));
  }

  /** Until when such a request has to wait. 0: it may go. */
  windowEndFor(itemCount: number, byteSize: number): number {
    const isLarge = byteSize > mostBytes;
    const hasRoom = this.items + itemCount <= mostItems && (isLarge || this.bytes + byteSize <= mostBytes);
    return Math.max(hasRoom ? 0 : this.windowEnd, isLarge ? this.largeEnd : 0);
  }

  take(itemCount: number, byteSize: number, now: number): void {
    this.waiting--;
    for (const follow of this.followers.splice(0)) follow();
    if (this.windowEnd <= now) {
      this.items = 0;
      this.bytes = 0;
      this.windowEnd = now + windowTime;
    }
    if (itemCount > 1) {
      this.windowEnd = now + windowTime * Math.ceil(itemCount / mostItems);
      this.items = mostItems;
    } else this.items += itemCount;
    // The size of a photo does not count here: the next words need not wait for it.
    if (byteSize > mostBytes) this.largeEnd = now + windowTime * Math.ceil(byteSize / mostBytes);
    else this.bytes += byteSize;
  }
}
