import { createECDH, randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { Agent, createServer, type Server } from 'node:https';
import type { AddressInfo } from 'node:net';
import { buffer } from 'node:stream/consumers';
import ece from 'http_ece';
import { generate } from 'selfsigned';

const host = 'push.example.com';

/** The push service of a browser. It reads what only the browser could, and answers as it is told. */
export class PushServer implements AsyncDisposable {
  /** What came for the phone, oldest first. */
  readonly received: { readonly text: string; readonly headers: NodeJS.Dict<string | string[]> }[] = [];
  /** What it answers the next ones with, else 201. 0: the connection breaks. */
  readonly answers: (readonly [status: number, headers?: Readonly<Record<string, string>>])[] = [];
  /** Brings the text to the phone. */
  deliver: (text: string) => unknown = () => {};
  /** For the service: its address is none that others can reach. */
  readonly agent: Agent;
  private readonly keys = createECDH('prime256v1');
  private readonly secret = randomBytes(16).toString('base64url');

  private constructor(
    private readonly server: Server,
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
      this.received.push({ text: text.toString(), headers: request.headers });
      this.deliver(text.toString());
    });
  }

  static async start(): Promise<PushServer> {
    const { cert, private: key } = await generate([{ name: 'commonName', value: host }], {
      keyType: 'ec',
      algorithm: 'sha256',
      extensions: [{ name: 'subjectAltName', altNames: [{ type: 2, value: host }] }],
    });
    const server = createServer({ cert, key }).listen(0, '127.0.0.1');
    await once(server, 'listening');
    return new PushServer(server, cert);
  }

  /** What a browser gives to the app. */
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
