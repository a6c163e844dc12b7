import { CanceledException } from '../../base/async/canceled_exception.ts';
import { withTimeLimit } from '../../base/async/time_limit.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import type { Device } from '../../platform/device.ts';
import { DeviceId } from './device_id.ts';
import { CloudRequestThrottle } from './request_throttle.ts';
import { Uploads } from './uploads.ts';

export interface ServiceRequest {
  readonly method: 'GET' | 'POST';
  readonly url: string;
  readonly headers: Readonly<Record<string, string>>;
  readonly body?: string;
}

export interface ServiceReply {
  readonly status: number;
  /** Names in lower case. */
  readonly headers: ReadonlyMap<string, readonly string[]>;
  readonly text: string;
}

interface ThrottledRequest extends Omit<ServiceRequest, 'method'> {
  readonly itemCount?: number;
  /** Whether the request follows from changes, which go first. */
  readonly isReport?: boolean;
  /** Whether account and settings of the sync are still the same. */
  readonly isWanted?: () => boolean;
}

/** Sends requests to the service. The `UserManager` knows who may do so. */
export class ApiClient {
  readonly baseUrl: string;
  /** Rises with each request that has had no answer. */
  readonly silences = new RevisionCounter();
  readonly uploads: Uploads;
  private readonly deviceId: DeviceId;
  private readonly throttle: CloudRequestThrottle;
  private latestPush = 0;

  constructor(
    readonly device: Pick<Device, 'http' | 'clock' | 'preferences' | 'secrets' | 'servers' | 'system'>,
    address: string,
  ) {
    this.baseUrl = `${address}/1.0`;
    this.uploads = new Uploads(device.clock);
    this.throttle = new CloudRequestThrottle(device.clock);
    this.deviceId = new DeviceId(device.secrets);
  }

  /** For how many milliseconds the service wants to be left alone. */
  get restTime(): number {
    return this.throttle.askedRest;
  }

  /**
   * A time to be sent with changes: one that was given up may arrive after the next, and the service tells by this
   * which is the older. It rises with each call and above `latest`, whatever becomes of the clock.
   */
  pushTime(latest = 0): number {
    this.latestPush = Math.max(this.latestPush + 1, latest, Math.trunc(this.device.clock.instant));
    return this.latestPush;
  }

  getDeviceId(): Promise<string> {
    return this.deviceId.read();
  }

  /** The path stands with or without its first slash. */
  buildUserUrl(path: string, query: Readonly<Record<string, string>> = {}): string {
    const url = new URL(`${this.baseUrl}/${path.replace(/^\//, '')}`);
    for (const [name, value] of Object.entries(query)) url.searchParams.set(name, value);
    return url.href;
  }

  userHeaders(token: string | null): Readonly<Record<string, string>> {
    return { 'content-type': 'application/json', ...(token && { authorization: `Bearer ${token}` }) };
  }

  /** Headers for requests that concern this device, not only the account. */
  async buildHeaders(token: string | null): Promise<Readonly<Record<string, string>>> {
    return {
      ...this.userHeaders(token),
      'x-device-id': await this.getDeviceId(),
      'x-timezone': deviceTimeZone().name,
    };
  }

  /**
   * Sends a request of the sync, in its turn where it says how many items it has. Fails when it is not wanted any more,
   * before it is sent or when the answer comes; the work is kept.
   */
  postThrottledRequest({
    itemCount,
    isReport = false,
    isWanted = () => true,
    ...request
  }: ThrottledRequest): Promise<ServiceReply> {
    const check = () => {
      if (!isWanted()) throw new CanceledException('同步设置已变更');
    };
    const post = async () => {
      check();
      const reply = await this.send({ method: 'POST', ...request }, 30_000);
      check();
      return reply;
    };
    if (itemCount === undefined) return post();
    return this.throttle.run(itemCount, new TextEncoder().encode(request.body).length, post, { isReport });
  }

  /** Sends a request. Fails without an answer, which does not say that the service has not acted. */
  async send(request: ServiceRequest, longestWait = 15_000): Promise<ServiceReply> {
    const { clock, http } = this.device;
    const end = new AbortController();
    const answer = async () => {
      const response = await http.send({ ...request, signal: end.signal });
      return { status: response.status, headers: response.headers, text: await response.text() };
    };
    try {
      return await withTimeLimit(clock, longestWait, answer());
    } catch (error) {
      this.silences.increment();
      throw error;
    } finally {
      end.abort();
    }
  }
}
