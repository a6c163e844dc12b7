import { Zip, ZipDeflate } from 'fflate';
import { nextTurn } from '../async/in_turns.ts';

const charactersPerTurn = 32 * 1024;

/** Writes a ZIP file with these texts by their names, each given in pieces. The window can draw in between. */
export async function writeZip(
  texts: Iterable<readonly [name: string, pieces: Iterable<string>]>,
): Promise<Uint8Array> {
  const encoder = new TextEncoder();
  const written: Uint8Array<ArrayBuffer>[] = [];
  const zip = new Zip((error, bytes) => {
    if (error) throw error;
    written.push(bytes);
  });
  for (const [name, pieces] of texts) {
    await nextTurn();
    const member = new ZipDeflate(name);
    zip.add(member);
    let waiting = '';
    for (const piece of pieces) {
      waiting += piece;
      if (waiting.length < charactersPerTurn) continue;
      member.push(encoder.encode(waiting));
      waiting = '';
      await nextTurn();
    }
    member.push(encoder.encode(waiting), true);
  }
  zip.end();
  return new Uint8Array(await new Blob(written).arrayBuffer());
}
