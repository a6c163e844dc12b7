import { readdir, stat, statfs } from 'node:fs/promises';
import { isIP } from 'node:net';
import { join } from 'node:path';
import { connect, type PeerCertificate } from 'node:tls';
import type { Outgoing } from '../messages/outgoing.ts';
import { day, minute, type ServiceClock } from '../service_clock.ts';
import type { Sql } from '../storage/sql.ts';
import { open, type Routes } from '../web/call.ts';
import { PlainAnswer } from '../web/plain_answer.ts';
import { backupFolder } from './backup.ts';

interface WatchParts {
  readonly clock: ServiceClock;
  readonly database: Sql;
  readonly outgoing: Pick<Outgoing, 'findProblem'>;
  readonly folder: string | undefined;
  readonly print: (line: string) => void;
}

const leastSpace = 500_000_000;
const longestWithoutBackup = 2 * day;
/** A mail server may lock out who comes too often with a wrong password. */
const mailPause = 15 * minute;
const patienceMs = 10_000;

/**
 * Looks for what whoever runs the service has to see to. It says so in the output once, and at an address that can be
 * watched.
 */
export class Watch {
  readonly pages: Routes = { 'GET /health': open(() => this.answer()) };
  private problems = '';
  private mailProblem: string | null = null;
  private mailCheckedAt = Number.NEGATIVE_INFINITY;
  private first: Promise<void> | null = null;
  private isOver = false;
  private timer: NodeJS.Timeout | undefined;
  /** The address by which others reach the service. */
  private address: string | undefined;

  constructor(private readonly parts: WatchParts) {}

  start(address: string): void {
    this.address = address;
    this.first = this.look();
    this.timer = setInterval(() => void this.look(), minute);
  }

  async answer(): Promise<PlainAnswer> {
    await this.first;
    const isWell = this.problems === '';
    return new PlainAnswer('text/plain', isWell ? 'ok' : this.problems, { status: isWell ? 200 : 503 });
  }

  /** Checks that are under way count no more. */
  stop(): void {
    clearInterval(this.timer);
    this.isOver = true;
  }

  private async look(): Promise<void> {
    // Each check gives the same text as long as the same is wrong.
    const found = await Promise.all([
      this.checkDatabase(),
      this.checkDisk(),
      this.checkBackups(),
      this.checkCertificate(),
      this.checkMail(),
    ]);
    const problems = found.filter(problem => problem !== null).join('；');
    if (problems === this.problems || this.isOver) return;
    this.problems = problems;
    this.parts.print(problems ? `需要处理 (needs attention): ${problems}` : '恢复正常 (all is well again)');
  }

  private async checkDatabase(): Promise<string | null> {
    try {
      // A database that can only be read is of no use.
      await this.parts.database.run('UPDATE lives SET id = id');
      return null;
    } catch (error) {
      const { code, name } = error as NodeJS.ErrnoException;
      return `数据库不可用 (the database cannot be used): ${code ?? name}`;
    }
  }

  private async checkDisk(): Promise<string | null> {
    const { folder } = this.parts;
    const disk = folder === undefined ? null : await statfs(folder).catch(() => null);
    if (!disk || disk.bavail * disk.bsize >= leastSpace) return null;
    return '磁盘快满了 (the disk is nearly full)';
  }

  /** Backups are only expected where they have a folder. */
  private async checkBackups(): Promise<string | null> {
    const { folder = '', clock } = this.parts;
    const place = backupFolder(folder);
    try {
      const copies = (await readdir(place)).filter(name => name.endsWith('.db'));
      const { birthtimeMs } = await stat(place);
      const times = await Promise.all(copies.map(async name => (await stat(join(place, name))).mtimeMs));
      if (clock.instant - Math.max(birthtimeMs, ...times) < longestWithoutBackup) return null;
      return '两天没有备份了 (no backup for two days)';
    } catch {
      return null;
    }
  }

  private async checkCertificate(): Promise<string | null> {
    const certificate = await shownCertificate(new URL(this.address ?? ''));
    if (!certificate) return null;
    const [start, end] = [certificate.valid_from, certificate.valid_to].map(Date.parse) as [number, number];
    // A certificate should have been renewed before that. Some last for hours only.
    const isEnding = end - this.parts.clock.instant < Math.min(2 * day, (end - start) / 6);
    if (!isEnding) return null;
    return `证书有效期到 (the certificate ends on) ${new Date(end).toISOString().slice(0, 10)}`;
  }

  private async checkMail(): Promise<string | null> {
    const { clock, outgoing } = this.parts;
    if (Math.abs(clock.instant - this.mailCheckedAt) >= mailPause) {
      this.mailCheckedAt = clock.instant;
      this.mailProblem = await outgoing.findProblem();
    }
    return this.mailProblem;
  }
}

/** The certificate that others see, which may be that of a proxy. Null where it cannot be seen from here. */
function shownCertificate({ protocol, hostname, port }: URL): Promise<PeerCertificate | null> {
  if (protocol !== 'https:') return Promise.resolve(null);
  return new Promise(resolve => {
    const host = hostname.replace(/^\[|\]$/g, '');
    const socket = connect({
      ...{ host, port: Number(port || 443), timeout: patienceMs },
      ...(!isIP(host) && { servername: host }),
      // A certificate that has ended is looked at, too.
      rejectUnauthorized: false,
    });
    const end = (certificate: PeerCertificate | null) => {
      resolve(certificate);
      socket.destroy();
    };
    socket.once('secureConnect', () => end(socket.getPeerCertificate()));
    socket.once('timeout', () => end(null));
    socket.on('error', () => end(null));
  });
}
