import type { IncomingHttpHeaders } from 'node:http';
import { type Reach, reachOf } from '../../src/platform/private_hosts.ts';
import { invalid, Refusal } from '../web/refusal.ts';

interface ShareAddress {
  readonly address: string;
  readonly reach: Reach;
}

export interface AddressOptions {
  /** By which everybody reaches the service, without a slash at its end. Else it is the address that was asked. */
  readonly publicUrl: string | undefined;
  readonly isSecure: boolean;
}

/** Of one of the pages, such as "/share?token=...". */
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
