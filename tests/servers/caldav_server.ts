import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { createServer, type IncomingMessage, request, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { setTimeout as wait } from 'node:timers/promises';
import { feedOf } from '../harness/feed_server.ts';
import { freePort } from '../harness/free_port.ts';

/**
 * How a request fares. Lost: the server acts, and its reply never comes. Cut: half of the reply. Silent: nothing, ever. A
 * number is the status of a refusal, without the server hearing of it.
 */
export type Manner = 'pass' | 'lost' | 'cut' | 'silent' | `after${number}s` | number;

interface DavRequest {
  /** Method and path, such as "PROPFIND /anna/". */
  readonly target: string;
  readonly body: string;
}

const user = { username: 'anna', password: 'secret' } as const;

/** A calendar server as people run one at home (radicale), behind a proxy that does as it is told. `await using` ends it. */
export class CalDavServer implements AsyncDisposable {
  readonly user = user;
  /** All requests that came in through the proxy, oldest first. */
  readonly requests: DavRequest[] = [];
  mannerOf: (request: DavRequest) => Manner = () => 'pass';
  private readonly proxy = createServer((incoming, response) => void this.answer(incoming, response));

  private constructor(
    private readonly folder: string,
    private readonly port: number,
    private readonly server: ChildProcess,
  ) {}

  /** Whether this machine has the server, a package of Debian's. If not, it says what to install. */
  static get isInstalled(): boolean {
    missing ??= findMissing();
    if (missing) console.warn(`Left out: ${missing}`);
    return missing === '';
  }

  static async start({ port = 0 } = {}): Promise<CalDavServer> {
    const folder = await mkdtemp(join(tmpdir(), 'caldav-'));
    const users = join(folder, 'users');
    await writeFile(users, `${user.username}:${user.password}\n`);
    const ownPort = await freePort();
    const options = {
      config: '',
      hosts: `127.0.0.1:${ownPort}`,
      'auth-type': 'htpasswd',
      'auth-htpasswd-filename': users,
      'auth-htpasswd-encryption': 'plain',
      'storage-filesystem-folder': join(folder, 'data'),
    };
    const given = Object.entries(options).flatMap(([name, value]) => [`--${name}`, value]);
    const calendars = new CalDavServer(folder, ownPort, spawn('radicale', given, { stdio: 'ignore' }));
    while (!(await calendars.ask('GET', '/').catch(() => null))) await wait(50);
    calendars.proxy.listen(port, '127.0.0.1');
    await once(calendars.proxy, 'listening');
    return calendars;
  }

  /** The address of the proxy. */
  get url(): string {
    return `http://127.0.0.1:${(this.proxy.address() as AddressInfo).port}`;
  }

  /** Sends a request as another program of the user's, past the proxy. */
  async ask(
    method: string,
    path: string,
    body?: string,
    headers: Readonly<Record<string, string>> = {},
  ): Promise<Response> {
    const authorization = `Basic ${btoa(`${user.username}:${user.password}`)}`;
    const url = `http://127.0.0.1:${this.port}${path}`;
    const response = await fetch(url, {
      method,
      headers: { ...headers, authorization },
      ...(body !== undefined && { body }),
    });
    if (!response.ok && response.status !== 302) throw new Error(`${method} ${path}: ${response.status}`);
    return response;
  }

  /** Makes a calendar. It has a name and a colour only where they are given. */
  async makeCalendar(path: string, { name = '', color = '' } = {}): Promise<void> {
    await this.ask('MKCALENDAR', path);
    if (name || color) await this.describeCalendar(path, { name, color });
  }

  async describeCalendar(path: string, { name = '', color = '' }): Promise<void> {
    const values = [
      ...(name ? [`<displayname>${name}</displayname>`] : []),
      ...(color ? [`<calendar-color xmlns="http://apple.com/ns/ical/">${color}</calendar-color>`] : []),
    ];
    const body = `<propertyupdate xmlns="DAV:"><set><prop>${values.join('')}</prop></set></propertyupdate>`;
    await this.ask('PROPPATCH', path, body);
  }

  /** Writes a file. Each event is told by its lines; several in one file are a series and its changed days. */
  async putEvent(path: string, ...events: readonly (readonly string[])[]): Promise<void> {
    await this.ask('PUT', path, feedOf(...events));
  }

  /** Begins anew: nobody has a calendar any more, and nothing was asked. */
  async clear(): Promise<void> {
    await this.ask('DELETE', `/${user.username}/`);
    this.mannerOf = () => 'pass';
    this.requests.length = 0;
  }

  /** Changes a file. False when there is none, or somebody else has changed or moved it since it was read. */
  async editEvent(path: string, change: (text: string) => string): Promise<boolean> {
    try {
      const file = await this.ask('GET', path);
      await this.ask('PUT', path, change(await file.text()), { 'if-match': file.headers.get('etag') ?? '' });
      return true;
    } catch {
      return false;
    }
  }

  async textOf(path: string): Promise<string> {
    return (await this.ask('GET', path)).text();
  }

  async [Symbol.asyncDispose](): Promise<void> {
    this.proxy.closeAllConnections();
    this.proxy.close();
    this.server.kill();
    if (this.server.exitCode === null) await once(this.server, 'exit');
    await rm(this.folder, { recursive: true, force: true });
  }

  private async answer(incoming: IncomingMessage, response: ServerResponse): Promise<void> {
    const { method = '', url = '' } = incoming;
    const { searchParams: wish } = new URL(url, this.url);
    const wanted = wish.get('as');
    if (wanted !== null) {
      const meant = wish.get('for') ?? '';
      this.mannerOf = ({ target }) =>
        target.startsWith(meant) ? ((Number(wanted) || wanted) as Manner) : 'pass';
      response.end();
      return;
    }
    const bytes = await buffer(incoming);
    const asked = { target: `${method} ${url}`, body: bytes.toString() };
    this.requests.push(asked);
    const manner = this.mannerOf(asked);
    if (manner === 'silent') return;
    if (typeof manner === 'number') {
      response.writeHead(manner).end();
      return;
    }
    const [, seconds] = /^after(.+)s$/.exec(manner) ?? [];
    if (seconds) await wait(Number(seconds) * 1000, undefined, { ref: false });
    // The server may have been ended meanwhile.
    if (!this.proxy.listening) return;

    const { status, headers, body } = await this.passOn(incoming, bytes);
    if (manner === 'lost') {
      response.destroy();
      return;
    }
    response.writeHead(status, headers);
    response.end(manner === 'cut' ? body.subarray(0, body.length / 2) : body);
  }

  private async passOn({ method, url, headers }: IncomingMessage, body: Buffer) {
    const options = { port: this.port, path: url, method, headers: { ...headers, connection: 'close' } };
    const outgoing = request(options).end(body);
    const [incoming]: IncomingMessage[] = await once(outgoing, 'response');
    if (!incoming) throw new Error('No response');
    const { 'transfer-encoding': _, 'content-length': __, ...others } = incoming.headers;
    return { status: incoming.statusCode ?? 0, headers: others, body: await buffer(incoming) };
  }
}

/** What this machine lacks for it; empty where it lacks nothing. Null until somebody has looked. */
let missing: string | null = null;

/** Finds out what is missing. Without its time zones, the server refuses each series that has lost a day. */
function findMissing(): string {
  const folder = mkdtempSync(join(tmpdir(), 'caldav-'));
  const calendar = join(folder, 'collection-root', user.username, 'work');
  mkdirSync(calendar, { recursive: true });
  writeFileSync(join(calendar, '.Radicale.props'), '{"tag":"VCALENDAR"}');
  const [first, second] = [20, 21].map(day => `TZID=Asia/Shanghai:202506${day}T090000`);
  const series = ['UID:a', `DTSTART;${first}`, 'RRULE:FREQ=DAILY;COUNT=9', `EXDATE;${second}`];
  writeFileSync(join(calendar, 'a.ics'), feedOf(series));
  const options = ['--config', '', '--storage-filesystem-folder', folder, '--verify-storage'];
  const { error, status } = spawnSync('radicale', options, { stdio: 'ignore' });
  rmSync(folder, { recursive: true, force: true });
  if (error) return 'radicale is not installed';
  return status === 0 ? '' : 'radicale has no time zones (install python3-tz)';
}
