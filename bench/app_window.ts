import { once } from 'node:events';
import { type IncomingMessage, request } from 'node:http';
import { WebSocket } from 'ws';
import { MemoryClipboard, TestTimeZone, TestUserFiles } from '../host/testing/stand_ins.ts';
import { SystemClock } from '../src/base/time/clock.ts';
import { ZoneRules } from '../src/base/time/zone_rules.ts';
import type { Device } from '../src/platform/device.ts';
import { connectToHost } from '../src/platform/remote/connect_to_host.ts';
import { startApp } from '../tests/harness/app.ts';

export interface AppWindow extends AsyncDisposable {
  readonly device: Device;
}

/** A window without a page: its code runs here, the host in a process of its own, as it does for a user. */
export async function openAppWindow(): Promise<AppWindow> {
  const app = await startApp();
  const { host, port, search } = new URL(app.url);
  const sent = request({ host: '127.0.0.1', port, path: `/${search}`, headers: { host } }).end();
  const [response]: IncomingMessage[] = await once(sent, 'response');
  const cookie = response?.headers['set-cookie']?.[0]?.split(';')[0] ?? '';
  const createSocket = () => {
    const headers = { host, cookie, origin: `http://${host}` };
    const socket = new WebSocket(`ws://127.0.0.1:${port}`, { headers });
    socket.binaryType = 'arraybuffer';
    // When the app ends, the window looks for it once more.
    socket.on('error', () => {});
    return socket;
  };
  const device = await connectToHost(
    createSocket,
    { setTitle() {}, close() {}, listenForSize() {} },
    {
      clock: new SystemClock(),
      timeZone: new TestTimeZone(ZoneRules.fixed('Asia/Shanghai', 8 * 3_600_000_000)),
      userFiles: new TestUserFiles(),
      clipboard: new MemoryClipboard(),
    },
  );
  return { device, [Symbol.asyncDispose]: app.stop };
}
