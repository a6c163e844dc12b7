import type { IncomingMessage } from 'node:http';
import { promisify } from 'node:util';
import { gzip } from 'node:zlib';

const gzipped = promisify(gzip);
/** What is shorter fits into one packet anyway. */
const fewBytes = 1_000;
/** Types that are worth it. All others are compressed already. */
const types = /^(text\/|application\/(json|manifest\+json|wasm)|image\/svg|audio\/wav)/;
/** The app's files once they are compressed: every visitor asks for them. */
const files = new WeakMap<Uint8Array, Promise<Uint8Array>>();

/** Compresses what is sent to whoever can read that; else null. */
export async function compress(
  { headers }: IncomingMessage,
  type: string,
  content: string | Uint8Array,
): Promise<Uint8Array | null> {
  const isWorthIt = content.length > fewBytes && types.test(type);
  if (!isWorthIt || !/\bgzip\b/.test(String(headers['accept-encoding']))) return null;
  if (typeof content === 'string') return gzipped(content);
  const compressed = files.get(content) ?? gzipped(content);
  files.set(content, compressed);
  return compressed;
}
