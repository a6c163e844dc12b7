import type { Cancel, Clock } from '../../base/time/clock.ts';
import { durationOf } from '../../base/time/duration.ts';
import type { HttpResponse } from '../../platform/http.ts';
import { retryAfter } from '../../platform/retry_after.ts';
import type { UserManager } from '../session/user_manager.ts';
import { isHeartbeat, readFrames, readSyncEvent, type SseSyncEvent } from './sync_notices.ts';

interface PushNeeds {
  readonly clock: Clock;
  readonly users: Pick<UserManager, 'api' | 'tokenFor' | 'markSessionExpired'>;
  readonly tell: (event: SseSyncEvent) => void;
}

const headLimit = durationOf({ seconds: 15 });
/** After this time without a word the stream is dead: the service sends something every 25 seconds. */
const longestSilence = 65_000;
const reconnectSeconds = [1, 3, 5, 10, 30, 60];
/** The longest pause while somebody looks, who so sees within ten seconds that the service is back. */
const mostSecondsWatched = 5;
const shortestRest = 60_000;
const usualRest = 600_000;
const longestRest = 3_600_000;
const mostRefusals = 3;

/**
 * Keeps a connection open by which the service tells of changes on other devices. It is made anew until `disconnect`.
 */
export class ServerPushClient {
  /** Whether somebody looks at the window. */
  isWatched = true;
  /** The present connection. Once it is aborted, nobody listens to what still comes of it. */
  private line: AbortController | null = null;
  private heardAt = 0;
  private reconnectAttempts = 0;
  /** How often in a row the service had too many connections. */
  private refusals = 0;
  /** Waits for the next attempt, or for a sign of life. */
  private cancelTimer: Cancel | null = null;

  constructor(private readonly needs: PushNeeds) {}

  /**
   * Connects where that is needed, also when the machine has slept: timers stood still, and a connection may have ended
   * without a word.
   */
  ensureConnected(): void {
    const silence = Math.abs(this.needs.clock.instant - this.heardAt);
    const isOpen = this.line?.signal.aborted === false && silence < longestSilence;
    if (isOpen || this.refusals > 0) return;
    this.reconnectAttempts = 0;
    this.connect();
  }

  /**
   * Connects anew after a request without an answer: the line may be as dead, and a new one tells when the service is
   * back. One that has not lasted yet stays: with each new one all is tried again, also what the service will never
   * answer.
   */
  doubt(): void {
    if (this.line?.signal.aborted === false && this.reconnectAttempts === 0) this.reconnect();
  }

  disconnect(): void {
    this.line?.abort();
    this.cancelTimer?.();
    this.reconnectAttempts = 0;
    this.refusals = 0;
  }

  private connect(): void {
    this.line?.abort();
    this.line = new AbortController();
    const { signal } = this.line;
    this.noteLife();
    this.listen(signal)
      .then(
        () => signal.aborted || console.info('[SSE] Stream done'),
        error => signal.aborted || console.info(`[SSE] Stream error: ${error}`),
      )
      .finally(() => signal.aborted || this.reconnect());
  }

  private async listen(signal: AbortSignal): Promise<void> {
    const { users, tell } = this.needs;
    const { api } = users;
    const url = api.buildUserUrl('user/sse/connect', { device_id: await api.getDeviceId() });
    const token = users.tokenFor(url) ?? '';
    const headers = {
      ...(await api.buildHeaders(token)),
      accept: 'text/event-stream',
      'cache-control': 'no-cache',
    };
    const response = await api.device.http.send({ url, headers, headLimit, signal });
    if (signal.aborted) return;
    // A session that ends with this disconnects. A newer token goes on.
    if (response.status === 401) users.markSessionExpired(undefined, token);
    if (response.status === 429) this.rest(response);
    if (signal.aborted) return;
    if (response.status !== 200) throw new Error(`Unexpected status ${response.status}`);
    this.refusals = 0;
    for await (const frame of readFrames(response.body)) {
      if (signal.aborted) return;
      this.noteLife();
      // Notices may come at once, and do not count: only a stream that has lasted a while is made anew without delay.
      if (isHeartbeat(frame)) this.reconnectAttempts = 0;
      const event = readSyncEvent(frame);
      if (event) tell(event);
    }
  }

  private noteLife(): void {
    const { clock } = this.needs;
    this.heardAt = clock.instant;
    this.cancelTimer?.();
    this.cancelTimer = clock.after(longestSilence, () => {
      console.info('[SSE] Heartbeat timeout, reconnecting');
      this.reconnect();
    });
  }

  private reconnect(): void {
    const usual = reconnectSeconds[this.reconnectAttempts++] ?? 60;
    const seconds = this.isWatched ? Math.min(usual, mostSecondsWatched) : usual;
    // The pause is random: a service that was away should not hear from all devices at once.
    this.connectIn(seconds * 1000 * (1 + Math.random() / 2));
  }

  /** Waits for long: the user has too many devices on line. */
  private rest(reply: HttpResponse): void {
    if (this.refusals === mostRefusals) {
      console.info('[SSE] Too many connections (429), stop retrying');
      this.disconnect();
      return;
    }
    this.refusals++;
    const asked = retryAfter(reply, this.needs.clock) || usualRest;
    this.connectIn(Math.min(Math.max(asked, shortestRest), longestRest));
  }

  private connectIn(milliseconds: number): void {
    this.line?.abort();
    this.cancelTimer?.();
    console.info(`[SSE] Reconnect in ${Math.round(milliseconds / 1000)}s`);
    this.cancelTimer = this.needs.clock.after(milliseconds, () => this.connect());
  }
}
