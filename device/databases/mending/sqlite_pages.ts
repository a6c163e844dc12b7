import { joinBytes } from '../../../src/platform/join_bytes.ts';
import type { SqlValue } from '../../../src/platform/sqlite.ts';

/** What a record holds: whole numbers as such, so that they are not bound as real ones. */
export type StoredValue = SqlValue | bigint;

export interface StoredRow {
  readonly id: bigint;
  /** Fewer than the table has columns, when some were added later. */
  readonly values: readonly StoredValue[];
}

const possibleSizes = [1, 512, 1_024, 2_048, 4_096, 8_192, 16_384, 32_768];
const interiorPage = 5;
const leafPage = 13;

/**
 * The pages of a SQLite file, read without SQLite (https://www.sqlite.org/fileformat2.html): it gives up a whole table
 * where one page on the way to its rows is damaged.
 */
export class SqlitePages {
  private readonly size: number = 4_096;
  private readonly usableSize: number = 4_096;
  private readonly hasHead: boolean;

  constructor(private readonly file: Uint8Array) {
    this.hasHead = textOf(file.subarray(0, 16)) === 'SQLite format 3\0';
    const size = file.length < 512 ? 0 : readShort(file, 16);
    // The rest of the head may be lost, and the layout restored. 1 stands for what does not fit there.
    if (!possibleSizes.includes(size)) return;
    this.size = size === 1 ? 65_536 : size;
    this.usableSize = this.size - readByte(file, 20);
  }

  /** The version of the tables, as the app counts it. */
  get version(): number {
    return readWord(this.file, 60);
  }

  /** All pages that the way from this one still leads to, itself included. */
  reach(root: number, reached = new Set<number>()): ReadonlySet<number> {
    if (root < 1 || root > this.count || reached.has(root)) return reached;
    reached.add(root);
    const page = this.page(root);
    if (page[this.headOf(root)] !== interiorPage) return reached;
    const children = this.cellsOf(root).map(cell => readWord(page, cell));
    for (const child of [...children, readWord(page, this.headOf(root) + 8)]) this.reach(child, reached);
    return reached;
  }

  /** Pages with rows that are not among the reached ones, but for those with nothing but what was deleted. */
  looseLeaves(reached: ReadonlySet<number>): readonly number[] {
    // Only the head of the file tells which pages hold nothing else.
    if (!this.hasHead) return [];
    const free = this.freePages();
    return Array.from({ length: this.count }, (_, index) => index + 1).filter(
      page => this.isLeaf(page) && !free.has(page) && !reached.has(page),
    );
  }

  isLeaf(page: number): boolean {
    return this.page(page)[this.headOf(page)] === leafPage;
  }

  /** The rows on a page. What is no whole row is left out. */
  rowsOf(leaf: number): readonly StoredRow[] {
    return this.cellsOf(leaf).flatMap(cell => {
      try {
        return this.readRow(leaf, cell) ?? [];
      } catch (error) {
        // The cell points out of the file.
        if (error instanceof RangeError) return [];
        throw error;
      }
    });
  }

  private get count(): number {
    return Math.floor(this.file.length / this.size);
  }

  private page(number: number): Uint8Array {
    return this.file.subarray((number - 1) * this.size, number * this.size);
  }

  /** Where the head of a page begins. The first page has the head of the file before it. */
  private headOf(page: number): number {
    return page === 1 ? 100 : 0;
  }

  /** Where the cells of a page begin. */
  private cellsOf(number: number): readonly number[] {
    const page = this.page(number);
    const head = this.headOf(number);
    const start = head + (page[head] === interiorPage ? 12 : 8);
    const count = Math.min(readShort(page, head + 3), Math.floor((this.size - start) / 2));
    return Array.from({ length: count }, (_, index) => readShort(page, start + 2 * index)).filter(
      cell => cell >= start && cell < this.size - 4,
    );
  }

  private freePages(): ReadonlySet<number> {
    const free = new Set<number>();
    let trunk = readWord(this.file, 32);
    while (trunk >= 1 && trunk <= this.count && !free.has(trunk)) {
      free.add(trunk);
      const page = this.page(trunk);
      const count = Math.min(readWord(page, 4), this.size / 4 - 2);
      for (let index = 0; index < count; index++) free.add(readWord(page, 8 + 4 * index));
      trunk = readWord(page, 0);
    }
    return free;
  }

  private readRow(leaf: number, cell: number): StoredRow | null {
    const page = this.page(leaf);
    const length = readVarint(page, cell);
    const id = readVarint(page, length.end);
    const record = this.readRecord(page, id.end, Number(length.value));
    const values = record && valuesOf(record);
    return values && { id: BigInt.asIntN(64, id.value), values };
  }

  /** A long record goes on in a chain of other pages. */
  private readRecord(page: Uint8Array, start: number, length: number): Uint8Array | null {
    if (length > this.file.length) return null;
    const longest = this.usableSize - 35;
    if (length <= longest) return page.subarray(start, start + length);
    const least = Math.floor(((this.usableSize - 12) * 32) / 255) - 23;
    const wanted = least + ((length - least) % (this.usableSize - 4));
    const here = wanted <= longest ? wanted : least;
    const pieces = [page.subarray(start, start + here)];
    let next = readWord(page, start + here);
    for (let rest = length - here; rest > 0; rest -= this.usableSize - 4) {
      if (next < 1 || next > this.count) return null;
      const more = this.page(next);
      pieces.push(more.subarray(4, 4 + Math.min(rest, this.usableSize - 4)));
      next = readWord(more, 0);
    }
    return joinBytes(pieces);
  }
}

/** The values of a record. Null for anything that is not exactly one. */
function valuesOf(record: Uint8Array): readonly StoredValue[] | null {
  const head = readVarint(record, 0);
  const values: StoredValue[] = [];
  let at = head.end;
  let body = Number(head.value);
  while (at < Number(head.value)) {
    const type = readVarint(record, at);
    at = type.end;
    const length = lengthOf(Number(type.value));
    if (body + length > record.length) return null;
    values.push(readValue(record.subarray(body, body + length), Number(type.value)));
    body += length;
  }
  return at === Number(head.value) && body === record.length ? values : null;
}

function lengthOf(type: number): number {
  return type >= 12 ? Math.floor((type - 12) / 2) : ([0, 1, 2, 3, 4, 6, 8, 8, 0, 0][type] ?? 0);
}

function readValue(bytes: Uint8Array, type: number): StoredValue {
  if (type === 0 || type === 10 || type === 11) return null;
  if (type === 7) return viewOf(bytes).getFloat64(0);
  if (type === 8 || type === 9) return BigInt(type - 8);
  if (type < 7) {
    const whole = bytes.reduce((sum, byte) => (sum << 8n) | BigInt(byte), 0n);
    return BigInt.asIntN(8 * bytes.length, whole);
  }
  return type % 2 === 0 ? bytes : textOf(bytes);
}

/** Reads a number of up to nine bytes: seven bits of each, and eight of the last. */
function readVarint(bytes: Uint8Array, start: number): { readonly value: bigint; readonly end: number } {
  let value = 0n;
  for (let index = 0; index < 8; index++) {
    const byte = readByte(bytes, start + index);
    value = (value << 7n) | BigInt(byte & 0x7f);
    if (byte < 0x80) return { value, end: start + index + 1 };
  }
  return { value: (value << 8n) | BigInt(readByte(bytes, start + 8)), end: start + 9 };
}

function textOf(bytes: Uint8Array): string {
  return new TextDecoder('utf-8', { ignoreBOM: true }).decode(bytes);
}

// The functions below fail with a `RangeError` where the bytes end before.

function readByte(bytes: Uint8Array, at: number): number {
  return viewOf(bytes).getUint8(at);
}

function readShort(bytes: Uint8Array, at: number): number {
  return viewOf(bytes).getUint16(at);
}

function readWord(bytes: Uint8Array, at: number): number {
  return viewOf(bytes).getUint32(at);
}

function viewOf({ buffer, byteOffset, byteLength }: Uint8Array): DataView {
  return new DataView(buffer, byteOffset, byteLength);
}
