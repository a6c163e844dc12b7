import { lookup } from 'node:dns';
import { BlockList, isIP, type LookupFunction } from 'node:net';
import os from 'node:os';
import { HttpError } from '../../src/platform/http.ts';

/**
 * Addresses that lead to another place on each machine and in each network: this machine, the router, what a cloud tells
 * its machines. 198.18.0.0/15 is not among them: where a proxy carries all traffic, it gives each name one of these.
 */
const nearby = new BlockList();
for (const [address, length] of [
  ['0.0.0.0', 8],
  ['10.0.0.0', 8],
  ['100.64.0.0', 10],
  ['127.0.0.0', 8],
  ['169.254.0.0', 16],
  ['172.16.0.0', 12],
  ['192.0.0.0', 24],
  ['192.168.0.0', 16],
  ['224.0.0.0', 3],
] as const) {
  nearby.addSubnet(address, length, 'ipv4');
  // The same as networks without IPv4 write it.
  nearby.addSubnet(`64:ff9b::${address}`, 96 + length, 'ipv6');
}
for (const [address, length] of [
  ['::', 96],
  ['64:ff9b:1::', 48],
  ['2001::', 32],
  ['2002::', 16],
  ['fc00::', 6],
] as const) {
  nearby.addSubnet(address, length, 'ipv6');
}

/** Gives only addresses on the internet; the connection is made to one of just these. */
export const lookupOutside: LookupFunction = (name, options, callback) => {
  lookup(name, { ...options, all: true }, (error, found) => {
    const outside = found?.filter(({ address }) => !isNearby(address)) ?? [];
    callback(error ?? (outside.length > 0 ? null : leadsInside()), outside);
  });
};

/** Refuses a host that is an address inside: it is no name, and so is never looked up. */
export function checkIsOutside(host: string): void {
  const address = host.replace(/^\[|\]$/g, '');
  if (isIP(address) && isNearby(address)) throw leadsInside();
}

export function isNearby(address: string): boolean {
  const kind = isIP(address) === 6 ? 'ipv6' : 'ipv4';
  return nearby.check(address, kind) || ownNetworks().check(address, kind);
}

/** Addresses of this machine, which may lead to it from anywhere, and with IPv6 those of its neighbours, too. */
function ownNetworks(): BlockList {
  const networks = new BlockList();
  for (const own of Object.values(os.networkInterfaces()).flat()) {
    if (own?.family === 'IPv4') networks.addAddress(own.address, 'ipv4');
    if (own?.family === 'IPv6')
      networks.addSubnet(own.address, Number(own.cidr?.split('/')[1] ?? 128), 'ipv6');
  }
  return networks;
}

function leadsInside(): HttpError {
  return new HttpError('address', 'The address leads into the network of the user');
}
