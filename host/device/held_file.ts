import { statSync } from 'node:fs';
import { basename } from 'node:path';
import { type DatabaseRepair, SqlError } from '../../src/platform/sqlite.ts';

/** What whoever keeps a file of the user's data is given. */
export interface FileNeeds {
  /** Stands for the right to write into the folder. */
  readonly folder?: HeldFile | undefined;
  /** Hears of a damaged file. */
  repaired?(repair: DatabaseRepair): void;
}

/** A file that the app has open. Once it is deleted or replaced, it still takes what is written, and nobody finds it. */
export class HeldFile {
  private readonly identity: string | null;
  private isLost = false;

  constructor(private readonly path: string) {
    this.identity = identityOf(path);
  }

  /** Fails when another file, or none, is at the path by now. */
  check(): void {
    if (!this.isLost && identityOf(this.path) === this.identity) return;
    if (!this.isLost) {
      console.error(
        `${this.path} 已被移走或替换，请重新启动，在那之前不再保存。 (It was moved or replaced; nothing is saved until the next start.)`,
      );
    }
    // For good: somebody else may have worked on the data meanwhile.
    this.isLost = true;
    throw new SqlError('missing', `${basename(this.path)} was moved or replaced`);
  }
}

function identityOf(path: string): string | null {
  const found = statSync(path, { bigint: true, throwIfNoEntry: false });
  return found ? `${found.dev}:${found.ino}` : null;
}
