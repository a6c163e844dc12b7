import { readFile } from 'node:fs/promises';

/** Sizes of the icon for usual panels, so that none has to make it smaller, which would blur it. */
export const traySizes = [16, 22, 24, 32, 48, 64];

/** Width, height and its pixels, as trays take them. */
export type Pixmap = readonly [width: number, height: number, argb: Buffer];

/** Reads the file that `scripts/tray_icon.ts` has written: one size after the other. */
export async function readPixmaps(path: string): Promise<readonly Pixmap[]> {
  const bytes = await readFile(path);
  let end = 0;
  return traySizes.map(size => {
    const start = end;
    end += size * size * 4;
    return [size, size, bytes.subarray(start, end)];
  });
}
