import { accessSync, type BigIntStats, closeSync, constants, openSync, statSync } from 'node:fs';
import { basename } from 'node:path';
import { type DatabaseRepair, SqlError } from '../../src/platform/sqlite.ts';
import { errorCode } from './disk.ts';
import { readFileNumber } from './sqlite_log.ts';

/** What is given to each keeper of the user's data in files. */
export interface FileNeeds {
  /** A file that stands for the right to write into the folder. */
  readonly folder?: HeldFile | undefined;
  /** Hears of a damaged file. */
  repaired?(repair: DatabaseRepair): void;
}

/** A file that the app has open. Once it is deleted or replaced, it still takes what is written, and nobody finds it. */
export abstract class HeldFile {
  private isGone = false;

  constructor(protected readonly path: string) {}

  /** Whether the file was removed or replaced. That stays so: somebody else may have worked on the data meanwhile. */
  get isLost(): boolean {
    if (this.isGone || this.isInPlace()) return this.isGone;
    console.error(
      `${this.path} 已被移走或替换，请重新启动，在那之前不再保存。 (It was moved or replaced; nothing is saved until the next start.)`,
    );
    this.isGone = true;
    return true;
  }

  /** Fails when another file, or none, is at the path by now. */
  check(): void {
    if (this.isLost) throw new SqlError('missing', `${basename(this.path)} was moved or replaced`);
  }

  protected abstract isInPlace(): boolean;
}

/** A lock. Nobody writes into it, so its time tells of a copy that was written over it. */
export class HeldLock extends HeldFile {
  private readonly identity = this.identify();

  protected override isInPlace(): boolean {
    return this.identify() === this.identity;
  }

  private identify(): string | null {
    const found = findFile(this.path);
    return found ? `${placeOf(found)}:${found.mtimeNs}` : null;
  }
}

/** A database. The number in its head tells of a copy that was written over it. */
export class HeldDatabase extends HeldFile {
  /** Open as long as the database is: to close it ends all locks that the process has on the file. */
  private readonly file = openSync(this.path, 'r');
  private readonly place = placeOf(findFile(this.path));
  /** The numbers that the file may have. A new one is in the log first, and comes into the file some time later. */
  private readonly numbers = new Set([readFileNumber(this.file) ?? 0]);

  /** Whether another file was copied over the one that the app has opened. */
  get isOverwritten(): boolean {
    return !this.numbers.has(readFileNumber(this.file) ?? 0);
  }

  expectNumber(number: number): void {
    this.numbers.add(number);
  }

  /**
   * Whether nobody may write any more into the memory that SQLite shares through a file beside the database, as on a
   * disk that has failed. To change that memory would end the process.
   */
  get isFrozen(): boolean {
    try {
      accessSync(`${this.path}-shm`, constants.W_OK);
      return false;
    } catch (error) {
      return ['EPERM', 'EROFS'].includes(errorCode(error));
    }
  }

  override check(): void {
    super.check();
    if (this.isFrozen) throw new SqlError('readonly', `${basename(this.path)} cannot be written any more`);
  }

  close(): void {
    closeSync(this.file);
  }

  protected override isInPlace(): boolean {
    return placeOf(findFile(this.path)) === this.place && !this.isOverwritten;
  }
}

function findFile(path: string): BigIntStats | undefined {
  return statSync(path, { bigint: true, throwIfNoEntry: false });
}

function placeOf(found: BigIntStats | undefined): string | null {
  return found ? `${found.dev}:${found.ino}` : null;
}
