import { useEffect, useRef } from 'react';
import type { PickedFile } from '../../platform/files.ts';
import { blobInTurns } from './blob_in_turns.ts';

/** Pixels to which a picture is reduced: twice as wide as any of them is shown. */
const widest = 440;

interface PictureThumbnailProps {
  readonly picture: PickedFile;
}

/**
 * A small view of a picture. A photo takes long to decode and much room: that is done beside the page, and only what is
 * to be seen is kept.
 */
export function PictureThumbnail({ picture: { name, type, bytes } }: PictureThumbnailProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  useEffect(() => {
    // A picture that cannot be read shows nothing.
    void blobInTurns(bytes, type)
      .then(reducedPicture)
      .catch(() => null)
      .then(small => {
        if (!small || !canvas.current) return;
        const { width, height } = small;
        Object.assign(canvas.current, { width, height });
        canvas.current.getContext('bitmaprenderer')?.transferFromImageBitmap(small);
      });
  }, [type, bytes]);
  return <canvas ref={canvas} width={0} height={0} role="img" aria-label={name} />;
}

/**
 * Reduces a picture. Better quality would hold up the page. Narrower pictures grow: to find out their width first takes
 * as long as the rest.
 */
function reducedPicture(file: Blob): Promise<ImageBitmap> {
  return createImageBitmap(file, { resizeWidth: widest, resizeQuality: 'low' });
}
