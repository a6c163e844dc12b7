import { withTimeLimit } from '../../../base/async/time_limit.ts';
import { sanitizeNoteLinkUrl } from '../../../base/text/urls.ts';
import type { Device } from '../../../platform/device.ts';
import type { Http } from '../../../platform/http.ts';
import { isEndlessDrawing } from './drawing_limit.ts';

export interface FetchedPicture {
  readonly type: string;
  readonly bytes: Uint8Array<ArrayBuffer>;
}

const mostRedirects = 5;
const mostBytes = 20 * 1024 * 1024;
/** Time limit of one picture in milliseconds, however often its address leads elsewhere. */
const longestLoad = 15_000;

/** The network, and a clock for the time limit. */
export type Outside = Pick<Device, 'http' | 'clock'>;

/** Fetches a picture from the net without any trace of who asks. Fails when there is none. */
export async function fetchPicture({ http, clock }: Outside, address: string): Promise<FetchedPicture> {
  const asking = new AbortController();
  try {
    const picture = await withTimeLimit(clock, longestLoad, follow(http, address, asking.signal));
    if (/svg/i.test(picture.type) && isEndlessDrawing(new TextDecoder().decode(picture.bytes))) {
      throw new Error('The picture would take too long to draw');
    }
    return picture;
  } finally {
    // Data that nobody reads would still come, and might never end.
    asking.abort();
  }
}

async function follow(http: Http, address: string, signal: AbortSignal): Promise<FetchedPicture> {
  let url = sanitizeNoteLinkUrl(address);
  for (let redirects = 0; url !== null && redirects <= mostRedirects; redirects++) {
    const { status, headers, body } = await http.send({
      url,
      // The address comes with what was pasted, and must not lead into the user's own network.
      isOnlyOutside: true,
      headers: { accept: 'image/*' },
      signal,
    });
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
