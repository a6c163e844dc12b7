import { SystemClock } from '../../base/time/clock.ts';
import type { Device } from '../device.ts';
import { connectToHost } from '../remote/connect_to_host.ts';
import { BrowserClipboard } from './clipboard.tsx';
import { IntlTimeZone } from './intl_time_zone.ts';
import { BrowserMicrophone } from './microphone.tsx';
import { PageLinks } from './page_links.tsx';
import { BrowserPositions } from './positions.tsx';
import { BrowserUserFiles, SharedUserFiles } from './user_files.tsx';
import { BrowserWindowFrame } from './window_frame.tsx';

/**
 * The first connection to the host, opened by `assets/public/first_moment.js` long before this script is there. On a
 * phone it leads to a worker.
 */
interface FirstConnection {
  readonly socket: WebSocket;
  /** The messages that the host has sent so far. */
  readonly heard: readonly unknown[];
}

declare global {
  interface Window {
    firstConnection?: FirstConnection | undefined;
  }
}

/** The device of this window: what the page can do itself, and for the rest the host that served it. */
export function connectDevice(): Promise<Device> {
  const given = new URL(location.href).searchParams.get('key');
  const [key, countersign = ''] = (given ?? localStorage.getItem('key') ?? '').split('.');
  const clock = new SystemClock();
  const isOnPhone = document.documentElement.dataset.device === 'browser';
  const connected = connectToHost(
    { createSocket: () => takeFirstSocket() ?? openSocket(`ws://${location.host}/?key=${key}`), countersign },
    new BrowserWindowFrame(clock),
    {
      clock,
      timeZone: new IntlTimeZone(clock),
      clipboard: new BrowserClipboard(),
      positions: new BrowserPositions(),
      microphone: new BrowserMicrophone(),
      userFiles: new BrowserUserFiles(),
      ...(isOnPhone && { links: new PageLinks(), userFiles: new SharedUserFiles() }),
    },
  );
  // Done last: the browser takes a while for it, in which the host answers.
  if (given !== null) keepKey(given);
  return connected;
}

/**
 * The socket of the first connection, if it is still open. It repeats the messages that have arrived as soon as
 * somebody listens.
 */
function takeFirstSocket(): WebSocket | null {
  const { firstConnection: first } = window;
  window.firstConnection = undefined;
  if (!first || first.socket.readyState > WebSocket.OPEN) return null;
  const { socket, heard } = first;
  socket.onmessage = null;
  queueMicrotask(() => {
    for (const data of heard) socket.dispatchEvent(new MessageEvent('message', { data }));
  });
  return socket;
}

function openSocket(address: string): WebSocket {
  const socket = new WebSocket(address);
  socket.binaryType = 'arraybuffer';
  return socket;
}

/** Moves the key from the address, where nobody needs to see or copy it, into the storage of this address. */
function keepKey(given: string): void {
  localStorage.setItem('key', given);
  const address = new URL(location.href);
  address.searchParams.delete('key');
  history.replaceState(history.state, '', address);
}
