import { once } from 'node:events';
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import type { IncomingMessage } from 'node:http';
import { Agent, request } from 'node:https';
import { join } from 'node:path';
import { generateRequestDetails, generateVAPIDKeys, type PushSubscription, type VapidKeys } from 'web-push';
import { lookupOutside } from '../../host/device/outside.ts';
import { StartOnce } from '../../src/base/async/start_once.ts';
import { minute } from '../service_clock.ts';

interface PushSenderOptions {
  /** The folder that keeps the keys. Without one they last as long as the service. */
  readonly folder?: string | undefined;
  /** Where push services find whoever runs this one: an address that begins with `https:` or `mailto:`. */
  readonly contact: string;
  /** For tests, whose push service has no address on the internet. */
  readonly agent?: Agent | undefined;
}

interface PushOptions {
  /** How long the push service keeps the message for a phone that is away. */
  readonly lifetimeSeconds: number;
  /** A message takes the place of an earlier one that waits with the same topic. At most 32 letters. */
  readonly topic: string;
}

/** gone: the phone has ended the subscription. A number: it may be tried again after so many milliseconds. */
export type PushOutcome = 'sent' | 'gone' | 'refused' | number;

const patienceMs = 10_000;

/** Brings a text to a phone by the push service of its browser, which cannot read it. */
export class PushSender {
  private readonly keys = new StartOnce(() => this.loadKeys());
  private readonly agent: Agent;

  constructor(private readonly options: PushSenderOptions) {
    this.agent = options.agent ?? new Agent({ keepAlive: true, maxSockets: 50, lookup: lookupOutside });
  }

  /** The key to which browsers subscribe: whoever has its other half can reach them. */
  async publicKey(): Promise<string> {
    return (await this.keys.run()).publicKey;
  }

  async send(
    subscription: PushSubscription,
    text: string,
    { lifetimeSeconds, topic }: PushOptions,
  ): Promise<PushOutcome> {
    const vapidDetails = { subject: this.options.contact, ...(await this.keys.run()) };
    const options = { vapidDetails, TTL: lifetimeSeconds, urgency: 'high', topic } as const;
    const { endpoint, method, headers, body } = generateRequestDetails(subscription, text, options);
    const signal = AbortSignal.timeout(patienceMs);
    const outgoing = request(endpoint, { method, headers, agent: this.agent, signal });
    try {
      const [response]: IncomingMessage[] = await once(outgoing.end(body), 'response');
      // Only the status of the answer counts.
      response?.on('error', () => {}).resume();
      return outcomeOf(response?.statusCode ?? 0, Number(response?.headers['retry-after']));
    } catch {
      return minute;
    }
  }

  private async loadKeys(): Promise<VapidKeys> {
    const { folder } = this.options;
    if (folder === undefined) return generateVAPIDKeys();
    const path = join(folder, 'push_keys.json');
    if (!existsSync(path)) {
      mkdirSync(folder, { recursive: true, mode: 0o700 });
      writeFileSync(`${path}.unfinished`, JSON.stringify(generateVAPIDKeys()), { mode: 0o600 });
      renameSync(`${path}.unfinished`, path);
    }
    return JSON.parse(readFileSync(path, 'utf8'));
  }
}

function outcomeOf(status: number, retryAfterSeconds: number): PushOutcome {
  if (status >= 200 && status < 300) return 'sent';
  if (status === 404 || status === 410) return 'gone';
  if (status !== 429 && status < 500) return 'refused';
  return retryAfterSeconds > 0 ? retryAfterSeconds * 1000 : minute;
}
