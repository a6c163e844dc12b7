import { SystemClock } from '../../base/time/clock.ts';
import type { Device } from '../device.ts';
import { connectToHost, type WindowOptions } from '../remote/connect_to_host.ts';
import { BrowserClipboard } from './clipboard.tsx';
import { IntlTimeZone } from './intl_time_zone.ts';
import { BrowserUserFiles } from './user_files.tsx';
import { BrowserWindowFrame } from './window_frame.tsx';

/** The device of this window: what the page can do itself, and for the rest the host that served it. */
export function connectDevice(options?: WindowOptions): Promise<Device> {
  const given = new URL(location.href).searchParams.get('key');
  const [key, countersign = ''] = (given ?? localStorage.getItem('key') ?? '').split('.');
  const clock = new SystemClock();
  const connected = connectToHost(
    { createSocket: () => openSocket(`ws://${location.host}/?key=${key}`), countersign },
    new BrowserWindowFrame(clock),
    {
      clock,
      timeZone: new IntlTimeZone(clock),
      clipboard: new BrowserClipboard(),
      userFiles: new BrowserUserFiles(),
    },
    options,
  );
  // The browser takes a while for it, and the host answers meanwhile.
  if (given !== null) keepKey(given);
  return connected;
}

function openSocket(address: string): WebSocket {
  const socket = new WebSocket(address);
  socket.binaryType = 'arraybuffer';
  return socket;
}

/** Moves the key from the address, where nobody needs to see or copy it, to where only this address finds it again. */
function keepKey(given: string): void {
  localStorage.setItem('key', given);
  const address = new URL(location.href);
  address.searchParams.delete('key');
  history.replaceState(history.state, '', address);
}
