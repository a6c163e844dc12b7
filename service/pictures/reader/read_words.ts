import { mendText } from '../mend_text.ts';
import type { PictureWord } from '../picture_reader.ts';
import { cutLine } from './cut_line.ts';
import { findEdges } from './find_edges.ts';
import { LibraryPicture, type loadLibraries } from './libraries.ts';
import type { Pixels } from './pixels.ts';
import { splitAtLines } from './split_at_lines.ts';

type Libraries = Awaited<ReturnType<typeof loadLibraries>>;

/** Larger pictures are made as small as this. In smaller ones, the times in a timetable are lost. */
const longestSide = 2_200;
/** A small file may unpack to any size. Pictures from cameras have fewer pixels than this. */
const mostPixels = 60_000_000;
/** The model wants sides of so many pixels, or several times as many. */
const step = 32;

export async function readWords(libraries: Libraries, bytes: Uint8Array): Promise<readonly PictureWord[]> {
  const picture = await unpack(libraries.sharp, bytes);
  const found = await libraries.detection.run(picture);
  const texts = found.flatMap(({ box }) => splitAtLines(picture, box));
  const edges = findEdges(picture, texts);
  const words: PictureWord[] = [];
  for (const [index, corners] of texts.entries()) {
    const image = new LibraryPicture(cutLine(picture, corners));
    const [line] = await libraries.recognition.run([{ image, box: corners }]);
    const around = edges[index];
    if (line && around) words.push({ words: mendText(line.text), corners, edges: around });
  }
  return words;
}

async function unpack(sharp: Libraries['sharp'], bytes: Uint8Array): Promise<Pixels> {
  const most = { width: longestSide, height: longestSide };
  const { data, info } = await sharp(bytes, { limitInputPixels: mostPixels })
    .rotate()
    .resize({ ...most, fit: 'inside', withoutEnlargement: true })
    .flatten({ background: '#fff' })
    .toColourspace('srgb')
    .ensureAlpha()
    .raw()
    .toBuffer({ resolveWithObject: true });
  const { width, height } = info;
  const [right, bottom] = [-width, -height].map(size => ((size % step) + step) % step) as [number, number];
  const whole = await sharp(data, { raw: { width, height, channels: 4 } })
    .extend({ right, bottom, extendWith: 'copy' })
    .raw()
    .toBuffer({ resolveWithObject: true });
  return { data: whole.data, ...whole.info };
}
