import { closeSync, openSync, readSync, writeSync } from 'node:fs';

const layoutPlace = 16;
const writeVersionPlace = 18;
const formatPlace = 44;
/** No SQLite has ever had later ones. */
const newestWriteVersion = 2;
const newestFormat = 4;

/** As in new files of the app. */
const newLayout = '1000020200402020';

/**
 * The first bytes of a SQLite file (https://www.sqlite.org/fileformat2.html). SQLite believes them: where one is wrong, it
 * finds no row in pages that are whole, or lets nobody write. To be made while this process does not have the file open:
 * to close a file that was read ends all locks that the process has on it.
 */
export class SqliteHead {
  private readonly bytes = Buffer.alloc(formatPlace + 4);
  private readonly isEmpty: boolean;

  constructor(private readonly path: string) {
    this.isEmpty = this.use('r', file => readSync(file, this.bytes)) === 0;
  }

  /** How the pages are laid out, which never changes. The way in which changes are logged does, and counts as usual. */
  get layout(): string {
    if (this.isEmpty) return newLayout;
    const pages = this.bytes.toString('hex', layoutPlace, layoutPlace + newLayout.length / 2);
    return pages.slice(0, 4) + newLayout.slice(4, 8) + pages.slice(8);
  }

  /** SQLite then takes it for the work of a later one, and leaves it alone. */
  get isOfLaterFormat(): boolean {
    return (
      this.bytes.readUInt8(writeVersionPlace) > newestWriteVersion ||
      this.bytes.readUInt32BE(formatPlace) > newestFormat
    );
  }

  restore(layout: string): void {
    if (this.isEmpty) return;
    this.bytes.write(layout, layoutPlace, 'hex');
    if (this.bytes.readUInt32BE(formatPlace) > newestFormat)
      this.bytes.writeUInt32BE(newestFormat, formatPlace);
    this.use('r+', file => writeSync(file, this.bytes));
  }

  private use<T>(flags: string, work: (file: number) => T): T {
    const file = openSync(this.path, flags);
    try {
      return work(file);
    } finally {
      closeSync(file);
    }
  }
}
