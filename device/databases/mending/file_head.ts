const layoutPlace = 16;
const writeVersionPlace = 18;
const formatPlace = 44;
/** No SQLite has ever had a later format. */
const newestWriteVersion = 2;
const newestFormat = 4;

/** How many of the file's first bytes are looked at here. */
export const headLength = formatPlace + 4;
/** The layout of new files of the app. */
const newLayout = '1000020200402020';

/**
 * The first bytes of a SQLite file (https://www.sqlite.org/fileformat2.html). SQLite believes them: where one is wrong, it
 * finds no row in pages that are whole, or lets nobody write.
 */
export class FileHead {
  private readonly view: DataView;

  /** `bytes` are the first ones of the file; none for an empty one. */
  constructor(protected readonly bytes: Uint8Array) {
    this.view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  }

  /** How the pages are laid out, which never changes. The way in which changes are logged does, and counts as usual. */
  get layout(): string {
    if (this.isEmpty) return newLayout;
    const pages = Array.from(this.bytes.subarray(layoutPlace, layoutPlace + newLayout.length / 2), byte =>
      byte.toString(16).padStart(2, '0'),
    ).join('');
    return pages.slice(0, 4) + newLayout.slice(4, 8) + pages.slice(8);
  }

  /** Whether SQLite takes the file for the work of a later version, and leaves it alone. */
  get isOfLaterFormat(): boolean {
    if (this.isEmpty) return false;
    return (
      this.view.getUint8(writeVersionPlace) > newestWriteVersion ||
      this.view.getUint32(formatPlace) > newestFormat
    );
  }

  /** Writes a layout into the bytes. */
  restore(layout: string): void {
    if (this.isEmpty) return;
    for (let at = 0; at < layout.length / 2; at++) {
      this.view.setUint8(layoutPlace + at, Number.parseInt(layout.slice(2 * at, 2 * at + 2), 16));
    }
    if (this.view.getUint32(formatPlace) > newestFormat) this.view.setUint32(formatPlace, newestFormat);
  }

  private get isEmpty(): boolean {
    return this.bytes.length < headLength;
  }
}
