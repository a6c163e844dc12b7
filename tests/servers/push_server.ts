import { createECDH, randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { Agent, createServer, type Server } from 'node:https';
import type { AddressInfo } from 'node:net';
import { buffer } from 'node:stream/consumers';
import ece from 'http_ece';
import { generate } from 'selfsigned';
import { type ServiceClock, systemClock } from '../../service/service_clock.ts';

const host = 'push.example.com';

/**
 * The push service of a browser. It reads what only the browser could, and answers as it is told. For a phone that is away it
 * keeps the newest push of each topic, as long as whoever has sent it wants.
 */
export class PushServer implements AsyncDisposable {
  /** The texts that the phone has got, oldest first. */
  readonly received: string[] = [];
  /** The answers to the next pushes; 201 where there is none. 0: the connection breaks. */
  readonly answers: (readonly [status: number, headers?: Readonly<Record<string, string>>])[] = [];
  /** Brings a text to the phone. */
  deliver: (text: string) => unknown = () => {};
  /** Leads the service here: the address is none that others can reach. */
  readonly agent: Agent;
  private isAway = false;
  private readonly held = new Map<unknown, { readonly text: string; readonly until: number }>();
  private readonly keys = createECDH('prime256v1');
  private readonly secret = randomBytes(16).toString('base64url');

  private constructor(
    private readonly server: Server,
    private readonly clock: ServiceClock,
    ca: string,
  ) {
    this.keys.generateKeys();
    const address = { address: '127.0.0.1', family: 4 };
    this.agent = new Agent({
      ca,
      lookup: (_name, options, found) =>
        options.all ? found(null, [address]) : found(null, address.address, address.family),
    });
    server.on('request', async (request, response) => {
      const [status = 201, headers = {}] = this.answers.shift() ?? [];
      const sent = await buffer(request);
      if (status === 0) response.destroy();
      else response.writeHead(status, { ...headers }).end();
      if (status !== 201) return;
      const text = ece.decrypt(sent, {
        version: 'aes128gcm',
        privateKey: this.keys,
        authSecret: this.secret,
      });
      const { ttl, topic = {} } = request.headers;
      if (this.isAway) {
        this.held.delete(topic);
        this.held.set(topic, { text: text.toString(), until: this.clock.instant + Number(ttl) * 1000 });
      } else this.bring(text.toString());
    });
  }

  /** Makes the phone unreachable. The result lets it be reached again. */
  cutOff(): () => void {
    this.isAway = true;
    return () => {
      this.isAway = false;
      const held = [...this.held.values()].filter(({ until }) => until > this.clock.instant);
      this.held.clear();
      for (const { text } of held) this.bring(text);
    };
  }

  private bring(text: string): void {
    this.received.push(text);
    this.deliver(text);
  }

  static async start(clock = systemClock): Promise<PushServer> {
    const { cert, private: key } = await generate([{ name: 'commonName', value: host }], {
      keyType: 'ec',
      algorithm: 'sha256',
      extensions: [{ name: 'subjectAltName', altNames: [{ type: 2, value: host }] }],
    });
    const server = createServer({ cert, key }).listen(0, '127.0.0.1');
    await once(server, 'listening');
    return new PushServer(server, clock, cert);
  }

  /** The subscription that a browser gives to the app. */
  subscription(name = 'phone') {
    const { port } = this.server.address() as AddressInfo;
    const keys = { p256dh: this.keys.getPublicKey('base64url'), auth: this.secret };
    return { endpoint: `https://${host}:${port}/${name}`, keys };
  }

  async [Symbol.asyncDispose](): Promise<void> {
    this.agent.destroy();
    const closed = once(this.server, 'close');
    this.server.close();
    this.server.closeAllConnections();
    await closed;
  }
}
