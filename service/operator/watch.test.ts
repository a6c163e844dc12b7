import { once } from 'node:events';
import { mkdir, mkdtemp, rm, utimes, writeFile } from 'node:fs/promises';
import type { AddressInfo, Server } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createServer } from 'node:tls';
import { generate } from 'selfsigned';
import { SMTPServer } from 'smtp-server';
import { expect, onTestFinished, test } from 'vitest';
import { Outgoing } from '../messages/outgoing.ts';
import { systemClock } from '../service_clock.ts';
import { Watch } from './watch.ts';

interface Place {
  readonly address?: string;
  readonly mailServer?: string;
  readonly databaseError?: object;
}

async function portOf(server: Server): Promise<number> {
  await once(server, 'listening');
  onTestFinished(() => void server.close());
  return (server.address() as AddressInfo).port;
}

/** Stands in front of the service, with a certificate that ends in so many days. */
async function startProxy(daysLeft: number): Promise<Place> {
  const [notBeforeDate, notAfterDate] = [-90, daysLeft].map(days => new Date(Date.now() + days * 86_400_000));
  const dates = { notBeforeDate, notAfterDate } as { notBeforeDate: Date; notAfterDate: Date };
  const made = await generate([{ name: 'commonName', value: 'home' }], { keyType: 'ec', ...dates });
  const proxy = createServer({ cert: made.cert, key: made.private }).listen(0, '127.0.0.1');
  return { address: `https://127.0.0.1:${await portOf(proxy)}` };
}

async function startMailServer(): Promise<Place> {
  const server = new SMTPServer({
    disabledCommands: ['STARTTLS'],
    allowInsecureAuth: true,
    onAuth: (_auth, _session, answer) => answer(new Error('Unknown')),
  });
  return { mailServer: `smtp://calendar:secret@127.0.0.1:${await portOf(server.listen(0, '127.0.0.1'))}` };
}

async function leaveOldBackup(folder: string): Promise<Place> {
  const file = join(folder, 'backups', '2025-06-01.db');
  await mkdir(join(folder, 'backups'));
  await writeFile(file, '');
  await utimes(file, 0, 0);
  return {};
}

const hour = 3_600_000;

test.each<[string, (folder: string) => Place | Promise<Place>, RegExp, laterMs?: number]>([
  ['all is well', () => startProxy(30), /^200 ok$/],
  ['the certificate of the proxy has ended', () => startProxy(-1), /^503 证书有效期到 .*\d$/],
  ['the mail server refuses the password', startMailServer, /^503 邮件服务器不接受用户名或密码 .*SMTP_URL$/],
  [
    'the mail server is away',
    () => ({ mailServer: 'smtp://127.0.0.1:9' }),
    /^503 邮件服务器不可用 .*\(E\w+\)$/,
  ],
  [
    'the database is away',
    () => ({ databaseError: { code: 'ECONNREFUSED' } }),
    /^503 数据库不可用 .*ECONNREFUSED$/,
  ],
  ['last night there was a backup', leaveOldBackup, /^200 ok$/, 30 * hour],
  ['nothing was backed up for days', leaveOldBackup, /^503 两天没有备份了/, 50 * hour],
])('%s: whoever watches the service hears of it', async (_, prepare, expected, laterMs = 0) => {
  const folder = await mkdtemp(join(tmpdir(), 'watch-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const { address = 'http://127.0.0.1', mailServer, databaseError } = await prepare(folder);
  const printed: string[] = [];
  const print = (line: string) => void printed.push(line);
  const mail = mailServer ? { server: mailServer, from: 'calendar@example.com' } : undefined;
  const outgoing = new Outgoing({ mail }, print, () => {});
  const run = () => (databaseError ? Promise.reject(databaseError) : Promise.resolve([]));
  const clock = { instant: systemClock.instant + laterMs };
  const watch = new Watch({ clock, outgoing, folder, print, database: { run } });
  watch.start(address);
  onTestFinished(() => watch.stop());
  const { text, options } = await watch.answer();
  expect(`${options.status} ${text}`).toMatch(expected);
  expect(printed).toEqual(text === 'ok' ? [] : [expect.stringContaining(text)]);
});
