import { expect, test } from 'vitest';
import { isLocalOrPrivateHost } from './private_hosts.ts';

test.each([
  ['localhost', true],
  ['127.0.0.1', true],
  ['10.0.0.8', true],
  ['192.168.1.20', true],
  ['172.31.9.9', true],
  ['172.15.0.1', false],
  ['8.8.8.8', false],
  ['10.0.example.com', false],
  ['192.168.1.20.example.com', false],
  ['caldav.icloud.com', false],
])('%s', (host, isPrivate) => {
  expect(isLocalOrPrivateHost(host)).toBe(isPrivate);
});
