import { SerialQueue } from '../../base/async/serial_queue.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { HttpResponse } from '../../platform/http.ts';
import { retryAfter } from '../../platform/retry_after.ts';

type Head = Pick<HttpResponse, 'status' | 'headers'>;

const windowTime = 2_000;
const mostItems = 50;
const mostBytes = 262_144;

const usualRest = 5_000;
/** A service that asks for days would end the sync until the next start. */
const longestRest = 3_600_000;

/**
 * Sends what a device has for the service one after the other: in two seconds so many single items, or one batch, which
 * takes as many such windows as it would fill.
 */
export class CloudRequestThrottle {
  private readonly requests = new SerialQueue();
  private windowEnd = 0;
  private askedRestEnd = 0;
  private itemsInWindow = 0;
  private bytesInWindow = 0;

  constructor(
    private readonly clock: Clock,
    /** Milliseconds, whatever becomes of the clock on the wall. */
    private readonly stopwatch: () => number = () => performance.now(),
  ) {}

  run<Reply extends Head>(itemCount: number, byteSize: number, send: () => Promise<Reply>): Promise<Reply> {
    return this.requests.run(async () => {
      await this.waitForRoom(itemCount, byteSize);
      this.take(itemCount, byteSize);
      const reply = await send();
      if (reply.status === 429 || reply.status === 503) this.applyRetryAfter(reply);
      return reply;
    });
  }

  /** The service wants to be left alone for a while. */
  applyRetryAfter(reply: Head): void {
    const rest = Math.min(retryAfter(reply, this.clock) ?? usualRest, longestRest);
    this.askedRestEnd = this.stopwatch() + rest;
    this.windowEnd = Math.max(this.windowEnd, this.askedRestEnd);
    this.itemsInWindow = mostItems;
  }

  /** For so many milliseconds the service wants to be left alone. */
  get askedRest(): number {
    return this.askedRestEnd - this.stopwatch();
  }

  private async waitForRoom(itemCount: number, byteSize: number): Promise<void> {
    const hasRoom = () =>
      this.itemsInWindow + itemCount <= mostItems && this.bytesInWindow + byteSize <= mostBytes;
    for (let rest = this.rest; rest > 0 && !hasRoom(); rest = this.rest) {
      await new Promise<void>(resolve => this.clock.after(Math.ceil(rest), resolve));
    }
  }

  /** For so many milliseconds nothing, or little, may leave. */
  private get rest(): number {
    return this.windowEnd - this.stopwatch();
  }

  private take(itemCount: number, byteSize: number): void {
    if (this.rest <= 0) {
      this.itemsInWindow = 0;
      this.bytesInWindow = 0;
      this.windowEnd = this.stopwatch() + windowTime;
    }
    const windows = Math.max(Math.ceil(itemCount / mostItems), Math.ceil(byteSize / mostBytes));
    if (itemCount > 1 || windows > 1) {
      this.windowEnd = this.stopwatch() + windowTime * windows;
      this.itemsInWindow = mostItems;
    } else {
      this.itemsInWindow += itemCount;
    }
    this.bytesInWindow += byteSize;
  }
}
