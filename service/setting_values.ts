import { reachOf } from '../src/platform/private_hosts.ts';

export type Environment = Readonly<Record<string, string | undefined>>;

/** Reads an address, and gives it without a slash at its end. */
export function readAddress(env: Environment, name: string): string | undefined {
  const address = env[name];
  if (!address) return undefined;
  if (!/^https?:/.test(address) || !URL.canParse(address)) throw wrong(name);
  return address.replace(/\/+$/, '');
}

/** Reads the address of a server that hears what people say. That, and its key, cross no network in plain text. */
export function readTrustedAddress(env: Environment, name: string): string | undefined {
  const address = readAddress(env, name);
  if (address === undefined) return undefined;
  const { protocol, hostname } = new URL(address);
  if (protocol === 'http:' && reachOf(hostname) !== 'this_computer') throw wrong(name);
  return address;
}

export function wrong(settings: string): Error {
  return new Error(`设置不正确 (wrong setting): ${settings}`);
}
