import { sha256 } from '../text/sha256.ts';

/** An id for an entry of a file, made from its text: reading the file again gives the same one. */
export async function lastingId(text: string): Promise<string> {
  const digits = (await sha256(text)).slice(0, 32);
  return digits.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}

/** Ids for the entries of a file. Entries with the same text get different ones. */
export function lastingIds(texts: readonly string[]): Promise<readonly string[]> {
  const seen = new Map<string, number>();
  return Promise.all(
    texts.map(text => {
      const place = seen.get(text) ?? 0;
      seen.set(text, place + 1);
      return lastingId(`${place} ${text}`);
    }),
  );
}
