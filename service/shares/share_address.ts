import type { IncomingHttpHeaders } from 'node:http';
import { type Reach, reachOf } from '../../src/platform/private_hosts.ts';
import { invalid, Refusal } from '../web/refusal.ts';

interface ShareAddress {
  readonly address: string;
  readonly reach: Reach;
}

export interface AddressOptions {
  /**
   * The address by which everybody reaches the service, without a slash at its end. Undefined: the address that was
   * asked counts.
   */
  readonly publicUrl: string | undefined;
  readonly isSecure: boolean;
}

/** Gives the address of a page such as "/share?token=...". */
export function addressOf(
  page: string,
  { host }: IncomingHttpHeaders,
  { publicUrl, isSecure }: AddressOptions,
): ShareAddress {
  const asked = `${isSecure ? 'https' : 'http'}://${host}`;
  const base = publicUrl ?? (URL.canParse(asked) ? new URL(asked).origin : '');
  if (!base) throw new Refusal(invalid);
  return { address: base + page, reach: reachOf(new URL(base).hostname) };
}
