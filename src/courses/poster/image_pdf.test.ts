/*
 * Checks the PDF encoder by reading its bytes back: the page size, the place of the picture, the
 * blended colours and the table of object positions. The text is decoded as latin1, which gives
 * one character for each byte, so an index in the text is also an index in the bytes.
 */
import { unzlibSync } from 'fflate';
import { expect, test } from 'vitest';
import { encodeImagePdf } from './image_pdf.ts';

/** A picture whose pixels come in two pieces. */
function pictureOf(width: number, height: number, pixels: readonly number[]) {
  async function* rows() {
    yield Uint8Array.from(pixels.slice(0, 4));
    yield Uint8Array.from(pixels.slice(4));
  }
  return { width, height, rows: rows() };
}

test('a picture lies in the middle of a sheet, on white', async () => {
  // The width decides the scale: (841.89 - 48) / 2 = 396.945. The second pixel has opacity 51, so
  // its red 0 becomes 204 and its green 100 becomes 224.
  const bytes = await encodeImagePdf(pictureOf(2, 1, [10, 20, 30, 255, 0, 100, 255, 51]));
  const text = Buffer.from(bytes).toString('latin1');
  expect(text).toContain('/MediaBox [0 0 841.89 595.28]');
  expect(text).toContain('q\n793.890 0 0 396.945 24.000 99.167 cm\n/Im0 Do\nQ\n');
  const image = text.indexOf('stream\n') + 'stream\n'.length;
  expect([...unzlibSync(bytes.subarray(image))]).toEqual([10, 20, 30, 204, 224, 255]);

  // By these places, programs find what the file holds.
  const [, table] = /startxref\n(\d+)\n%%EOF\n$/.exec(text) ?? [];
  const places = text.slice(Number(table)).match(/^\d{10} 00000 n $/gm) ?? [];
  expect(text.slice(Number(table), Number(table) + 9)).toBe('xref\n0 6\n');
  expect(places.map(place => text.slice(Number.parseInt(place, 10)).slice(0, 7))).toEqual(
    [1, 2, 3, 4, 5].map(number => `${number} 0 obj`),
  );
});

test('a high picture stands upright, and half a one is none', async () => {
  const bytes = await encodeImagePdf(pictureOf(1, 2, [0, 0, 0, 255, 0, 0, 0, 255]));
  expect(Buffer.from(bytes).toString('latin1')).toContain('/MediaBox [0 0 595.28 841.89]');
  // Four values make one pixel, where 2 × 2 pixels need 16.
  await expect(encodeImagePdf(pictureOf(2, 2, [0, 0, 0, 255]))).rejects.toThrow(
    'RGBA 数据长度不正确：应为 16，实际为 4',
  );
});
