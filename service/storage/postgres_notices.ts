import { randomUUID } from 'node:crypto';
import { setTimeout as wait } from 'node:timers/promises';
import pg from 'pg';
import { SerialQueue } from '../../src/base/async/serial_queue.ts';
import type { Others } from './sql.ts';

const channel = 'corvel_calendar';
const retryMs = 1000;
const checkMs = 20_000;

/** What processes on one database tell one another, over a connection that stays open. */
export class PostgresNotices implements Others {
  /** By this a process knows its own notices: everybody hears everything. */
  private readonly name = randomUUID();
  private readonly end = new AbortController();
  private readonly queue = new SerialQueue();
  private readonly waiting: string[] = [];
  private client: pg.Client | null = null;
  private listening: Promise<void> | null = null;

  constructor(private readonly options: pg.ClientConfig) {}

  tell(text: string): void {
    if (!this.listening) return;
    this.waiting.push(`${this.name} ${text}`);
    const { client } = this;
    // A connection that does not take a notice is given up.
    if (client) this.queue.run(() => this.send(client)).catch(() => client.end());
  }

  listen(hear: (text: string) => void, missed: () => void): void {
    this.listening = this.stay(hear, missed);
  }

  async close(): Promise<void> {
    this.end.abort();
    await this.listening;
  }

  private async stay(hear: (text: string) => void, missed: () => void): Promise<void> {
    const { signal } = this.end;
    while (!signal.aborted) {
      const client = new pg.Client(this.options);
      client.on('error', () => {});
      client.on('notification', ({ payload = '' }) => {
        const [name = '', text = ''] = payload.split(/ (.*)/);
        if (name !== this.name) hear(text);
      });
      const lost = new Promise<null>(resolve => client.once('end', () => resolve(null)));
      try {
        await client.connect();
        // A notice that gets lost with the machine does no harm.
        await client.query(`SET synchronous_commit = off; LISTEN ${channel}`);
        this.client = client;
        missed();
        await this.queue.run(() => this.send(client));
        const pause = () => wait(checkMs, true, { signal });
        while ((await Promise.race([lost, pause()])) === true) {
          await this.queue.run(() => client.query('SELECT 1'));
        }
      } catch {
        // The database is away, or the service ends.
      }
      this.client = null;
      await client.end().catch(() => {});
      await wait(retryMs, null, { signal }).catch(() => {});
    }
  }

  /** Sends all notices that have come while others were on their way, or the database was away. */
  private async send(client: pg.Client): Promise<void> {
    const texts = [...this.waiting];
    if (texts.length === 0) return;
    await client.query(`SELECT pg_notify('${channel}', text) FROM unnest($1::text[]) AS text`, [texts]);
    this.waiting.splice(0, texts.length);
  }
}
