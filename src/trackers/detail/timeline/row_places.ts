import type { TrackerRecord } from '../../data/tracker_record.ts';

export interface RowRange {
  readonly first: number;
  /** The row after the last one. */
  readonly end: number;
}

/** Number of rows that come and go together, not one by one with each pixel. */
const rowsAtOnce = 4;

/**
 * Knows where the rows of thousands of records lie: by their heights as they were seen, and by a guess for the others.
 */
export class RowPlaces {
  private readonly heights: Float64Array;
  /** Upper edges of the rows. The last entry is the height of all. */
  private tops: Float64Array | null = null;
  /**
   * The height of all rows while the user drags the scroll bar: if it changed, the bar would stay behind the pointer.
   */
  private heldHeight: number | null = null;

  constructor(
    private readonly records: readonly TrackerRecord[],
    /** Heights by the id of the record, which outlast that other records come and go. */
    private readonly seenHeights: Map<string, number>,
  ) {
    this.heights = Float64Array.from(records, record => seenHeights.get(record.id) ?? guessedHeight(record));
  }

  get isHeld(): boolean {
    return this.heldHeight !== null;
  }

  /** Keeps the height of all rows together as it is now, whatever is seen, until `release`. */
  hold(): void {
    this.heldHeight = this.topOf(this.records.length);
  }

  release(): void {
    this.heldHeight = null;
  }

  /** The height that is left for the rows from this one on. */
  heightFrom(row: number): number {
    const { length } = this.records;
    const height = row === length ? 0 : (this.heldHeight ?? this.topOf(length)) - this.topOf(row);
    return Math.max(height, 0);
  }

  see(row: number, height: number): void {
    const record = this.records[row];
    if (!record || this.heights[row] === height) return;
    this.seenHeights.set(record.id, height);
    this.heights[row] = height;
    this.tops = null;
  }

  /** The upper edge of a row. */
  topOf(row: number): number {
    this.tops ??= this.addUp();
    return this.tops[Math.min(row, this.records.length)] ?? 0;
  }

  /** The rows between two heights, measured from the top. */
  rowsWithin(top: number, bottom: number): RowRange {
    const first = Math.floor(this.rowAt(top) / rowsAtOnce) * rowsAtOnce;
    const end = Math.ceil((this.rowAt(bottom) + 1) / rowsAtOnce) * rowsAtOnce;
    return { first, end: Math.min(end, this.records.length) };
  }

  private rowAt(height: number): number {
    let [low, high] = [0, Math.max(this.records.length - 1, 0)];
    while (low < high) {
      const middle = Math.ceil((low + high) / 2);
      if (this.topOf(middle) <= height) low = middle;
      else high = middle - 1;
    }
    return low;
  }

  private addUp(): Float64Array {
    const tops = new Float64Array(this.heights.length + 1);
    let top = 0;
    this.heights.forEach((height, row) => {
      top += height;
      tops[row + 1] = top;
    });
    return tops;
  }
}

function guessedHeight({ type, value, desc }: TrackerRecord): number {
  return 74 + (type || value ? 34 : 0) + (desc ? 25 : 0);
}
