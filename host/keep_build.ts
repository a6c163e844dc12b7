import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/**
 * Keeps a build as long as this process runs, which reads from it and may run for weeks: a newer one would remove it.
 */
export function keepBuild(folder: string): void {
  // `scripts/build.mjs` knows the mark by this name.
  const mark = join(folder, `used_by.${process.pid}`);
  try {
    writeFileSync(mark, '');
    process.once('exit', () => rmSync(mark, { force: true }));
  } catch {
    // Somebody else's folder is nothing to keep.
  }
}
