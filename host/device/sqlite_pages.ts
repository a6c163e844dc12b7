import type { SqlValue } from '../../src/platform/sqlite.ts';

/** What a record holds: whole numbers as such, so that they are not bound as real ones. */
export type StoredValue = SqlValue | bigint;

export interface StoredRow {
  readonly id: bigint;
  /** Fewer than the table has columns, when some were added later. */
  readonly values: readonly StoredValue[];
}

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

  constructor(private readonly file: Buffer) {
    this.hasHead = file.toString('latin1', 0, 16) === 'SQLite format 3\0';
    if (!this.hasHead) return;
    const size = file.readUInt16BE(16);
    this.size = size === 1 ? 65_536 : size;
    this.usableSize = this.size - file.readUInt8(20);
  }

  /** All pages that the way from this one still leads to, itself included. */
  reach(root: number, reached = new Set<number>()): ReadonlySet<number> {
    if (root < 1 || root > this.count || reached.has(root)) return reached;
    reached.add(root);
    const page = this.page(root);
    if (page[this.headOf(root)] !== interiorPage) return reached;
    const children = this.cellsOf(root).map(cell => page.readUInt32BE(cell));
    for (const child of [...children, page.readUInt32BE(this.headOf(root) + 8)]) this.reach(child, reached);
    return reached;
  }

  /** Pages with rows that none of these holds, but for those with nothing but what was deleted. */
  looseLeaves(reached: ReadonlySet<number>): readonly number[] {
    // Only the head of the file tells which those are.
    if (!this.hasHead) return [];
    const free = this.freePages();
    return Array.from({ length: this.count }, (_, index) => index + 1).filter(
      page => this.isLeaf(page) && !free.has(page) && !reached.has(page),
    );
  }

  isLeaf(page: number): boolean {
    return this.page(page)[this.headOf(page)] === leafPage;
  }

  /** What is no whole row is left out. */
  rowsOf(leaf: number): readonly StoredRow[] {
    return this.cellsOf(leaf).flatMap(cell => {
      try {
        return this.readRow(leaf, cell) ?? [];
      } catch (error) {
        // It points out of the file.
        if (error instanceof RangeError) return [];
        throw error;
      }
    });
  }

  private get count(): number {
    return Math.floor(this.file.length / this.size);
  }

  private page(number: number): Buffer {
    return this.file.subarray((number - 1) * this.size, number * this.size);
  }

  /** The first page begins with the head of the file. */
  private headOf(page: number): number {
    return page === 1 ? 100 : 0;
  }

  /** Where the cells of a page begin. */
  private cellsOf(number: number): readonly number[] {
    const page = this.page(number);
    const head = this.headOf(number);
    const start = head + (page[head] === interiorPage ? 12 : 8);
    const count = Math.min(page.readUInt16BE(head + 3), Math.floor((this.size - start) / 2));
    return Array.from({ length: count }, (_, index) => page.readUInt16BE(start + 2 * index)).filter(
      cell => cell >= start && cell < this.size - 4,
    );
  }

  private freePages(): ReadonlySet<number> {
    const free = new Set<number>();
    let trunk = this.file.readUInt32BE(32);
    while (trunk >= 1 && trunk <= this.count && !free.has(trunk)) {
      free.add(trunk);
      const page = this.page(trunk);
      const count = Math.min(page.readUInt32BE(4), this.size / 4 - 2);
      for (let index = 0; index < count; index++) free.add(page.readUInt32BE(8 + 4 * index));
      trunk = page.readUInt32BE(0);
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
  private readRecord(page: Buffer, start: number, length: number): Buffer | null {
    if (length > this.file.length) return null;
    const longest = this.usableSize - 35;
    if (length <= longest) return page.subarray(start, start + length);
    const least = Math.floor(((this.usableSize - 12) * 32) / 255) - 23;
    const wanted = least + ((length - least) % (this.usableSize - 4));
    const here = wanted <= longest ? wanted : least;
    const pieces = [page.subarray(start, start + here)];
    let next = page.readUInt32BE(start + here);
    for (let rest = length - here; rest > 0; rest -= this.usableSize - 4) {
      if (next < 1 || next > this.count) return null;
      const more = this.page(next);
      pieces.push(more.subarray(4, 4 + Math.min(rest, this.usableSize - 4)));
      next = more.readUInt32BE(0);
    }
    return Buffer.concat(pieces);
  }
}

/** Null for anything that is not exactly one record. */
function valuesOf(record: Buffer): readonly StoredValue[] | null {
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

function readValue(bytes: Buffer, type: number): StoredValue {
  if (type === 0 || type === 10 || type === 11) return null;
  if (type === 7) return bytes.readDoubleBE();
  if (type === 8 || type === 9) return BigInt(type - 8);
  if (type < 7) return BigInt.asIntN(8 * bytes.length, BigInt(`0x${bytes.toString('hex')}`));
  return type % 2 === 0 ? bytes : bytes.toString('utf8');
}

/** Seven bits a byte, the last of nine gives eight. */
function readVarint(bytes: Buffer, start: number): { readonly value: bigint; readonly end: number } {
  let value = 0n;
  for (let index = 0; index < 8; index++) {
    const byte = bytes.readUInt8(start + index);
    value = (value << 7n) | BigInt(byte & 0x7f);
    if (byte < 0x80) return { value, end: start + index + 1 };
  }
  return { value: (value << 8n) | BigInt(bytes.readUInt8(start + 8)), end: start + 9 };
}
