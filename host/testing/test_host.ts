/*
 * Runs an `AppHost` on top of a test device and gives tests two ways in: plain HTTP requests, and
 * windows connected through a socket. The device has to exist first, since the front end lies in
 * its data folder and the host takes its ports, clock and tray. Once the host listens, a first
 * request fetches the cookie. Every window opened later keeps its own socket and its own state of
 * being gone.
 */
import { once } from 'node:events';
import { mkdir, writeFile } from 'node:fs/promises';
import { type IncomingHttpHeaders, type IncomingMessage, request } from 'node:http';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import type { WebSocket } from 'ws';
import type { OpenWindows } from '../../device/windows/open_windows.ts';
import type { Device } from '../../src/platform/device.ts';
import { connectToHost } from '../../src/platform/remote/connect_to_host.ts';
import { AppHost } from '../app_host.ts';
import { DemoFolder } from '../demo_folder.ts';
import { hostAddressOf, openSocket } from './host_address.ts';
import { frameOfNothing } from './stand_ins.ts';
import { createTestDevice, type TestDevice } from './test_device.ts';

type Headers = Readonly<Record<string, string>>;

interface Answer {
  readonly status: number | undefined;
  readonly headers: IncomingHttpHeaders;
  readonly body: string;
}

export interface TestHost extends AsyncDisposable {
  /** What the host has behind it. */
  readonly device: TestDevice;
  readonly windows: OpenWindows;
  /** The address that opens the app in any browser. */
  readonly address: URL;
  /** What the browser that has opened it sends with every request. */
  readonly cookie: string;
  get(path: string, headers?: Headers): Promise<Answer>;
  openWindow(): Promise<TestWindow>;
  hasEnded(): boolean;
}

export interface TestWindow extends Device {
  /** Cuts the connection. The window makes a new one, or vanishes for good. */
  disconnect(isForGood?: boolean): void;
  /** Lets a window that had vanished find the host again with its next call. */
  returnToHost(): void;
}

/** A real host on a free port before the ports of a test device, with a front end of two files. */
export async function startTestHost(): Promise<TestHost> {
  // Lives only as long as this host. `rememberCookies` replaces the whole string and names
  // `memory` rather than `this`, so it also works when called detached.
  const memory = {
    cookies: 'look=dark',
    rememberSize() {},
    rememberCookies(cookies: string) {
      memory.cookies = cookies;
    },
    service: null,
    findSaveProblem: () => null,
  };
  const device = await createTestDevice();
  // Inside the data folder, so disposing of the device removes these files as well.
  const frontFolder = join(device.dataFolder, 'front');
  await mkdir(join(frontFolder, 'assets'), { recursive: true });
  await writeFile(join(frontFolder, 'index.html'), 'the page');
  await writeFile(join(frontFolder, 'assets', 'app.js'), 'the script');
  let hasEnded = false;
  const demo = new DemoFolder(device.dataFolder, device);
  const app = await AppHost.start({
    folder: { ports: device, isDemo: false },
    demo,
    clock: device.clock,
    frontFolder,
    port: 0,
    memory,
    assistant: device.assistant,
    tray: device.tray,
    // Only noted: the host keeps running until the test disposes of it.
    allWindowsClosed() {
      hasEnded = true;
    },
  });

  const address = new URL(app.address);
  const { host } = address;
  // Connects to the loopback address but sends the host name of `address`, so that name need not
  // resolve. The caller's headers are spread last and can replace `host`. A connection that fails
  // makes `once` reject. Redirects are not followed.
  const get: TestHost['get'] = async (path, headers) => {
    const sent = request({ host: '127.0.0.1', port: app.port, path, headers: { host, ...headers } }).end();
    const [response]: IncomingMessage[] = await once(sent, 'response');
    if (!response) throw new Error('No response');
    return { status: response.statusCode, headers: response.headers, body: await text(response) };
  };
  const { headers } = await get(`/${address.search}`);
  // Keeps the pair before the first semicolon: `a=b; Path=/` becomes `a=b`. Without a cookie in
  // the response this is an empty string.
  const cookie = headers['set-cookie']?.[0]?.split(';')[0] ?? '';

  async function openWindow(): Promise<TestWindow> {
    const { countersign, createSocket } = hostAddressOf(app.address);
    let socket: WebSocket | undefined;
    let isGone = false;
    // Runs for each connection and keeps the newest socket, which is the one `disconnect` has to
    // cut. While the window is gone it asks for the bare path with nothing but the host header,
    // instead of using `createSocket`.
    const reconnect = () => {
      socket = isGone ? openSocket(address.port, '/', { host }) : createSocket();
      return socket;
    };
    const window = await connectToHost({ createSocket: reconnect, countersign }, frameOfNothing, device);
    return {
      ...window,
      disconnect(isForGood = false) {
        // Set before the socket is cut, so that an attempt to reconnect already finds the new
        // state. `terminate` drops the connection without a closing handshake.
        isGone = isForGood;
        socket?.terminate();
      },
      returnToHost() {
        // Opens nothing by itself; the next `reconnect` uses `createSocket` again.
        isGone = false;
      },
    };
  }

  return {
    device,
    windows: app.windows,
    address,
    cookie,
    get,
    openWindow,
    // A function, because a plain property would keep the value from the start, which is false.
    hasEnded: () => hasEnded,
    // The host and the demo folder were both given the device, so they end before its databases
    // close and its folder is removed.
    async [Symbol.asyncDispose]() {
      await app.stop();
      await demo.close();
      await device.dispose();
    },
  };
}
