import { SystemClock } from '../../base/time/clock.ts';
import type { Device } from '../device.ts';
import { connectToHost, type WindowOptions } from '../remote/connect_to_host.ts';
import { BrowserClipboard } from './clipboard.tsx';
import { IntlTimeZone } from './intl_time_zone.ts';
import { BrowserUserFiles } from './user_files.tsx';
import { BrowserWindowFrame } from './window_frame.tsx';

/** The device of this window: what the page can do itself, and for the rest the host that served it. */
export function connectDevice(options?: WindowOptions): Promise<Device> {
  hideKey();
  const clock = new SystemClock();
  return connectToHost(
    openSocket,
    new BrowserWindowFrame(clock),
    {
      clock,
      timeZone: new IntlTimeZone(clock),
      clipboard: new BrowserClipboard(),
      userFiles: new BrowserUserFiles(),
    },
    options,
  );
}

function openSocket(): WebSocket {
  const socket = new WebSocket(`ws://${location.host}`);
  socket.binaryType = 'arraybuffer';
  return socket;
}

/** The cookie has taken the key's place, which nobody needs to see or copy with the address. */
function hideKey(): void {
  const address = new URL(location.href);
  address.searchParams.delete('key');
  history.replaceState(history.state, '', address);
}
