import type { SummaryRow } from './summary_row.ts';

/**
 * Gives rows that say the same as before as the same objects, and the same list if all do, so that nothing is drawn
 * again for them.
 */
export function keepRows<Row extends SummaryRow>(
  known: readonly Row[],
  built: readonly Row[],
): readonly Row[] {
  const knownByKey = new Map(known.map(row => [row.key, row]));
  const rows = built.map(row => {
    const before = knownByKey.get(row.key);
    return before && saysTheSame(before, row) ? before : row;
  });
  return rows.length === known.length && rows.every((row, place) => row === known[place]) ? known : rows;
}

/**
 * Whether two rows with the same key say the same. Items of the calendar may also say something that their row does
 * not, so they have to be the same objects.
 */
function saysTheSame(a: SummaryRow, b: SummaryRow): boolean {
  return (
    a === b ||
    (a.title === b.title &&
      a.line === b.line &&
      a.trailing === b.trailing &&
      a.isStarred === b.isStarred &&
      a.color === b.color &&
      a.date?.reading === b.date?.reading &&
      entryOf(a) === entryOf(b))
  );
}

function entryOf({ source }: SummaryRow) {
  return source.kind === 'entry' ? source.entry : null;
}
