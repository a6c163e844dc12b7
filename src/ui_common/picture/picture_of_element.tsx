import { nextTurn } from '../../base/async/in_turns.ts';
import type { DrawnPicture } from './drawn_picture.ts';
import { encodePng } from './encode_png.ts';

/** How many rows are drawn at once: so few that the window answers in between. */
const rowsAtOnce = 64;

/**
 * Draws what an element shows, as a PNG. Of the page's styles only the typeface reaches the picture: the element holds
 * a `<style>` with all others, and its pictures hold their data.
 */
export function pictureOfElement(element: HTMLElement, scale: number): Promise<Uint8Array> {
  return encodePng(pixelsOfElement(element, scale));
}

/** Draws an element for other files than a PNG. */
export function pixelsOfElement(element: HTMLElement, scale: number): DrawnPicture {
  const width = Math.round(element.offsetWidth * scale);
  const height = Math.round(element.offsetHeight * scale);
  return { width, height, rows: drawRows(drawingOf(element), { width, height }, scale) };
}

async function* drawRows(drawing: string, size: Omit<DrawnPicture, 'rows'>, scale: number) {
  // Waits until the page shows what the press has changed.
  await nextTurn();
  const image = new Image();
  image.src = `data:image/svg+xml,${encodeURIComponent(drawing)}`;
  await image.decode();

  const { width, height } = size;
  const canvas = new OffscreenCanvas(width, rowsAtOnce);
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('No canvas');
  for (let top = 0; top < height; top += rowsAtOnce) {
    await nextTurn();
    const rows = Math.min(rowsAtOnce, height - top);
    context.resetTransform();
    context.clearRect(0, 0, width, rowsAtOnce);
    context.setTransform(scale, 0, 0, scale, 0, -top);
    context.drawImage(image, 0, 0);
    yield new Uint8Array(context.getImageData(0, 0, width, rows).data.buffer);
  }
}

function drawingOf(element: HTMLElement): string {
  const size = `width="${element.offsetWidth}" height="${element.offsetHeight}"`;
  const typeface = getComputedStyle(element).fontFamily.replaceAll('"', "'");
  const content = new XMLSerializer()
    .serializeToString(element)
    // Pasted text may hold characters that cannot stand in a drawing, and that show nothing.
    .replace(/[^\t\n\r\u0020-\uD7FF\uE000-\uFFFD\u{10000}-\u{10FFFF}]/gu, '');
  return `<svg xmlns="http://www.w3.org/2000/svg" ${size} lang="${document.documentElement.lang}" style="font-family: ${typeface}"><foreignObject ${size}>${content}</foreignObject></svg>`;
}
