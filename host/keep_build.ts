import { utimesSync } from 'node:fs';

/** Builds that nobody has used for a day are removed, and what runs from this one may do so for weeks. */
export function keepBuild(folder: string): void {
  const keep = () => {
    const now = Date.now() / 1000;
    try {
      utimesSync(folder, now, now);
    } catch {
      // Somebody else's folder is nothing to keep.
    }
  };
  keep();
  setInterval(keep, 3_600_000).unref();
}
