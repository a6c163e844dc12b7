import type { IncomingMessage } from 'node:http';

/** So many groups of an IPv6 address name a connection. All networks that begin with them may belong to it. */
const ownGroups = 3;

/**
 * Stands for whoever asks. For IPv6 it is the same for all that one connection may have: countless addresses, in
 * thousands of networks.
 */
export function originOf(request: IncomingMessage, isBehindProxy: boolean): string {
  // The last one was written by the proxy, all others by anybody.
  const forwarded = isBehindProxy ? request.headersDistinct['x-forwarded-for']?.at(-1) : undefined;
  const address = forwarded?.split(',').at(-1)?.trim() || request.socket.remoteAddress || '';
  const plain = address.replace(/^::ffff:(?=\d+\.)/, '');
  if (!plain.includes(':')) return plain;
  const [start = ''] = plain.split('::');
  const groups = [...start.split(':'), ...Array(ownGroups).fill('0')].slice(0, ownGroups);
  return groups.map(group => Number.parseInt(group || '0', 16).toString(16)).join(':');
}
