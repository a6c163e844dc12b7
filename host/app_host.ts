import type { IncomingMessage, Server } from 'node:http';
import type { Duplex } from 'node:stream';
import { WebSocketServer } from 'ws';
import type { Cancel, Clock } from '../src/base/time/clock.ts';
import type { HostPorts } from './host_ports.ts';
import { Access } from './web/access.ts';
import { type FrontFile, listFrontFiles } from './web/front_files.ts';
import { listenOnLoopback } from './web/loopback.ts';
import { servePage } from './web/serve_page.ts';
import { OpenWindows } from './windows/open_windows.ts';
import { serveWindow } from './windows/serve_window.ts';

export interface AppHostOptions {
  readonly ports: HostPorts;
  readonly clock: Clock;
  /** The built front end. */
  readonly frontFolder: string;
  /** 0 for any free one. */
  readonly port: number;
  readonly isDemo: boolean;
  rememberSize(width: number, height: number): void;
  /** Called when the last window was closed and is not merely loading again. */
  allWindowsClosed(): void;
}

const reloadTime = 3_000;

/** Serves the page and the device behind it to the windows of this machine. */
export class AppHost {
  private readonly access: Access;
  private readonly windows: OpenWindows;
  /** A message may hold a whole backup with its pictures. */
  private readonly sockets = new WebSocketServer({ noServer: true, maxPayload: 2 ** 30 });
  private cancelEnd: Cancel = () => {};

  private constructor(
    private readonly options: AppHostOptions,
    files: ReadonlyMap<string, FrontFile>,
    private readonly servers: readonly Server[],
    readonly port: number,
  ) {
    this.access = new Access(port);
    this.windows = new OpenWindows(options.ports.databases, options.clock);
    for (const server of servers) {
      server.on('request', (request, response) => {
        servePage(request, response, this.access, files).catch(error => {
          console.error('[AppHost]', error);
          response.destroy();
        });
      });
      server.on('upgrade', (request, socket, head) => this.connect(request, socket, head));
    }
  }

  static async start(options: AppHostOptions): Promise<AppHost> {
    const [files, { servers, port }] = await Promise.all([
      listFrontFiles(options.frontFolder),
      listenOnLoopback(options.port),
    ]);
    return new AppHost(options, files, servers, port);
  }

  /** Opens the app in any browser of this machine, and holds the key to it. */
  get address(): string {
    return this.access.address;
  }

  async stop(): Promise<void> {
    await this.windows.end();
    for (const socket of this.sockets.clients) socket.terminate();
    for (const server of this.servers) {
      server.close();
      server.closeAllConnections();
    }
    this.options.ports.databases.closeAll();
  }

  private connect(request: IncomingMessage, connection: Duplex, head: Buffer): void {
    if (!this.access.hasCookie(request)) {
      connection.on('error', () => {}).end('HTTP/1.1 403 Forbidden\r\n\r\n');
      return;
    }
    this.sockets.handleUpgrade(request, connection, head, socket => {
      this.cancelEnd();
      socket.binaryType = 'arraybuffer';
      socket.on('error', error => console.error('[AppHost]', error.message));
      socket.on('close', () => this.endIfLeft());
      serveWindow(socket, { ...this.options, windows: this.windows });
    });
  }

  private endIfLeft(): void {
    if (this.sockets.clients.size > 0) return;
    this.cancelEnd = this.options.clock.after(reloadTime, this.options.allWindowsClosed);
  }
}
