import type { IncomingMessage } from 'node:http';
import { expect, test } from 'vitest';
import { originOf } from './origin.ts';

test.each([
  ['192.0.2.7', undefined, true, '192.0.2.7'],
  ['::ffff:192.0.2.7', undefined, false, '192.0.2.7'],
  // A provider gives whole networks to one customer.
  ['2001:db8:1:2:3:4:5:6', undefined, false, '2001:db8:1'],
  ['2001:db8:1:ff02::7', undefined, false, '2001:db8:1'],
  ['2001:db8::7', undefined, false, '2001:db8:0'],
  ['2001:0db8:0000:0002::7', undefined, false, '2001:db8:0'],
  // Only the proxy is believed, and only what it added itself.
  ['127.0.0.1', ['198.51.100.1', '198.51.100.2, 192.0.2.7'], true, '192.0.2.7'],
  ['192.0.2.7', ['198.51.100.1'], false, '192.0.2.7'],
])('%s, forwarded for %s (proxy: %s), is %s', (remoteAddress, forwarded, isBehindProxy, expected) => {
  const headersDistinct = forwarded ? { 'x-forwarded-for': forwarded } : {};
  const request = { socket: { remoteAddress }, headersDistinct } as unknown as IncomingMessage;
  expect(originOf(request, isBehindProxy)).toBe(expected);
});
