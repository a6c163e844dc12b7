import { type IncomingMessage, request } from 'node:http';
import { buffer } from 'node:stream/consumers';
import type { Opened } from '../../device/launches/host_launches.ts';
import { decodeMessage, encodeMessage } from '../../src/platform/remote/message_codec.ts';

/** What a running app says to a further start. 204: its window shows what was handed over. */
const answers: Readonly<Record<number, 'needsWindow' | 'shown'>> = { 200: 'needsWindow', 204: 'shown' };

/**
 * Hands over what the user has opened with this start. Null when nobody answers at the address. Without anything to
 * hand over it asks for the page: an app whose last window was just closed then waits for the next one.
 */
export function reachApp(
  address: string,
  opened: readonly Opened[],
): Promise<'needsWindow' | 'shown' | null> {
  const { host, port, search } = new URL(address);
  const method = opened.length > 0 ? 'POST' : 'GET';
  // Not every system knows the name of the host.
  const place = { host: '127.0.0.1', port, path: `/${search}`, headers: { host }, timeout: 5_000 };
  return new Promise(resolve => {
    const asked = request({ ...place, method }, response => {
      response.resume();
      resolve(answers[response.statusCode ?? 0] ?? null);
    });
    asked.on('timeout', () => asked.destroy());
    asked.on('error', () => resolve(null));
    asked.end(opened.length > 0 ? encodeMessage(opened) : undefined);
  });
}

export async function readHandedOver(message: IncomingMessage): Promise<readonly Opened[]> {
  const sent: unknown = decodeMessage(new Uint8Array(await buffer(message)).buffer);
  return Array.isArray(sent) ? sent.filter(isOpened) : [];
}

function isOpened(value: unknown): value is Opened {
  if (typeof value !== 'object' || value === null) return typeof value === 'string';
  return (
    'path' in value && typeof value.path === 'string' && 'bytes' in value && value.bytes instanceof Uint8Array
  );
}
