/*
 * Turns a stream of drawn pixels into the bytes of a PNG. `encodePng` writes the size into a
 * header, lets `plainRows` feed the pixels block by block to `deflated`, and wraps each part with
 * `chunk`, which seals it with `crc32`. The pixels stay a stream until they are compressed, but
 * the compressed data is held whole.
 */
import { type DrawnPicture, deflated } from './drawn_picture.ts';

const signature = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a];
const bytesOfPixel = 4;

export async function encodePng(picture: DrawnPicture): Promise<Uint8Array> {
  const header = new Uint8Array(13);
  const view = new DataView(header.buffer);
  view.setUint32(0, picture.width);
  view.setUint32(4, picture.height);
  // Eight bits for each channel, then colour with alpha, which makes the four bytes of a pixel.
  // The last three bytes stay zero: the usual compression and filters, no interlacing.
  header.set([8, 6], 8);
  const chunks = [
    Uint8Array.from(signature),
    chunk('IHDR', header),
    chunk('IDAT', await deflated(plainRows(picture))),
    chunk('IEND', new Uint8Array()),
  ];
  return new Uint8Array(await new Blob(chunks).arrayBuffer());
}

/**
 * The rows of the file. A zero before each row says that its pixels stand as they are. Gradients repeat their grain,
 * which other forms would hide.
 */
async function* plainRows({ width, rows }: DrawnPicture) {
  const length = width * bytesOfPixel;
  for await (const pixels of rows) {
    // A block must hold whole rows. At a width of 2, a block of 24 bytes has 3 rows and grows to
    // 27.
    const count = pixels.length / length;
    const bytes = new Uint8Array(pixels.length + count);
    for (let row = 0; row < count; row++) {
      bytes.set(pixels.subarray(row * length, (row + 1) * length), row * (length + 1) + 1);
    }
    yield bytes;
  }
}

function chunk(type: string, data: Uint8Array): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(data.length + 12);
  const view = new DataView(bytes.buffer);
  view.setUint32(0, data.length);
  bytes.set(new TextEncoder().encode(type), 4);
  bytes.set(data, 8);
  // The checksum covers the type and the data, but not the length before them.
  view.setUint32(data.length + 8, crc32(bytes.subarray(4, data.length + 8)));
  return bytes;
}

const crcOfByte = Uint32Array.from({ length: 256 }, (_, byte) => {
  let crc = byte;
  for (let bit = 0; bit < 8; bit++) crc = crc & 1 ? 0xedb88320 ^ (crc >>> 1) : crc >>> 1;
  return crc;
});

function crc32(bytes: Uint8Array): number {
  let crc = 0xffffffff;
  for (const byte of bytes) crc = (crcOfByte[(crc ^ byte) & 0xff] ?? 0) ^ (crc >>> 8);
  // Without the shift the number could be negative.
  return ~crc >>> 0;
}
