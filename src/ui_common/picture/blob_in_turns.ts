import { nextTurn } from '../../base/async/in_turns.ts';

const bytesAtOnce = 2 ** 18;

/** Copies a file in pieces: to copy all of a photo at once would hold up the page. */
export async function blobInTurns(bytes: Uint8Array, type = ''): Promise<Blob> {
  const pieces: Blob[] = [];
  for (let start = 0; start < bytes.length; start += bytesAtOnce) {
    if (start > 0) await nextTurn();
    pieces.push(new Blob([bytes.subarray(start, start + bytesAtOnce) as Uint8Array<ArrayBuffer>]));
  }
  return new Blob(pieces, { type });
}
