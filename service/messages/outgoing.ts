import { createTransport } from 'nodemailer';
import type { Channel } from '../web/fields.ts';

export interface SentMessage {
  readonly channel: Channel;
  readonly to: string;
  readonly text: string;
  /** The code in the text; empty for a mail without one. */
  readonly code: string;
}

export interface Mail {
  readonly subject: string;
  readonly text: string;
  readonly html?: string;
}

export interface MessageSettings {
  /** Without a mail server, codes appear in the service's own output. */
  readonly mail?: { readonly server: string; readonly from: string } | undefined;
  /** An address that sends text messages. It takes `{phone, text}`. */
  readonly smsUrl?: string | undefined;
}

const patienceMs = 10_000;
/** Connections to the mail server stay open. The address of one that allows fewer ends with `?maxConnections=5`. */
const mostConnections = 50;

/** What the service sends to its users. */
export class Outgoing {
  private readonly transport: ReturnType<typeof createTransport> | undefined;

  constructor(
    private readonly settings: MessageSettings,
    private readonly print: (line: string) => void,
    private readonly sent: (message: SentMessage) => void,
  ) {
    const limits = { connectionTimeout: patienceMs, greetingTimeout: patienceMs, socketTimeout: patienceMs };
    if (!settings.mail) return;
    const pool = { pool: true, maxConnections: mostConnections } as const;
    this.transport = createTransport({ url: settings.mail.server, ...pool, ...limits });
    // A connection may end while nobody uses it, which must not end the service.
    this.transport.on('error', () => {});
  }

  get hasMail(): boolean {
    return this.settings.mail !== undefined;
  }

  close(): void {
    this.transport?.close();
  }

  /** Tells why no mail would leave now. Null when all is well. */
  async findProblem(): Promise<string | null> {
    try {
      await this.transport?.verify();
      return null;
    } catch (error) {
      if ((error as SendingError).code === 'EAUTH') {
        return '邮件服务器不接受用户名或密码 (the mail server refuses the name or password): SMTP_URL';
      }
      return `邮件服务器不可用 (the mail server cannot be used): ${reasonOf(error)}`;
    }
  }

  /** Fails when it could not be sent. */
  async sendCode(channel: Channel, to: string, code: string): Promise<void> {
    const text = `您的验证码是 ${code}，10 分钟内有效。如非本人操作，请忽略。`;
    try {
      if (channel === 'email' && this.hasMail) await this.deliver(to, { subject: 'Corvel日历验证码', text });
      else if (channel === 'phone' && this.settings.smsUrl) {
        await this.sendSms(this.settings.smsUrl, to, text);
      }
      // With a mail server, the service is for others, and nobody reads codes to them.
      else if (this.hasMail) throw new Error('SMS_URL is not set');
      else this.print(`${to} 的验证码 (code): ${code}`);
    } catch (error) {
      this.print(`A code was not sent: ${reasonOf(error)}`);
      throw error;
    }
    this.sent({ channel, to, text, code });
  }

  /** Fails when it could not be sent. */
  async sendMail(to: string, mail: Mail): Promise<void> {
    await this.deliver(to, mail);
    this.sent({ channel: 'email', to, text: mail.text, code: '' });
  }

  private async deliver(address: string, mail: Mail): Promise<void> {
    const from = this.settings.mail?.from;
    await this.transport?.sendMail({ from, to: { name: '', address }, ...mail });
  }

  private async sendSms(url: string, phone: string, text: string): Promise<void> {
    const response = await fetch(url, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ phone, text }),
      signal: AbortSignal.timeout(patienceMs),
    });
    if (!response.ok) throw Object.assign(new Error('Refused'), { responseCode: response.status });
  }
}

interface SendingError extends Error {
  readonly responseCode?: number;
  readonly code?: string;
}

/** The reason of a failure by its number or code: the words of the server may hold an address. */
export function reasonOf(error: unknown): string {
  const { responseCode, code, message } = error as SendingError;
  return responseCode ? String(responseCode) : code ? `no answer (${code})` : message;
}

/** Whether the server would refuse the same message again. */
export function isFinal(error: unknown): boolean {
  return ((error as SendingError).responseCode ?? 0) >= 500;
}
