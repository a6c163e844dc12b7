import type { IncomingMessage, Server, ServerResponse } from 'node:http';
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
/** For a window whose page was asked for: its browser may be slow. */
const openingTime = 30_000;

/** Serves the page and the device behind it to the windows of this machine. */
export class AppHost {
  private readonly access: Access;
  private readonly windows: OpenWindows;
  /** A message may hold a whole backup with its pictures. */
  private readonly sockets = new WebSocketServer({ noServer: true, maxPayload: 2 ** 30 });
  private cancelEnd: Cancel | null = null;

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
        this.serve(request, response, files).catch(error => {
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
    // Nobody new comes in while the windows finish.
    for (const server of this.servers) server.close();
    await this.windows.end();
    for (const socket of this.sockets.clients) socket.terminate();
    // A window that the user has just closed saved its settings with its last breath.
    await this.options.ports.preferences.finishWrites();
    for (const server of this.servers) server.closeAllConnections();
    this.options.ports.databases.closeAll();
  }

  private async serve(
    request: IncomingMessage,
    response: ServerResponse,
    files: ReadonlyMap<string, FrontFile>,
  ): Promise<void> {
    const isLetIn = await servePage(request, response, this.access, files);
    if (isLetIn && this.cancelEnd) this.endAfter(openingTime);
  }

  private connect(request: IncomingMessage, connection: Duplex, head: Buffer): void {
    if (!this.access.hasCookie(request)) {
      connection.on('error', () => {}).end('HTTP/1.1 403 Forbidden\r\n\r\n');
      return;
    }
    this.sockets.handleUpgrade(request, connection, head, socket => {
      this.cancelEnd?.();
      this.cancelEnd = null;
      socket.binaryType = 'arraybuffer';
      socket.on('error', error => console.error('[AppHost]', error.message));
      socket.on('close', () => {
        if (this.sockets.clients.size === 0) this.endAfter(reloadTime);
      });
      serveWindow(socket, { ...this.options, windows: this.windows });
    });
  }

  /** Unless a window comes before. */
  private endAfter(milliseconds: number): void {
    this.cancelEnd?.();
    this.cancelEnd = this.options.clock.after(milliseconds, this.options.allWindowsClosed);
  }
}
