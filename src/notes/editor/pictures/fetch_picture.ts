import { sanitizeNoteLinkUrl } from '../../../base/text/urls.ts';
import { durationOf } from '../../../base/time/duration.ts';
import type { Http } from '../../../platform/http.ts';

export interface FetchedPicture {
  readonly type: string;
  readonly bytes: Uint8Array<ArrayBuffer>;
}

const mostRedirects = 5;
const mostBytes = 20 * 1024 * 1024;
const limit = durationOf({ seconds: 15 });

/** A picture from the net, asked for without any trace of who asks. Fails when there is none. */
export async function fetchPicture(http: Http, address: string): Promise<FetchedPicture> {
  let url = sanitizeNoteLinkUrl(address);
  for (let redirects = 0; url !== null && redirects <= mostRedirects; redirects++) {
    const request = { url, headers: { accept: 'image/*' }, headLimit: limit, bodyLimit: limit };
    const { status, headers, body } = await http.send(request);
    const target = headers.get('location')?.[0];
    if (status < 300 || status >= 400 || target === undefined) {
      const type = headers.get('content-type')?.[0] ?? '';
      if (status !== 200 || !/^image\//i.test(type)) throw new Error(`No picture: ${status} ${type}`);
      return { type, bytes: await readAll(body) };
    }
    url = URL.canParse(target, url) ? sanitizeNoteLinkUrl(new URL(target, url).href) : null;
  }
  throw new Error('No picture at the end of the redirects');
}

async function readAll(body: AsyncIterable<Uint8Array>): Promise<Uint8Array<ArrayBuffer>> {
  const pieces: Uint8Array[] = [];
  let size = 0;
  for await (const piece of body) {
    size += piece.length;
    if (size > mostBytes) throw new Error('The picture is too large');
    pieces.push(piece);
  }
  const bytes = new Uint8Array(size);
  let offset = 0;
  for (const piece of pieces) {
    bytes.set(piece, offset);
    offset += piece.length;
  }
  return bytes;
}
