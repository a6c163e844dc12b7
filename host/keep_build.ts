import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** What runs from a build reads it for as long as it runs, which may be weeks: until then a newer one leaves it there. */
export function keepBuild(folder: string): void {
  // `scripts/build.mjs` knows it by this name.
  const mark = join(folder, `used_by.${process.pid}`);
  try {
    writeFileSync(mark, '');
    process.once('exit', () => rmSync(mark, { force: true }));
  } catch {
    // Somebody else's folder is nothing to keep.
  }
}
