/** The service of accounts, as the data folder keeps it. */
export interface ServiceAddress {
  /** Without a slash at its end. */
  readonly address: string;
  /** The SHA-256 of a certificate that nobody else vouches for. Null where the usual authorities do. */
  readonly fingerprint: string | null;
}

const loopback = /^(localhost|127\.[\d.]+|\[::1\])$/;

/** Reads the address of a service. Null for what is no address, or would send passwords in the clear. */
export function readServiceAddress(text: string): ServiceAddress | null {
  if (!URL.canParse(text)) return null;
  const { protocol, hostname, origin, pathname, search, username, hash } = new URL(text);
  const isSafe = protocol === 'https:' || (protocol === 'http:' && loopback.test(hostname));
  const fingerprint = hash.slice(1).replaceAll(':', '').toUpperCase();
  if (!isSafe || search || username || !/^([\dA-F]{64})?$/.test(fingerprint)) return null;
  return { address: origin + pathname.replace(/\/+$/, ''), fingerprint: fingerprint || null };
}
