import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { chownSync, existsSync, readdirSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import pg from 'pg';

const installed = '/usr/lib/postgresql';

/** Debian's PostgreSQL with databases of its own, for the tests of one process. `await using` ends it. */
export class PostgresServer implements AsyncDisposable {
  private constructor(
    private readonly folder: string,
    private server: ChildProcess,
  ) {}

  static get isInstalled(): boolean {
    return existsSync(installed);
  }

  static async start(): Promise<PostgresServer> {
    const folder = await mkdtemp(join(tmpdir(), 'postgres-'));
    const fields = ['-D', join(folder, 'data'), '-U', 'postgres', '-A', 'trust', '--no-sync'];
    execFileSync(programOf('initdb'), fields, optionsFor(folder));
    const postgres = new PostgresServer(folder, serve(folder));
    await postgres.untilReady();
    return postgres;
  }

  /** Restarts the server, as with an update: whoever is connected is cut off. */
  async restart(): Promise<void> {
    await this.end();
    this.server = serve(this.folder);
    await this.untilReady();
  }

  /** Makes a database and gives its address. */
  async makeDatabase(): Promise<string> {
    const name = `test_${crypto.randomUUID().replaceAll('-', '')}`;
    await this.run(`CREATE DATABASE ${name}`);
    return this.addressOf(name);
  }

  async [Symbol.asyncDispose](): Promise<void> {
    await this.end();
    await rm(this.folder, { recursive: true });
  }

  private async end(): Promise<void> {
    this.server.kill('SIGINT');
    await once(this.server, 'exit');
  }

  private async untilReady(): Promise<void> {
    while (!(await this.run('SELECT 1').catch(() => null))) await wait(50);
  }

  private addressOf(database: string): string {
    return `postgres://postgres@/${database}?host=${this.folder}`;
  }

  private async run(sql: string): Promise<pg.QueryResult> {
    const client = new pg.Client(this.addressOf('postgres'));
    try {
      await client.connect();
      return await client.query(sql);
    } finally {
      await client.end();
    }
  }
}

/** Starts the server without a port: it only listens in its folder. */
function serve(folder: string): ChildProcess {
  const fields = ['-D', join(folder, 'data'), '-k', folder, '-h', '', '-F'];
  return spawn(programOf('postgres'), fields, optionsFor(folder));
}

function programOf(name: string): string {
  return join(installed, readdirSync(installed).sort().at(-1) ?? '', 'bin', name);
}

function optionsFor(folder: string) {
  return { cwd: folder, stdio: 'ignore', ...ownerOf(folder) } as const;
}

/** The user that runs the server: it refuses to run as root, so Debian's user for it does. */
function ownerOf(folder: string) {
  if (process.getuid?.() !== 0) return {};
  const idOf = (option: string) => Number(execFileSync('id', [option, 'postgres'], { encoding: 'utf8' }));
  const owner = { uid: idOf('-u'), gid: idOf('-g') };
  chownSync(folder, owner.uid, owner.gid);
  return owner;
}
