import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import { arch, platform, release } from 'node:os';
import type { Duplex } from 'node:stream';
import { WebSocketServer } from 'ws';
import { OpenWindows } from '../device/windows/open_windows.ts';
import {
  type ShownFolder,
  serveWindow,
  type WindowMemory,
  type WindowTray,
} from '../device/windows/serve_window.ts';
import { SerialQueue } from '../src/base/async/serial_queue.ts';
import { type Cancel, type Clock, SystemClock } from '../src/base/time/clock.ts';
import type { Assistant } from '../src/platform/assistant.ts';
import type { DemoSession } from '../src/platform/demo_session.ts';
import { allAbilities } from '../src/platform/device.ts';
import type { DemoFolder } from './demo_folder.ts';
import { LoopbackSignIns } from './device/loopback_sign_ins.ts';
import type { HostPorts } from './host_ports.ts';
import { readServerAddresses } from './server_addresses.ts';
import type { ServiceAddress } from './service_address.ts';
import { Access } from './web/access.ts';
import { type FrontEnd, readFrontEnd } from './web/front_files.ts';
import { readHandedOver } from './web/hand_over.ts';
import { listenOnLoopback } from './web/loopback.ts';
import { Newcomers } from './web/newcomers.ts';
import { findOwnName } from './web/own_name.ts';
import { servePage } from './web/serve_page.ts';

interface HostFolder extends ShownFolder {
  readonly ports: HostPorts;
}

/** What this start keeps for the next one. */
interface HostMemory extends WindowMemory {
  /** As a browser sends them: "name=value; name=value". */
  readonly cookies: string;
  readonly service: ServiceAddress | null;
}

export interface AppHostOptions {
  /** The user's own data. */
  readonly folder: HostFolder;
  /** The examples that are shown instead while the user only looks around. */
  readonly demo: Pick<DemoFolder, 'ports' | 'create' | 'remove'>;
  readonly clock: Clock;
  /** The built front end. */
  readonly frontFolder: string;
  /** 0 for any free one. */
  readonly port: number;
  readonly memory: HostMemory;
  readonly assistant: Assistant;
  readonly tray: WindowTray;
  /** Called when the last window was closed and is not merely loading again. */
  allWindowsClosed(): void;
}

interface FolderWithWindows extends HostFolder {
  readonly windows: OpenWindows;
  endTelling(): void;
}

const reloadTime = 3_000;
/** For a window whose page was asked for, as its browser may be slow. */
const openingTime = 30_000;

/** Serves the page and the device behind it to the windows of this machine. */
export class AppHost {
  private readonly access: Access;
  private shown: FolderWithWindows;
  private readonly folderChanges = new SerialQueue();
  /** A message may hold a whole backup with its pictures. */
  private readonly sockets = new WebSocketServer({ noServer: true, maxPayload: 2 ** 30 });
  private readonly newcomers = new Newcomers();
  private cancelEnd: Cancel | null = null;

  private readonly demoSession: DemoSession = {
    open: preferences =>
      this.folderChanges.run(async () => {
        const { demo, folder } = this.options;
        // Another window was quicker.
        if (this.shown.ports !== folder.ports) return;
        await this.show({ ports: await demo.create(preferences), isDemo: true });
      }),
    close: () =>
      this.folderChanges.run(async () => {
        const { demo, folder } = this.options;
        if (this.shown.ports === folder.ports) return;
        await this.show(folder);
        // What is left of the examples goes with the next start.
        await demo.remove().catch(error => console.error('[AppHost]', error));
      }),
  };

  private constructor(
    private readonly options: AppHostOptions,
    private readonly frontEnd: Promise<FrontEnd>,
    private readonly servers: readonly Server[],
    name: string,
    readonly port: number,
  ) {
    this.access = new Access(name, port);
    const { ports } = options.demo;
    this.shown = this.withWindows(ports ? { ports, isDemo: true } : options.folder);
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
    // Not awaited: a browser that is started now asks for the page long after it is read.
    const frontEnd = readFrontEnd(options.frontFolder);
    const [name, { servers, port }] = await Promise.all([findOwnName(), listenOnLoopback(options.port)]);
    return new AppHost(options, frontEnd, servers, name, port);
  }

  get windows(): OpenWindows {
    return this.shown.windows;
  }

  /** Whether a window works on the data. */
  get hasWindow(): boolean {
    return this.windows.hasOwner;
  }

  /** An address that opens the app in any browser of this machine, and holds the key to it. */
  get address(): string {
    return this.access.address;
  }

  async stop(): Promise<void> {
    // Nobody new comes in while the windows finish.
    for (const server of this.servers) server.close();
    const { ports, windows, endTelling } = this.shown;
    endTelling();
    await windows.end();
    for (const socket of this.sockets.clients) socket.terminate();
    // A window that the user has just closed saved its settings with its last breath.
    await ports.preferences.finishWrites();
    for (const server of this.servers) server.closeAllConnections();
    ports.databases.closeAll();
  }

  private async serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { cookies } = this.options.memory;
    const isHandedOver = request.method === 'POST' && this.access.mayOpen(request);
    const isLetIn =
      isHandedOver || (await servePage(request, response, this.access, cookies, await this.frontEnd));
    if (isLetIn) this.newcomers.letIn(request.socket);
    if (isLetIn && this.cancelEnd) this.endAfter(openingTime);
    if (!isHandedOver) return;
    for (const opened of await readHandedOver(request)) this.shown.ports.launches.receive(opened);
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
      const { memory, assistant, tray } = this.options;
      serveWindow(socket, {
        ...this.shown,
        memory,
        assistant,
        tray,
        demoSession: this.demoSession,
        servers: readServerAddresses(memory.service?.address, this.shown.isDemo),
        system: { name: platform(), version: release(), processor: arch() },
        abilities: allAbilities,
        openSignIns: () => new LoopbackSignIns(this.shown.ports.links, new SystemClock()),
      });
    });
  }

  /** Shows another folder. The windows save what is under way, and begin again with it. */
  private async show(folder: HostFolder): Promise<void> {
    const { windows, endTelling } = this.shown;
    this.shown = this.withWindows(folder);
    endTelling();
    await windows.end();
    windows.startAnew();
  }

  private withWindows(folder: HostFolder): FolderWithWindows {
    const { databases, reminders, launches } = folder.ports;
    const { told } = reminders;
    const windows = new OpenWindows(databases, this.options.clock);
    const ends = [
      told.listen(() => windows.tellAll(calls => calls.changeTold(told.value))),
      launches.arrivals.listen(() => windows.tellAll(calls => calls.tellArrival())),
    ];
    return {
      ...folder,
      windows,
      endTelling: () => {
        for (const end of ends) end();
      },
    };
  }

  /** Ends the app, unless a window comes before that. */
  private endAfter(milliseconds: number): void {
    this.cancelEnd?.();
    this.cancelEnd = this.options.clock.after(milliseconds, this.options.allWindowsClosed);
  }
}
