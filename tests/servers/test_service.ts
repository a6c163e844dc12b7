import { createHash } from 'node:crypto';
import { cp, mkdir, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { AssistantScript } from '../../service/faults/assistant_script.ts';
import type { FaultName, FaultOptions } from '../../service/faults/faults.ts';
import type { Mail } from '../../service/messages/outgoing.ts';
import { DueReminders } from '../../service/reminders/due_reminders.ts';
import type { ServiceClock } from '../../service/service_clock.ts';
import { type RunningService, type ServiceOptions, startService } from '../../service/start_service.ts';
import type { AssistantService } from '../../src/platform/assistant.ts';

interface Answer {
  readonly status: number;
  readonly errcode: number;
  readonly [name: string]: unknown;
}

/** The service in this process, with data of its own. `await using` ends it. */
export class TestService implements AsyncDisposable {
  private readonly copies: string[] = [];

  private constructor(
    private readonly folder: string,
    private readonly options: ServiceOptions,
    private service: RunningService,
  ) {}

  static async start(options: Partial<ServiceOptions> = {}): Promise<TestService> {
    const folder = await mkdtemp(join(tmpdir(), 'service-'));
    const usual = { faults: true, syncLimit: Number.POSITIVE_INFINITY };
    const all = { database: join(folder, 'service.db'), dataFolder: folder, ...usual, ...options };
    return new TestService(folder, all, await startService(all));
  }

  /** The address that the app has to be told. */
  get address(): string {
    return this.service.address;
  }

  /** What the assistant says, and what it was asked. */
  get assistant(): AssistantScript {
    return this.service.assistant;
  }

  /** Offers the assistant for `createTestDevice({ assistant })`: whoever has no account asks this service then. */
  async startAssistant(): Promise<AssistantService> {
    const { ai_demo_token: token } = await this.ask('GET /app/config');
    return { address: this.address, token: String(token) };
  }

  /** Lets requests meet a fault; see `service/faults/faults.ts`. The result ends it. */
  fault(name: FaultName, options?: FaultOptions): () => void {
    return this.service.fault(name, options);
  }

  /** The code that was last sent to an address. */
  codeFor(address: string): string {
    return this.service.outbox.findLast(({ to, code }) => to === address && code !== '')?.code ?? '';
  }

  /** Reminders that devices have reported and nobody was told of yet, such as "todo 1767225600000". */
  async reportedReminders(): Promise<readonly string[]> {
    const rows = await this.service.database.run<{ client_id: string; trigger_time: number }>(
      'SELECT client_id, trigger_time FROM reminders WHERE done = 0 ORDER BY client_id, trigger_time',
    );
    return rows.map(row => `${row.client_id} ${row.trigger_time}`);
  }

  /** What apps have reported of their use: batches of events, and actions with how often they were counted. */
  async reports(): Promise<ReadonlyMap<string, string>> {
    const rows = await this.service.database.run<{ batch_id: string; body: string }>(
      'SELECT batch_id, body FROM reports',
    );
    return new Map(rows.map(row => [row.batch_id, row.body]));
  }

  /** Mails what is due to all users with an address, without a mail server. Gives the subjects. */
  async sendReminders(clock: ServiceClock): Promise<readonly string[]> {
    const { database } = this.service;
    const subjects: string[] = [];
    const outgoing = {
      hasMail: true,
      sendMail: async (_: string, { subject }: Mail) => void subjects.push(subject),
    };
    await database.run('UPDATE users SET settings = \'{"email_notify":1}\'');
    const pushes = { async add() {}, async sendDue() {} };
    await new DueReminders({ clock, database, outgoing, pushes, print() {} }).sendDue();
    return subjects;
  }

  /** Sends a request. Fails when there is no answer. */
  async ask(
    request: string,
    fields: object = {},
    token = '',
    more: Readonly<Record<string, string>> = {},
  ): Promise<Answer> {
    const [method = '', path = ''] = request.split(' ');
    const isGet = method === 'GET';
    const query = isGet ? `?${new URLSearchParams(Object.entries(fields))}` : '';
    // No connection outlives its request: the next one may meet a service that was started anew.
    const headers = { 'content-type': 'application/json', connection: 'close', ...more };
    const response = await fetch(`${this.address}/1.0${path}${query}`, {
      method,
      headers: { ...headers, ...(token && { authorization: `Bearer ${token}` }) },
      ...(!isGet && { body: JSON.stringify(fields) }),
    });
    return { status: response.status, ...(await response.json()) };
  }

  /** Makes an account. Gives the token of its first session. */
  async signUp(email: string, password: string): Promise<string> {
    await this.ask('POST /user/email_code', { email, from: '1' });
    const fields = { email, code: this.codeFor(email), password: sentForm(password) };
    return String((await this.ask('POST /user/signup/email', fields)).token);
  }

  /** Signs in on another device. Gives the token. */
  async logIn(email: string, password: string, device: object = {}): Promise<string> {
    const fields = { email, password: sentForm(password), ...device };
    return String((await this.ask('POST /user/login/email', fields)).token);
  }

  /** Copies the data. The result puts them back to what they are now, as often as wanted. */
  async copyData(): Promise<() => Promise<void>> {
    const copy = await mkdtemp(join(tmpdir(), 'service-copy-'));
    this.copies.push(copy);
    await this.restart({}, () => cp(this.folder, copy, { recursive: true }));
    return () => this.restart({}, () => this.replaceData(copy));
  }

  /** Loses all data, as with another data folder or a new disk. */
  async loseData(): Promise<void> {
    await this.restart({}, () => this.replaceData(null));
  }

  private async replaceData(copy: string | null): Promise<void> {
    await rm(this.folder, { recursive: true });
    await mkdir(this.folder);
    if (copy) await cp(copy, this.folder, { recursive: true });
  }

  /** Restarts the service at the same address, with the same data unless `meanwhile` changes them. */
  async restart(changes: Partial<ServiceOptions> = {}, meanwhile = async () => {}): Promise<void> {
    const port = Number(new URL(this.address).port);
    await this.service.stop();
    await meanwhile();
    this.service = await startService({ ...this.options, ...changes, ports: [port] });
  }

  async [Symbol.asyncDispose](): Promise<void> {
    await this.service.stop();
    for (const folder of [this.folder, ...this.copies]) await rm(folder, { recursive: true });
  }
}

/** A password as the app sends it: none leaves that as it was typed. */
export function sentForm(password: string): string {
  return createHash('md5').update(password).digest('hex');
}
