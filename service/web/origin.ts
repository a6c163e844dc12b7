import type { IncomingMessage } from 'node:http';

/** Stands for whoever asks. Of IPv6 it is the network, as each machine has countless addresses. */
export function originOf(request: IncomingMessage, isBehindProxy: boolean): string {
  // The last one was written by the proxy, all others by anybody.
  const forwarded = isBehindProxy ? request.headersDistinct['x-forwarded-for']?.at(-1) : undefined;
  const address = forwarded?.split(',').at(-1)?.trim() || request.socket.remoteAddress || '';
  const plain = address.replace(/^::ffff:(?=\d+\.)/, '');
  return plain.split('::')[0]?.split(':').slice(0, 4).join(':') ?? '';
}
