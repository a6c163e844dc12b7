import { encodeBase64 } from '../../base/text/base64.ts';
import { FormatError } from '../../base/text/format_error.ts';
import { readPictureSize } from './picture_size.ts';

const mostBytes = 31_457_280;
const longestSide = 4096;
const reducedSide = 3200;
const uploadLimit = 4_194_304;

/** Asks for the places of lines, so that they can be put in order. */
const withPlaces =
  '&detect_direction=true&vertexes_location=true&probability=false&paragraph=false&recognize_granularity=big&language_type=CHN_ENG';

/** What draws a picture, as far as it is needed here. */
export interface PictureCanvas {
  convertToBlob(options: { readonly type: string; readonly quality: number }): Promise<Blob>;
}

/**
 * The body of a request for the words in a picture and their places. Takes its time: on a page, `imageFormInBackground` does
 * it elsewhere.
 */
export async function imageForm(bytes: Uint8Array): Promise<Uint8Array<ArrayBuffer>> {
  return new TextEncoder().encode(`image=${await imageField(bytes)}${withPlaces}`);
}

/** The same body for a request that takes nothing but the picture. Its bytes are not copied. */
export function withoutPlaces(form: Uint8Array): Uint8Array {
  return form.subarray(0, -withPlaces.length);
}

/** The picture as it stands in such a body. One that whoever reads it would refuse becomes a JPEG. */
export async function imageField(bytes: Uint8Array, draw = drawPicture): Promise<string> {
  if (bytes.length > mostBytes) throw new FormatError('图片过大，请裁剪后重试。');
  const size = readPictureSize(bytes);
  if (size && Math.max(size.width, size.height) <= longestSide) {
    const field = fieldOf(bytes);
    if (fitsOcrUploadLimit(field)) return field;
  }
  return encodeImageForOcr(await draw(bytes));
}

async function encodeImageForOcr(picture: PictureCanvas): Promise<string> {
  for (const quality of [0.88, 0.74]) {
    const jpeg = await picture.convertToBlob({ type: 'image/jpeg', quality });
    const field = fieldOf(new Uint8Array(await jpeg.arrayBuffer()));
    if (fitsOcrUploadLimit(field)) return field;
  }
  throw new FormatError('图片过大，请裁剪到课表区域后重试，保留星期和节次表头。');
}

function fitsOcrUploadLimit(field: string): boolean {
  return field.length <= uploadLimit;
}

function fieldOf(bytes: Uint8Array): string {
  return encodeURIComponent(encodeBase64(bytes));
}

async function drawPicture(bytes: Uint8Array): Promise<PictureCanvas> {
  const picture = await createImageBitmap(new Blob([new Uint8Array(bytes)])).catch(() => null);
  if (!picture) throw new FormatError('图片无法读取，请重新选择。');
  const scale = Math.min(1, reducedSide / Math.max(picture.width, picture.height));
  const width = Math.max(1, Math.round(picture.width * scale));
  const height = Math.max(1, Math.round(picture.height * scale));
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d');
  if (!context) throw new FormatError('图片无法读取，请重新选择。');
  // Transparent places would become black.
  context.fillStyle = '#fff';
  context.fillRect(0, 0, width, height);
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, width, height);
  picture.close();
  return canvas;
}
