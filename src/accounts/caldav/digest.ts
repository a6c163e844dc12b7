import { hexOf, sha256 } from '../../base/text/sha256.ts';
import type { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { md5 } from './md5.ts';

export type Credentials = Pick<CalendarAccount, 'username' | 'password'>;

/** What a server wants to have answered instead of the password itself. */
export interface DigestChallenge {
  readonly realm: string;
  readonly nonce: string;
  readonly opaque: string | undefined;
  readonly algorithm: string;
  /** Whether answers have to be counted. Servers of long ago do not know that. */
  readonly isCounted: boolean;
  /** How often the challenge was answered. */
  answers: number;
}

const hashes: Readonly<Record<string, (text: string) => string | Promise<string>>> = {
  MD5: md5,
  'SHA-256': sha256,
};

/** Reads the challenge of a server. Null where that knows no way in by Digest. */
export function readDigestChallenge(headers: readonly string[] = []): DigestChallenge | null {
  // One header may hold several challenges.
  const challenges = headers.flatMap(header => header.split(/,\s*(?=[\w-]+\s+[\w-]+\s*=)/));
  for (const challenge of challenges) {
    const [, rest = ''] = /^\s*Digest\s+(.*)$/is.exec(challenge) ?? [];
    const values = new Map(
      [...rest.matchAll(/([\w-]+)\s*=\s*(?:"((?:[^"\\]|\\.)*)"|([^\s,]+))/g)].map(
        ([, name = '', quoted, bare = '']) => [name.toLowerCase(), quoted?.replace(/\\(.)/g, '$1') ?? bare],
      ),
    );
    const nonce = values.get('nonce');
    const algorithm = values.get('algorithm') ?? 'MD5';
    if (nonce === undefined || !hashes[hashName(algorithm)]) continue;
    const isCounted = (values.get('qop') ?? '').split(/\s*,\s*/).includes('auth');
    return {
      realm: values.get('realm') ?? '',
      nonce,
      opaque: values.get('opaque'),
      algorithm,
      isCounted,
      answers: 0,
    };
  }
  return null;
}

/** The header "Authorization" of a request (RFC 7616). */
export async function digestAuthorization(
  challenge: DigestChallenge,
  { method, uri }: { readonly method: string; readonly uri: string },
  { username, password }: Credentials,
): Promise<string> {
  const { realm, nonce, opaque, algorithm, isCounted } = challenge;
  const hash = async (...parts: readonly string[]) => (hashes[hashName(algorithm)] ?? md5)(parts.join(':'));
  const count = (++challenge.answers).toString(16).padStart(8, '0');
  const ownNonce = hexOf(crypto.getRandomValues(new Uint8Array(16)));

  const user = await hash(username, realm, password);
  const secret = /-sess$/i.test(algorithm) ? await hash(user, nonce, ownNonce) : user;
  const request = await hash(method, uri);
  const response = await hash(secret, nonce, ...(isCounted ? [count, ownNonce, 'auth'] : []), request);
  const fields = [
    // biome-ignore lint/suspicious/noControlCharactersInRegex: all of ASCII.
    /^[\x00-\x7f]*$/.test(username)
      ? `username=${quoted(username)}`
      : `username*=UTF-8''${encodeURIComponent(username)}`,
    `realm=${quoted(realm)}`,
    `nonce=${quoted(nonce)}`,
    `uri=${quoted(uri)}`,
    `algorithm=${algorithm}`,
    `response="${response}"`,
    ...(isCounted ? ['qop=auth', `nc=${count}`] : []),
    `cnonce="${ownNonce}"`,
    ...(opaque === undefined ? [] : [`opaque=${quoted(opaque)}`]),
  ];
  return `Digest ${fields.join(', ')}`;
}

function hashName(algorithm: string): string {
  return algorithm.toUpperCase().replace(/-SESS$/, '');
}

function quoted(text: string): string {
  return `"${text.replace(/["\\]/g, '\\$&')}"`;
}
