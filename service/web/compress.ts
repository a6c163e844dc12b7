import type { IncomingMessage } from 'node:http';
import { promisify } from 'node:util';
import { gzip } from 'node:zlib';

const gzipped = promisify(gzip);
/** What is shorter fits into one packet anyway. */
const fewBytes = 1_000;
/** All other types are compressed already. */
const types = /^(text\/|application\/(json|manifest\+json|wasm)|image\/svg|audio\/wav)/;
/** Of the app's files, which every visitor asks for. */
const files = new WeakMap<Uint8Array, Promise<Uint8Array>>();

/** The same for whoever can read it compressed; else null. */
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
