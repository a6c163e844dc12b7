import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import type { Duplex } from 'node:stream';
import { WebSocketServer } from 'ws';
import type { Cancel, Clock } from '../src/base/time/clock.ts';
import type { HostPorts } from './host_ports.ts';
import { Access } from './web/access.ts';
import { type FrontEnd, readFrontEnd } from './web/front_files.ts';
import { readHandedOver } from './web/hand_over.ts';
import { listenOnLoopback } from './web/loopback.ts';
import { Newcomers } from './web/newcomers.ts';
import { servePage } from './web/serve_page.ts';
import { OpenWindows } from './windows/open_windows.ts';
import { serveWindow, type WindowMemory } from './windows/serve_window.ts';

export interface AppHostOptions {
  readonly ports: HostPorts;
  readonly clock: Clock;
  /** The built front end. */
  readonly frontFolder: string;
  /** 0 for any free one. */
  readonly port: number;
  readonly isDemo: boolean;
  readonly memory: WindowMemory;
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
  private readonly newcomers = new Newcomers();
  private cancelEnd: Cancel | null = null;
  private readonly endTelling: readonly Cancel[];

  private constructor(
    private readonly options: AppHostOptions,
    private readonly frontEnd: Promise<FrontEnd>,
    private readonly servers: readonly Server[],
    readonly port: number,
  ) {
    this.access = new Access(port);
    this.windows = new OpenWindows(options.ports.databases, options.clock);
    const { reminders, launches } = options.ports;
    const { told } = reminders;
    this.endTelling = [
      told.listen(() => this.windows.tellAll(calls => calls.changeTold(told.value))),
      launches.arrivals.listen(() => this.windows.tellAll(calls => calls.tellArrival())),
    ];
    for (const server of servers) {
      server.on('connection', connection => this.newcomers.add(connection));
      server.on('request', (request, response) => {
        this.serve(request, response).catch(error => {
          console.error('[AppHost]', error);
          response.destroy();
        });
      });
      server.on('upgrade', (request, socket, head) => this.connect(request, socket, head));
    }
  }

  static async start(options: AppHostOptions): Promise<AppHost> {
    // A browser that is started now asks for the page long after it is read.
    const frontEnd = readFrontEnd(options.frontFolder);
    const { servers, port } = await listenOnLoopback(options.port);
    return new AppHost(options, frontEnd, servers, port);
  }

  /** Somebody sees the user's data. */
  get hasWindow(): boolean {
    return this.windows.hasOwner;
  }

  /** Opens the app in any browser of this machine, and holds the key to it. */
  get address(): string {
    return this.access.address;
  }

  async stop(): Promise<void> {
    for (const end of this.endTelling) end();
    // Nobody new comes in while the windows finish.
    for (const server of this.servers) server.close();
    await this.windows.end();
    for (const socket of this.sockets.clients) socket.terminate();
    // A window that the user has just closed saved its settings with its last breath.
    await this.options.ports.preferences.finishWrites();
    for (const server of this.servers) server.closeAllConnections();
    this.options.ports.databases.closeAll();
  }

  private async serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { cookies } = this.options.memory;
    const isHandedOver = request.method === 'POST' && this.access.mayOpen(request);
    const isLetIn =
      isHandedOver || (await servePage(request, response, this.access, cookies, await this.frontEnd));
    if (isLetIn) this.newcomers.letIn(request.socket);
    if (isLetIn && this.cancelEnd) this.endAfter(openingTime);
    if (!isHandedOver) return;
    for (const opened of await readHandedOver(request)) this.options.ports.launches.receive(opened);
    response.writeHead(this.hasWindow ? 204 : 200).end();
  }

  private connect(request: IncomingMessage, connection: Duplex, head: Buffer): void {
    if (!this.access.mayConnect(request)) {
      connection.on('error', () => {}).end('HTTP/1.1 403 Forbidden\r\n\r\n', () => connection.destroy());
      return;
    }
    this.newcomers.letIn(request.socket);
    this.sockets.handleUpgrade(request, connection, head, socket => {
      this.cancelEnd?.();
      this.cancelEnd = null;
      socket.binaryType = 'arraybuffer';
      socket.on('error', error => console.error('[AppHost]', error.message));
      socket.on('close', () => {
        if (this.sockets.clients.size === 0) this.endAfter(reloadTime);
      });
      socket.send(this.access.countersign);
      serveWindow(socket, { ...this.options, windows: this.windows });
    });
  }

  /** Unless a window comes before. */
  private endAfter(milliseconds: number): void {
    this.cancelEnd?.();
    this.cancelEnd = this.options.clock.after(milliseconds, this.options.allWindowsClosed);
  }
}
