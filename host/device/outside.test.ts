/*
 * Checks `isNearby` against a made-up set of network interfaces, so that the result does not
 * depend on the machine that runs the test.
 */
import os, { type NetworkInterfaceInfo } from 'node:os';
import { expect, test, vi } from 'vitest';
import { isNearby } from './outside.ts';

test('what lies on the internet is told from what lies nearby', () => {
  const own = [
    { address: '198.18.0.1', family: 'IPv4', cidr: '198.18.0.1/16' },
    { address: '2408:1::1', family: 'IPv6', cidr: '2408:1::1/64' },
  ] as NetworkInterfaceInfo[];
  vi.spyOn(os, 'networkInterfaces').mockReturnValue({ own });
  const outside = ['8.8.8.8', '172.32.0.1', '198.18.0.2', '2408:2::1', '::ffff:8.8.8.8', '64:ff9b::8.8.8.8'];
  const nearby = [
    ...[
      '127.0.0.2',
      '0.0.0.0',
      '10.1.1.1',
      '172.31.0.1',
      '192.168.1.1',
      '169.254.169.254',
      '100.100.100.200',
    ],
    ...[
      '255.255.255.255',
      '::',
      '::1',
      'fe80::1',
      'fd00::1',
      'ff02::1',
      '::ffff:10.1.1.1',
      '64:ff9b::10.1.1.1',
    ],
    ...['198.18.0.1', '2408:1::2'],
  ];
  // The filter keeps the order, so one comparison covers both lists.
  expect([...outside, ...nearby].filter(isNearby)).toEqual(nearby);
});
