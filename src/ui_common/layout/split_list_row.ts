import type { SplitAroundHinge } from '../split/around_hinge.ts';

/** Where a column stands, in pixels. */
export interface ColumnPlace {
  readonly left: number;
  readonly width: number;
}

/** Columns on both sides of a fold. */
export interface SplitListRow {
  /** How many columns stand before the fold. */
  readonly firstCount: number;
  /** The places of all columns, measured from the end of what stands before them. */
  readonly columns: readonly ColumnPlace[];
}

interface ListRow {
  readonly count: number;
  /** What stands before all columns, such as hours. */
  readonly leadingInset: number;
  /** The width of the whole row. */
  readonly width: number;
}

/**
 * Shares columns between two panes by the room that these have. Null when the panes are not side by side, or one has no
 * room.
 */
export function splitListRow(
  { count, leadingInset, width }: ListRow,
  { isSideBySide, firstSize, gap }: SplitAroundHinge,
): SplitListRow | null {
  const first = firstSize - leadingInset;
  const second = width - firstSize - gap;
  if (!isSideBySide || count < 2 || first <= 0 || second <= 0) return null;
  const firstCount = Math.min(Math.max(Math.round((count * first) / (first + second)), 1), count - 1);
  const widths = [Math.floor(first / firstCount), Math.floor(second / (count - firstCount))] as const;
  const columns = Array.from({ length: count }, (_, column) =>
    column < firstCount
      ? { left: column * widths[0], width: widths[0] }
      : { left: first + gap + (column - firstCount) * widths[1], width: widths[1] },
  );
  return { firstCount, columns };
}
