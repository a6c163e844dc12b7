import { PicturePackages } from '../../host/assistant/picture_packages.ts';
import { PictureQueue } from './picture_queue.ts';
import type { PictureReader } from './picture_reader.ts';
import { ReadingChild } from './reading_process.ts';

/**
 * A reader of pictures, which is ready once the packages that it needs are installed. It installs them by itself. Null
 * where nobody wants it. `script` is the built script that reads.
 */
export function installedPictures(root: string, script: string): PictureReader | null {
  const packages = new PicturePackages(root);
  if (!packages.areWanted) return null;
  void packages.install();
  return new PictureQueue({
    isReady: () => packages.areInstalled,
    start: () => new ReadingChild(script, packages.folder),
  });
}
