import { WebSocket } from 'ws';
import type { HostAddress } from '../../src/platform/remote/host_connection.ts';

interface TestAddress extends HostAddress {
  createSocket(): WebSocket;
}

/** The way to a host for a window that has no browser, by the address that opens the app. */
export function hostAddressOf(address: string): TestAddress {
  const { host, port, searchParams } = new URL(address);
  const [key, countersign = ''] = (searchParams.get('key') ?? '').split('.');
  return {
    countersign,
    createSocket: () => openSocket(port, `/?key=${key}`, { host, origin: `http://${host}` }),
  };
}

export function openSocket(port: string, path: string, headers: Readonly<Record<string, string>>): WebSocket {
  const socket = new WebSocket(`ws://127.0.0.1:${port}${path}`, { headers });
  socket.binaryType = 'arraybuffer';
  // Whoever waits for the socket hears of its end.
  socket.on('error', () => {});
  return socket;
}
