import { sha256 } from '../text/sha256.ts';

/** The id of what a row of a file says: the same each time that the file is read. */
export async function lastingId(text: string): Promise<string> {
  const digits = (await sha256(text)).slice(0, 32);
  return digits.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}

/** Of the rows of a file: equal ones get different ids. */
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
