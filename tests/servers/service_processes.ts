import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { createServer, type IncomingMessage, request, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { hashPassword } from '../../service/accounts/passwords.ts';
import { Users } from '../../service/accounts/users.ts';
import { runCommand } from '../../service/operator/commands.ts';
import { systemClock } from '../../service/service_clock.ts';
import { openDatabase } from '../../service/storage/database.ts';
import { PostgresServer } from './postgres_server.ts';
import { sentForm } from './test_service.ts';

interface Running {
  readonly child: ChildProcess;
  readonly port: string;
}

/** A service as large ones run it: several processes on one PostgreSQL, behind a proxy that asks one after the other. */
export class ServiceProcesses implements AsyncDisposable {
  private readonly running: Running[] = [];
  private asked = 0;
  private backups = 0;

  private constructor(
    readonly address: string,
    private readonly proxy: Server,
    private readonly postgres: PostgresServer,
    private readonly folder: string,
    private database: string,
  ) {}

  static async start(): Promise<ServiceProcesses> {
    const postgres = await PostgresServer.start();
    const folder = await mkdtemp(join(tmpdir(), 'service-'));
    const proxy = createServer().listen(0, '127.0.0.1');
    await once(proxy, 'listening');
    const address = `http://127.0.0.1:${(proxy.address() as AddressInfo).port}`;
    const database = await postgres.makeDatabase();
    const service = new ServiceProcesses(address, proxy, postgres, folder, database);
    proxy.on('request', (question, answer) => service.pass(question, answer));
    await service.add();
    return service;
  }

  /** Starts one process more. */
  async add(): Promise<void> {
    const child = spawn(process.execPath, ['scripts/run.mjs', '../tests/servers/service_process'], {
      env: { ...process.env, PORT: '0', DATABASE_URL: this.database, DATA_FOLDER: this.folder },
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    for await (const line of createInterface(child.stdout)) {
      const [, port] = /http:\S+:(\d+)/.exec(line) ?? [];
      if (port) return void this.running.push({ child, port });
    }
    throw new Error('The service has not started');
  }

  /** Kills one process, whatever it is doing. */
  async remove(): Promise<void> {
    const [ended] = this.running.splice(0, 1);
    if (!ended) return;
    const exit = once(ended.child, 'exit');
    ended.child.kill('SIGKILL');
    await exit;
  }

  restartDatabase(): Promise<void> {
    return this.postgres.restart();
  }

  /** Backs up the data. The result puts the backup back. */
  async backUp(): Promise<() => Promise<void>> {
    const file = join(this.folder, `backup${++this.backups}.db`);
    await this.run('backup', file);
    return async () => {
      const count = this.running.length;
      while (this.running.length > 0) await this.remove();
      this.database = await this.postgres.makeDatabase();
      await this.run('restore', file);
      for (let index = 0; index < count; index++) await this.add();
    };
  }

  async addUser(email: string, password: string): Promise<void> {
    const database = await openDatabase(this.database);
    const users = await Users.load(database, systemClock);
    await users.add(database, { email, password: await hashPassword(sentForm(password)) });
    await database.close();
  }

  async [Symbol.asyncDispose](): Promise<void> {
    while (this.running.length > 0) await this.remove();
    this.proxy.close();
    this.proxy.closeAllConnections();
    await this.postgres[Symbol.asyncDispose]();
    await rm(this.folder, { recursive: true });
  }

  private run(...words: string[]): Promise<void> {
    return runCommand(words, { DATA_FOLDER: this.folder, DATABASE_URL: this.database }, () => {});
  }

  private pass(question: IncomingMessage, answer: ServerResponse): void {
    const process = this.running[this.asked++ % this.running.length];
    const cut = () => void answer.destroy();
    if (!process) {
      cut();
      return;
    }
    const { method, url: path, headers } = question;
    const passed = request({ port: process.port, host: '127.0.0.1', method, path, headers });
    passed.on('error', cut).on('response', response => {
      answer.writeHead(response.statusCode ?? 500, response.headers);
      response.on('error', cut).pipe(answer);
    });
    answer.on('close', () => passed.destroy());
    question.pipe(passed);
  }
}
