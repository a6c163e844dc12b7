import { PngWriter } from './png_writer.ts';

const rowsAtOnce = 1024;

/**
 * What an element shows, as a PNG. Of the page's styles only the typeface reaches it there: the element holds a
 * `<style>` with all others, and its pictures hold their data.
 */
export async function pictureOfElement(element: HTMLElement, scale: number): Promise<Uint8Array> {
  const width = Math.round(element.offsetWidth * scale);
  const height = Math.round(element.offsetHeight * scale);
  const drawing = new Image();
  drawing.src = `data:image/svg+xml,${encodeURIComponent(drawingOf(element))}`;
  await drawing.decode();

  const canvas = new OffscreenCanvas(width, rowsAtOnce);
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('No canvas');
  const png = new PngWriter(width, height);
  for (let top = 0; top < height; top += rowsAtOnce) {
    const rows = Math.min(rowsAtOnce, height - top);
    context.resetTransform();
    context.clearRect(0, 0, width, rowsAtOnce);
    context.setTransform(scale, 0, 0, scale, 0, -top);
    context.drawImage(drawing, 0, 0);
    await png.addRows(new Uint8Array(context.getImageData(0, 0, width, rows).data.buffer));
  }
  return png.finish();
}

function drawingOf(element: HTMLElement): string {
  const size = `width="${element.offsetWidth}" height="${element.offsetHeight}"`;
  const typeface = getComputedStyle(element).fontFamily.replaceAll('"', "'");
  const content = new XMLSerializer()
    .serializeToString(element)
    // Pasted text may hold what cannot stand in a drawing, and shows nothing.
    .replace(/[^\t\n\r\u0020-\uD7FF\uE000-\uFFFD\u{10000}-\u{10FFFF}]/gu, '');
  return `<svg xmlns="http://www.w3.org/2000/svg" ${size} lang="${document.documentElement.lang}" style="font-family: ${typeface}"><foreignObject ${size}>${content}</foreignObject></svg>`;
}
