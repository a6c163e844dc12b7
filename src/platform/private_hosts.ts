/**
 * Whether a host, as the URL class writes it, is this machine or an address in a private network. A name never counts
 * as one: a stranger's network could make it lead anywhere.
 */
export function isLocalOrPrivateHost(host: string): boolean {
  return /^(localhost|(127|10|192\.168|172\.(1[6-9]|2\d|3[01]))\.[\d.]+)$/.test(host);
}

/** Who can open an address. */
export type Reach = 'this_computer' | 'this_network' | 'everybody';

/** Who can open an address with this host, as the URL class writes it. */
export function reachOf(host: string): Reach {
  if (/^(localhost|127\.[\d.]+|\[::1\])$/.test(host)) return 'this_computer';
  const isNearby = isLocalOrPrivateHost(host) || !host.includes('.') || /\.(local|lan)$/.test(host);
  return isNearby ? 'this_network' : 'everybody';
}
